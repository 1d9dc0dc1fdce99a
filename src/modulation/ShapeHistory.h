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

    /** Takes note of the shapes as they are now. `isStep`: a hand changed them; else what is different belongs to the
        step before. */
    void note (const Shapes& shapes, bool isStep)
    {
        const auto& old = present.shapes;
        if (std::ranges::equal (shapes, old, {}, {}, content))
            return;
        List now{ {}, present.selected };
        for (const auto& shape : shapes)
        {
            const auto known = std::ranges::find (old, shape, content);
            now.shapes.push_back (known != old.end() ? *known : std::make_shared<const PAXE_SHAPE_Store> (shape));
        }
        if (isStep && ! old.empty())
            steps.AddPrevValue (std::move (present));
        present = std::move (now);
    }

    /** The same for what comes from the engine, which counts the steps that hands had it make. */
    void noteAnswer (const Shapes& shapes, int stepsOfEngine)
    {
        note (shapes, std::exchange (answered, stepsOfEngine) != stepsOfEngine);
    }

    /** Which of the present shapes is selected; a step leads back to it, too. */
    void select (int shape) noexcept { present.selected = shape; }
    int selected() const noexcept { return present.selected; }

    /** The shapes a step back or forth. Nothing: there is none. */
    std::optional<Shapes> undo() { return shapesAfter (steps.Undo (present)); }
    std::optional<Shapes> redo() { return shapesAfter (steps.Redo (present)); }

private:
    using Shared = std::shared_ptr<const PAXE_SHAPE_Store>;

    struct List
    {
        std::vector<Shared> shapes;
        int selected = 0;
    };

    static const PAXE_SHAPE_Store& content (const Shared& shape) { return *shape; }

    std::optional<Shapes> shapesAfter (bool isDone)
    {
        if (! isDone)
            return std::nullopt;
        Shapes shapes;
        for (const auto& shape : present.shapes)
            shapes.push_back (*shape);
        return shapes;
    }

    List present;
    ChangesManager<List> steps;
    int answered = 0; // steps of the engine that are in it
};
