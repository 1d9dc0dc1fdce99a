#pragma once

#include "modulation/ChangesManager.h"
#include "modulation/PAXE_SHAPE_Store.h"

#include <algorithm>
#include <memory>
#include <optional>

/** All that hands did to the shapes of a node: one list of shapes for each step. What stays the same from step to step
   is stored once. The node keeps it for as long as it plays the same sound, whatever window is open; only the message
    thread looks inside. */
class ShapeHistory
{
public:
    using Shapes = std::vector<PAXE_SHAPE_Store>;

    /** Takes note of the shapes as they are now. `isStep`: a hand may have changed them; else what is different belongs
        to the step before. */
    void note (const Shapes& shapes, bool isStep)
    {
        const auto isAwaited = [] (const auto& shape) { return shape->awaited != 0; };
        isDue |= isStep && std::ranges::none_of (present, isAwaited); // a curve of the grid that came late is no step
        if (std::ranges::equal (shapes, present, {}, {}, content))
            return;
        List now;
        for (const auto& shape : shapes)
        {
            const auto known = std::ranges::find (present, shape, content);
            now.push_back (known != present.end() ? *known : std::make_shared<const PAXE_SHAPE_Store> (shape));
        }
        if (isDue && ! present.empty())
            steps.AddPrevValue (std::move (present));
        present = std::move (now);
        isDue = false;
    }

    /** The shapes a step back or forth. Nothing: there is none. */
    std::optional<Shapes> undo() { return shapesAfter (steps.Undo (present)); }
    std::optional<Shapes> redo() { return shapesAfter (steps.Redo (present)); }

private:
    using List = std::vector<std::shared_ptr<const PAXE_SHAPE_Store>>;

    static const PAXE_SHAPE_Store& content (const List::value_type& shape) { return *shape; }

    std::optional<Shapes> shapesAfter (bool isDone)
    {
        isDue = false;
        if (! isDone)
            return std::nullopt;
        Shapes shapes;
        for (const auto& shape : present)
            shapes.push_back (*shape);
        return shapes;
    }

    List present;
    ChangesManager<List> steps;
    bool isDue = false; // a step that has changed nothing yet
};
