#pragma once

#include "editor/sgeditor/tiles/PAXE_SHAPE_PREVIEW_CONTAINER.h"
#include "modulation/SG.h"
#include "modulation/ShapeSets.h"

#include <functional>
#include <memory>
#include <vector>

/** A shape or a set of shapes in the library, to be looked at, dragged and rated. A set plays its morph under the
    pointer. Owned by the library; message thread. */
class LibraryTile final : public PAXE_SHAPE_PREVIEW_CONTAINER
{
public:
    std::function<void (const juce::ModifierKeys&)> onClick; // with the click's own keys
    std::function<void()> onDoubleClick;
    std::function<void (int star)> onStar; // 1 to 5

    void showShape (const PAXE_SHAPE_Store&);

    /** Without shapes it says that the set can't be read. */
    void showSet (const shapeSets::Set&, std::vector<PAXE_SHAPE_Store> shapes);
    void setRating (int);

    bool isSet() const { return is_set; }
    const std::vector<PAXE_SHAPE_Store>& getShapes() const { return shapes; }

    void setSelected (bool);

    /** A click would move it to the trash. */
    void setDeleteMarked (bool);

    void paintOverChildren (juce::Graphics&) override;
    void mouseEnter (const juce::MouseEvent&) override;
    void mouseExit (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;

private:
    bool advance (float seconds) override;
    juce::Rectangle<float> starBox (int star) const;
    int starAt (juce::Point<float>) const; // 0: none
    void drawStars (juce::Graphics&) const;
    void drawCount (juce::Graphics&) const;

    std::vector<PAXE_SHAPE_Store> shapes;
    std::unique_ptr<SG> morph; // while the pointer is over a set
    float morph_scan = 0.0f;   // 0 to 2, there and back
    int rating = 0;
    bool is_set = false, selected = false, hovered = false, delete_marker = false;
};
