/*
 * Draws one tile of the library and turns the mouse on it into calls of onClick, onDoubleClick and
 * onStar, or into a drag. showShape and showSet fill shapes, and is_set decides whether stars,
 * count and delete mark are painted on top. While the pointer is over two or more shapes,
 * mouseEnter builds an SG from copies, advance moves its morph to and fro, and mouseExit drops it
 * and brings the first shape back.
 */
#include "editor/sgeditor/library/LibraryTile.h"

#include "editor/widgets/Icons.h"
#include "editor/widgets/Look.h"
#include "editor/widgets/Typeface.h"

namespace
{
const juce::Colour gold (0xffffd24a), red (0xffff8c8c);
constexpr int clickWay = 4; // pixels; a longer one is a drag
} // namespace

void LibraryTile::showShape (const PAXE_SHAPE_Store& shape)
{
    is_set = false;
    shapes = { shape };
    setShape (shape);
}

// An empty list is allowed: the preview then gets a default shape, and paintOverChildren writes a
// notice over it.
void LibraryTile::showSet (const shapeSets::Set& set, std::vector<PAXE_SHAPE_Store> read)
{
    is_set = true;
    shapes = std::move (read);
    rating = set.rating;
    setShape (shapes.empty() ? PAXE_SHAPE_Store() : shapes.front());
}

void LibraryTile::setRating (int stars)
{
    rating = stars;
    repaint();
}

void LibraryTile::setSelected (bool isSelected)
{
    selected = isSelected;
    setActive (selected || hovered);
}

void LibraryTile::setDeleteMarked (bool isMarked)
{
    // The mark is painted only under the pointer, so a tile that isn't hovered needs no repaint.
    if (std::exchange (delete_marker, isMarked) != isMarked && hovered)
        repaint();
}

//======================================================================================================================
// The hand

void LibraryTile::mouseEnter (const juce::MouseEvent&)
{
    hovered = true;
    setActive (true);
    repaint();
    if (shapes.size() < 2)
        return;
    morph = std::make_unique<SG>();
    // These are copies, so clearing eS below leaves the shapes that getShapes hands out as they
    // were read.
    morph->SG_LFO_SHAPE = shapes;
    for (auto& shape : morph->SG_LFO_SHAPE)
        shape.eS = {}; // the grid would hold on to its own
    morph->Update_Morph();
    morph_scan = 0.0f;
    animate();
}

void LibraryTile::mouseExit (const juce::MouseEvent&)
{
    hovered = false;
    setActive (selected);
    repaint();
    if (morph != nullptr)
        setShape (shapes.front());
    morph.reset();
}

bool LibraryTile::advance (float seconds)
{
    const auto flashes = PAXE_SHAPE_PREVIEW_CONTAINER::advance (seconds);
    if (morph == nullptr)
        return flashes;
    // A round takes two seconds: 1.9 plus 0.2 wraps to 0.1. The second half is folded back, a scan
    // of 1.3 giving a morph of 0.7, so the motion turns at 1 without a jump.
    morph_scan = std::fmod (morph_scan + seconds, 2.0f);
    morph->SG_PROPS.SGC_GUI_FOLLOW_OUT[sgc::morph] = morph_scan > 1.0f ? 2.0f - morph_scan : morph_scan;
    setShape (morph->get_Current_Morph_Mix());
    return true;
}

void LibraryTile::mouseDown (const juce::MouseEvent& e)
{
    // Stars take plain clicks only. With a modifier key the click goes on to onClick, even on a
    // star.
    if (const auto star = starAt (e.position); star > 0 && ! e.mods.isAnyModifierKeyDown())
        return onStar (star);
    if (e.getNumberOfClicks() > 1 && e.mods.isAnyModifierKeyDown())
        return; // the first one trashed a set, and another stands here now
    flash();
    onClick (e.mods);
}

void LibraryTile::mouseDrag (const juce::MouseEvent& e)
{
    auto* container = juce::DragAndDropContainer::findParentDragContainerFor (this);
    // This comes with each movement of the mouse, so a drag under way must not be started again. A
    // press that began on a star stays a rating, however far it moves.
    if (container == nullptr || container->isDragAndDropActive() || shapes.empty()
        || e.getDistanceFromDragStart() <= clickWay || starAt (e.mouseDownPosition) > 0)
        return;
    container->startDragging ("QOLT CURVE", this);
}

void LibraryTile::mouseDoubleClick (const juce::MouseEvent& e)
{
    if (starAt (e.position) == 0 && ! shapes.empty() && ! e.mods.isAnyModifierKeyDown())
        onDoubleClick();
}

//======================================================================================================================
// Its marks

juce::Rectangle<float> LibraryTile::starBox (int star) const
{
    // A tile 200 wide would give 24, which is cut to 20, so star 3 begins 40 pixels to the right
    // of star 1.
    const auto size = juce::jlimit (look::smallestClick, 20.0f, 0.12f * (float) getWidth());
    return { body().getX() + 3.0f + size * (float) (star - 1), body().getY() + 2.0f, size, size };
}

int LibraryTile::starAt (juce::Point<float> p) const
{
    // Without is_set the loop doesn't run, so a single shape can be clicked and dragged where a
    // set has its stars.
    for (int star = 1; is_set && star <= shapeSets::mostStars; ++star)
        if (starBox (star).contains (p))
            return star;
    return 0;
}

void LibraryTile::drawStars (juce::Graphics& g) const
{
    g.setColour (juce::Colour (look::ground).withAlpha (0.7f)); // the curve runs behind them
    g.fillRoundedRectangle (starBox (1).getUnion (starBox (shapeSets::mostStars)).expanded (2.0f, 0.0f), 3.0f);
    for (int star = 1; star <= shapeSets::mostStars; ++star)
    {
        const auto isFilled = star <= rating;
        const auto icon = icons::star (isFilled);
        const auto box = starBox (star);
        // The drawing is 24 units wide: a box of 18 pixels scales it by 0.75.
        const auto place = juce::AffineTransform::scale (box.getWidth() / 24.0f).translated (box.getTopLeft());
        g.setColour (isFilled ? gold : juce::Colour (look::text).withAlpha (hovered ? 0.8f : 0.35f));
        g.fillPath (icon.solid, place);
        g.strokePath (icon.lines, juce::PathStrokeType (1.0f), place);
    }
}

void LibraryTile::drawCount (juce::Graphics& g) const
{
    const auto size = juce::jlimit (14.0f, 24.0f, 0.14f * (float) getWidth());
    const auto disc =
        juce::Rectangle<float> (size, size).withPosition (body().getX() + 4.0f, body().getBottom() - size - 4.0f);
    g.setColour (juce::Colours::black.withAlpha (0.7f));
    g.fillEllipse (disc);
    g.setColour (juce::Colour (look::value));
    g.drawEllipse (disc, 1.0f);
    g.setFont (uiFont (juce::jmax (look::smallestText, 0.7f * size)));
    g.drawText (juce::String (shapes.size()), disc, juce::Justification::centred, false);
}

void LibraryTile::paintOverChildren (juce::Graphics& g)
{
    if (! is_set)
        return;
    drawStars (g);
    if (shapes.size() > 1)
        drawCount (g);
    if (shapes.empty())
    {
        g.setColour (red);
        g.setFont (uiFont (look::smallestText + 1.0f));
        g.drawFittedText (juce::translate ("Can't be read"), getLocalBounds().withTrimmedTop (getHeight() / 3),
                          juce::Justification::centred, 1, 0.8f);
    }
    if (delete_marker && hovered)
    {
        // The cross is first moved by -12, so that its middle lies on the origin. Scaling then
        // leaves the middle in place, and the last step brings it to the centre of the body.
        const auto size = 0.6f * (float) getHeight();
        g.setColour (red);
        g.strokePath (
            icons::close().lines, juce::PathStrokeType (3.0f),
            juce::AffineTransform::translation (-12.0f, -12.0f).scaled (size / 11.0f).translated (body().getCentre()));
    }
}
