/*
 * Draws a hive of cells and the things that move over it. The cells go once into a picture in
 * pixels of the screen, which paint() copies; band, halo, links, outlines and a flying cell are
 * laid over it. Calls such as show(), point() and sendOff() store a target, mark what must be
 * drawn again and start the animation; advance() then moves the fades and reports the end of a way
 * or a flight. An empty picture means that the next paint has to draw it, so a change of size,
 * colour or marks empties it or, for a single cell, mends it.
 */
#include "editor/sgeditor/grid/HiveView.h"

#include "editor/sgeditor/grid/GridArt.h"
#include "editor/widgets/DrawWithin.h"
#include "editor/widgets/Look.h"

using Point = juce::Point<float>;

namespace
{
constexpr float fadePerSecond = 7.0f;
constexpr float waySeconds = 0.46f;
constexpr float flightSeconds = 0.6f;
constexpr float haloColumns = 6.0f; // how far the light of the pointed cell reaches
constexpr float gap = 0.1f;         // between two cells, in radii
const juce::Colour white (look::value);

/** Every cell is a little different, and always the same. */
float grainOf (int cell)
{
    // The product wraps at 32 bits and its bits 16 to 23 become a value from 0 to 1. Cell 1 gives
    // 0x9e3779b1, of which 0x37 is used: 55 / 255, about 0.22.
    const auto mixed = (juce::uint32) cell * 2654435761u;
    return (float) (mixed >> 16 & 0xff) / 255.0f;
}

// True where the halo's reach ends before the first and the last column. Such halos look the same
// all along a row, so one image serves them all. Column 7 is the first that passes, since 6 is not
// above haloColumns.
bool isInterior (int cell)
{
    const auto column = (float) (cell % grid::columns);
    return column > haloColumns && column < (float) grid::columns - 1.0f - haloColumns;
}

/** The rows of a category. */
juce::Range<int> rowsOf (int category)
{
    // The last category also takes the rows that are left over when grid::rows is more than the
    // categories fill.
    const auto first = category * grid::styleRows;
    return { first, category == (int) grid::categoryNames.size() - 1 ? grid::rows : first + grid::styleRows };
}

// Eases in and out with no slope at either end: 0.25 becomes about 0.16, 0.5 stays 0.5, 1 stays 1.
// Expects x from 0 to 1.
float smooth (float x) { return x * x * (3.0f - 2.0f * x); }
} // namespace

HiveView::HiveView()
{
    // Being opaque obliges paint() to cover the whole area, which is why the pictures and the way
    // both begin with a fill of the panel's colour.
    setOpaque (true);
    setInterceptsMouseClicks (false, false);
}

void HiveView::resized()
{
    // All three caches hold pixels placed by the old layout. A way that is under way goes on, but
    // without the picture of the scene it came from.
    pictures = {};
    bands = {};
    halos = {};
    layout = HiveLayout (getLocalBounds().toFloat(), pixelScale);
}

void HiveView::show (const Scene& next, Way nextWay, int atCell)
{
    // Level and accent decide the colour of the cells, so the old picture is kept for the way and
    // a new one gets drawn. A change of the chosen cell alone keeps the picture, because its
    // outline is painted on top.
    if (next.level != scene.level || next.accent != scene.accent)
    {
        pictures[1] = std::exchange (pictures[0], {});
        bands = {};
        halos = {};
    }
    else if (next == scene && nextWay == Way::none)
        return;

    scene = next;
    way = nextWay;
    wayCell = atCell;
    wayDone = 0.0f;
    animation.start();
    repaint();
}

// Takes 0 or -1 for no cell. lastPointed then stays where it was, so that the light has a place to
// fade out from.
void HiveView::point (int cell)
{
    if (pointed == cell)
        return;
    // The areas are worked out from pointed and lastPointed, so they are marked once before the
    // change, to wipe the old light and links, and once after it, to show the new.
    repaintLight();
    repaintLinks();
    pointed = cell;
    if (cell > 0)
    {
        // Within one category the lit band stays as it is, and its full width needn't be drawn
        // again.
        const auto isSameBand = grid::categoryOf (cell) == grid::categoryOf (lastPointed);
        if (! isSameBand)
            repaintBand();
        lastPointed = cell;
        if (! isSameBand)
            repaintBand();
    }
    repaintLight();
    repaintLinks();
    animation.start();
}

/** Around the cell that is pointed at, or was. */
void HiveView::repaintLight()
{
    // The halo's reach, one more column for the size of the outermost cells, and a margin for
    // rounding.
    const auto side = 2.0f * (haloColumns + 1.0f) * layout.columnWidth() + 4.0f;
    repaint (
        juce::Rectangle<float> (side, side).withCentre (layout.centre (lastPointed)).getSmallestIntegerContainer());
}

void HiveView::repaintBand()
{
    // Bands are drawn for the styles alone, which are level 0.
    if (scene.level > 0)
        return;
    const auto height = bandHeight (grid::categoryOf (lastPointed));
    repaint (getLocalBounds().toFloat().withTop (height.getStart()).withBottom (height.getEnd() + 1.0f).toNearestInt());
}

/** In pieces: a link runs across the whole hive, and most of the box around it stays as it is. */
void HiveView::repaintLinks()
{
    constexpr int pieces = 4;
    for (const auto& link : links())
    {
        // The curve of a link runs steadily towards the edge and steadily up or down, so the box
        // between two of its points holds all that lies between them. Half the stroke's width
        // sticks out of it, which the widening covers.
        const auto length = link.line.getLength();
        auto from = link.line.getPointAlongPath (0.0f);
        for (int i = 1; i <= pieces; ++i)
        {
            const auto to = link.line.getPointAlongPath (length * (float) i / (float) pieces);
            repaint (juce::Rectangle<float> (from, to).expanded (linkWidth() + 1.0f).getSmallestIntegerContainer());
            from = to;
        }
    }
}

void HiveView::setLinks (std::array<float, 3> levels, float curve)
{
    linkLevels = levels;
    linkCurve = curve;
    repaint();
}

void HiveView::visit (int cell, bool isTaken)
{
    // The mark belongs to the level shown at this moment, so a visit has to be told before show()
    // goes on to another level.
    auto& mark = visits[(size_t) scene.level][(size_t) cell];
    // Relies on the order none, heard, taken: listening again to a taken cell leaves it taken.
    const auto now = isTaken ? Visit::taken : std::max (mark, Visit::heard);
    if (std::exchange (mark, now) != now && showsVisits)
        refreshCell (cell);
}

void HiveView::forgetVisits (int fromLevel)
{
    // Forgets the given level and the deeper ones; a negative level counts as 0. The picture is
    // dropped only if the level it shows is among them. Bands and halos hold no marks and can
    // stay.
    for (auto level = (size_t) juce::jmax (0, fromLevel); level < visits.size(); ++level)
        visits[level].fill (Visit::none);
    if (! showsVisits || fromLevel > scene.level)
        return;
    pictures[0] = {};
    repaint();
}

void HiveView::showVisits (bool areShown)
{
    if (std::exchange (showsVisits, areShown) == areShown)
        return;
    pictures[0] = {};
    repaint();
}

void HiveView::sendOff (int cell)
{
    // A new call during a flight starts it again from the new cell.
    sentCell = cell;
    flight = 1.0f;
    animation.start();
}

bool HiveView::advance (float seconds)
{
    // The fade aims at full while a cell is pointed at and at nothing otherwise. Band and halo
    // share it, so both areas are marked.
    const auto fades = follow (pointedFade, pointed > 0, fadePerSecond, seconds);
    if (fades)
    {
        repaintLight();
        repaintBand();
    }
    auto moves = false;
    if (way != Way::none)
    {
        // Set for the last step too, so that the hive is painted once more at rest.
        moves = true;
        if (! follow (wayDone, true, 1.0f / waySeconds, seconds) || wayDone >= 1.0f)
        {
            // The way is closed before the callback, so that a show() called from onSettled can
            // begin a new way without having it, or its old picture, cleared afterwards.
            way = Way::none;
            pictures[1] = {};
            if (onSettled != nullptr)
                onSettled();
        }
    }
    if (follow (flight, false, 1.0f / flightSeconds, seconds))
    {
        moves = true;
        if (flight <= 0.0f && onArrival != nullptr)
            onArrival();
    }
    if (moves)
        repaint();
    // A view that isn't showing doesn't ask for further steps; paint() starts the animation again
    // if a way or a flight is unfinished.
    return (fades || moves) && isShowing();
}

//======================================================================================================================

juce::Colour HiveView::light() const { return gridArt::levelColour (scene.level, scene.accent); }

// Paints with translucent colours and no background of its own, so the caller has to fill the
// panel's colour first. Reads the visits of the level in the present scene.
void HiveView::drawCell (juce::Graphics& g, int cell) const
{
    const auto row = cell / grid::columns;
    const auto at = layout.centre (cell);
    const auto radius = layout.radius();
    const auto grain = 0.03f * grainOf (cell);

    if (cell == 0) // the start of a hive is no choice
    {
        g.setColour (white.withAlpha (0.35f));
        g.fillEllipse (juce::Rectangle<float> (0.5f * radius, 0.5f * radius).withCentre (at));
        return;
    }

    // The grain adds at most 0.03, so even categories stay within 0.04 to 0.07 and odd ones within
    // 0.075 to 0.105: neighbouring stripes remain distinct.
    if (scene.level == 0)
        g.setColour (white.withAlpha ((grid::categoryOf (cell) % 2 == 0 ? 0.04f : 0.075f) + grain));
    else // relaxed at the top, busy at the bottom
        g.setColour (light().withAlpha (0.05f + 0.13f * (float) row / (float) grid::rows + grain));
    g.fillPath (gridArt::hexagon (at, radius * (1.0f - gap)));

    const auto mark = showsVisits ? visits[(size_t) scene.level][(size_t) cell] : Visit::none;
    if (mark == Visit::none)
        return;
    const auto size = radius * (mark == Visit::taken ? 0.75f : 0.42f);
    g.setColour (white.withAlpha (mark == Visit::taken ? 0.95f : 0.6f));
    g.fillEllipse (juce::Rectangle<float> (size, size).withCentre (at));
}

void HiveView::drawCells (juce::Graphics& g) const
{
    g.fillAll (juce::Colour (look::panel));
    for (int cell = 0; cell < grid::cellsPerHive; ++cell)
        drawCell (g, cell);
}

// The scale of the screen is known only while painting, so a change of it is noticed here. It goes
// through resized(), which drops the pictures and lays the cells on whole pixels again.
void HiveView::drawPicture (float scale)
{
    if (std::exchange (pixelScale, scale) != scale)
        resized();
    auto& picture = pictures[0];
    if (! picture.isNull())
        return;
    // An image needs at least one pixel each way, even for a view without size. It isn't cleared,
    // since drawCells() fills it all.
    picture = juce::Image (juce::Image::RGB, juce::jmax (1, juce::roundToInt (scale * (float) getWidth())),
                           juce::jmax (1, juce::roundToInt (scale * (float) getHeight())), false);
    juce::Graphics g (picture);
    g.addTransform (juce::AffineTransform::scale (scale));
    drawCells (g);
}

// Mends one cell in the present picture. If there is none, the next paint draws every cell with
// its mark anyway.
void HiveView::refreshCell (int cell)
{
    if (pictures[0].isNull())
        return;
    juce::Graphics g (pictures[0]);
    g.addTransform (juce::AffineTransform::scale (pixelScale));
    const auto hexagon = gridArt::hexagon (layout.centre (cell), layout.radius());
    // The clip is the full hexagon, while the cell is drawn a tenth smaller: the old cell is wiped
    // whole and its neighbours are left alone. Without the fill the translucent layers would add
    // up.
    g.reduceClipRegion (hexagon);
    g.fillAll (juce::Colour (look::panel));
    drawCell (g, cell);
    repaint (hexagon.getBounds().getSmallestIntegerContainer());
}

/** Of its rows, with what is drawn around the cells. */
juce::Range<float> HiveView::bandHeight (int category) const
{
    const auto rows = rowsOf (category);
    const auto reach = layout.radius() + 1.0f;
    // The top is rounded down to a whole point, since paintPointed() uses it as the place of the
    // band's image.
    return { std::floor (layout.centre (rows.getStart() * grid::columns).y - reach),
             layout.centre ((rows.getEnd() - 1) * grid::columns).y + reach };
}

void HiveView::drawBand (juce::Graphics& g, int category) const
{
    const auto rows = rowsOf (category);
    const auto colour = light();
    for (auto cell = rows.getStart() * grid::columns; cell < rows.getEnd() * grid::columns; ++cell)
    {
        if (cell == 0)
            continue;
        const auto path = gridArt::hexagon (layout.centre (cell), layout.radius() * (1.0f - gap));
        g.setColour (colour.withAlpha (0.1f + 0.1f * grainOf (cell)));
        g.fillPath (path);
        g.setColour (colour.withAlpha (0.22f));
        g.strokePath (path, juce::PathStrokeType (juce::jmax (0.7f, 0.08f * layout.radius())));
    }
}

// Looks at 7 rows and columns to each side: a row is about 0.87 of a column high, so a reach of 6
// columns spans just under 7 rows.
void HiveView::drawHalo (juce::Graphics& g, int cell) const
{
    const auto middle = layout.centre (cell);
    const auto reach = haloColumns * layout.columnWidth();
    const auto row = cell / grid::columns, column = cell % grid::columns;
    const auto category = grid::categoryOf (cell);
    const auto colour = light();

    for (int r = juce::jmax (0, row - 7); r <= juce::jmin (grid::rows - 1, row + 7); ++r)
        for (int c = juce::jmax (0, column - 7); c <= juce::jmin (grid::columns - 1, column + 7); ++c)
        {
            const auto other = r * grid::columns + c;
            const auto distance = layout.centre (other).getDistanceFrom (middle) / reach;
            if (distance >= 1.0f || other == 0)
                continue;
            // Falls from 0.98 at the middle to nearly 0 at the rim, as exp (-4) is about 0.0183,
            // so the light ends without an edge. Halfway out it is 0.35, which gives a lit cell an
            // alpha of 0.15.
            const auto near = std::exp (-4.0f * distance * distance) - 0.018f;
            // Among the styles, cells of other categories get a weak white instead of the colour.
            const auto isLit = scene.level > 0 || grid::categoryOf (other) == category;
            g.setColour ((isLit ? colour : white).withAlpha (juce::jmax (0.0f, (isLit ? 0.42f : 0.1f) * near)));
            g.fillPath (gridArt::hexagon (layout.centre (other), layout.radius() * (1.0f - gap)));
        }
}

//======================================================================================================================

void HiveView::paint (juce::Graphics& g)
{
    // Comes first, because it may change the scale and the layout that all the rest reads.
    drawPicture (g.getInternalContext().getPhysicalPixelScaleFactor());
    if (way != Way::none || flight > 0.0f)
        animation.start(); // it stands still while nobody sees it
    if (way != Way::none)
        return paintWay (g);

    paintCopy (g, pictures[0], {}, 1.0f);
    paintPointed (g);
}

void HiveView::paintCopy (juce::Graphics& g, const juce::Image& picture, juce::AffineTransform move, float alpha) const
{
    if (picture.isNull() || alpha <= 0.0f)
        return;
    g.setOpacity (alpha);
    // The picture is in pixels: it is brought to points first, and the move is then given in
    // points.
    const auto toPoints = juce::AffineTransform::scale (1.0f / pixelScale);
    g.drawImageTransformed (picture, toPoints.followedBy (move));
}

/** Into a cell: the old hive flies apart around it, and the new one grows out of it. */
void HiveView::paintWay (juce::Graphics& g)
{
    constexpr float closest = 27.0f;
    g.fillAll (juce::Colour (look::panel));
    g.setImageResamplingQuality (juce::Graphics::lowResamplingQuality);

    const auto done = smooth (wayDone);
    const auto height = (float) getHeight();
    if (way == Way::up || way == Way::down)
    {
        // Both copies are of the same picture, as a hive's cells and marks don't depend on its
        // number. Going up, 0.25 done at a height of 400 puts them at -100 and 300, so together
        // they cover the view.
        const auto direction = way == Way::up ? -1.0f : 1.0f;
        paintCopy (g, pictures[0], juce::AffineTransform::translation (0.0f, direction * done * height), 1.0f);
        paintCopy (g, pictures[0], juce::AffineTransform::translation (0.0f, direction * (done - 1.0f) * height), 1.0f);
        return;
    }

    const auto at = layout.centre (wayCell);
    const auto isInwards = way == Way::in;
    const auto zoomed = [&] (float amount)
    {
        // Scaling about the cell's centre keeps that point still. A power makes the zoom grow by
        // the same factor for equal steps of the amount.
        const auto zoom = std::pow (closest, amount);
        return juce::AffineTransform::scale (zoom, zoom, at.x, at.y);
    };
    const auto& outer = pictures[isInwards ? 1 : 0];
    const auto& inner = pictures[isInwards ? 0 : 1];
    // Depth is 0 at the outer hive and 1 at the inner one; going out runs the same picture
    // backwards. The inner hive stays at 1/27 of the outer one's size: at 0.5 they are zoomed by
    // 5.2 and 0.19, with alphas of 0.25 and 0.5.
    const auto depth = isInwards ? done : 1.0f - done;
    paintCopy (g, outer, zoomed (depth), std::pow (1.0f - depth, 2.0f));
    paintCopy (g, inner, zoomed (depth - 1.0f), depth);
}

// Paints in layers from the bottom up: band, halo, chosen cell, links, pointed cell, flight. The
// first two follow lastPointed and so outlive the pointer while they fade.
void HiveView::paintPointed (juce::Graphics& g)
{
    const auto radius = layout.radius();
    const auto colour = light();

    if (lastPointed > 0 && pointedFade > 0.0f)
    {
        if (scene.level == 0)
        {
            const auto category = grid::categoryOf (lastPointed);
            const auto height = bandHeight (category);
            const auto top = height.getStart();
            auto& band = bands[(size_t) category];
            if (band.isNull())
            {
                // Made when first needed and cleared to transparent, because the cells below show
                // through it.
                band = juce::Image (juce::Image::ARGB, pictures[0].getWidth(),
                                    juce::roundToInt (pixelScale * height.getLength()), true);
                juce::Graphics inside (band);
                inside.addTransform (juce::AffineTransform::translation (0.0f, -top).scaled (pixelScale));
                drawBand (inside, category);
            }
            paintCopy (g, band, juce::AffineTransform::translation (0.0f, top), pointedFade);
        }

        const auto at = layout.centre (lastPointed);
        if (isInterior (lastPointed))
        {
            const auto row = (size_t) (lastPointed / grid::columns);
            const auto reach = std::ceil ((haloColumns + 1.0f) * layout.columnWidth());
            // Cells of a row are whole pixels apart, so rounding down leaves the same remainder
            // for each of them, and the image drawn for one fits the others.
            const auto corner = Point (std::floor (at.x * pixelScale) / pixelScale, at.y).translated (-reach, -reach);
            auto& halo = halos[row];
            if (halo.isNull())
            {
                const auto side = juce::roundToInt (2.0f * reach * pixelScale) + 1;
                halo = juce::Image (juce::Image::ARGB, side, side, true);
                juce::Graphics inside (halo);
                inside.addTransform (juce::AffineTransform::translation (-corner.x, -corner.y).scaled (pixelScale));
                drawHalo (inside, lastPointed);
            }
            paintCopy (g, halo, juce::AffineTransform::translation (corner.x, corner.y), pointedFade);
        }
        else if (pointed > 0)
        {
            // Near the sides the light is cut off differently in each column, so it is drawn
            // afresh, at its full strength.
            const auto side = 2.0f * (haloColumns + 1.0f) * layout.columnWidth();
            drawWithin (g, juce::Rectangle<float> (side, side).withCentre (at), [&] { drawHalo (g, lastPointed); });
        }
    }

    if (scene.chosen > 0)
    {
        const auto cell = gridArt::hexagon (layout.centre (scene.chosen), 1.1f * radius);
        const auto width = juce::jmax (1.2f, 0.2f * radius);
        g.setColour (colour);
        drawWithin (g, cell.getBounds().expanded (width), [&] { g.strokePath (cell, juce::PathStrokeType (width)); });
    }

    if (pointed > 0)
    {
        const auto at = layout.centre (pointed);
        paintLinks (g);
        // Larger than its neighbours and not below 8, so that it can be made out in a small hive:
        // a radius of 4 gives 8 instead of 6.2.
        const auto size = juce::jmax (8.0f, 1.55f * radius);
        const auto cell = gridArt::hexagon (at, size);
        const auto width = juce::jmax (1.2f, 0.11f * size);
        drawWithin (g, cell.getBounds().expanded (width),
                    [&]
                    {
                        g.setColour (colour);
                        g.fillPath (cell);
                        g.setColour (white);
                        g.strokePath (cell, juce::PathStrokeType (width));
                        g.setColour (juce::Colours::black.withAlpha (0.8f));
                        g.fillPath (gridArt::speaker(), juce::AffineTransform::scale (0.52f * size).translated (at));
                    });
    }

    if (flight > 0.0f)
    {
        const auto passed = 1.0f - flight;
        const auto from = layout.centre (sentCell);
        // The square makes it start slowly and gather speed towards the right edge. Halfway in
        // time it has gone a quarter of the distance and is at the top of its arc.
        const auto at = from.translated (passed * passed * ((float) getWidth() - from.x),
                                         -0.3f * radius * std::sin (passed * juce::MathConstants<float>::pi));
        const auto size = radius * (1.6f + 1.4f * std::sqrt (passed));
        g.setColour (colour.withAlpha (std::sqrt (flight)));
        g.fillPath (gridArt::hexagon (at, size));
        g.setColour (juce::Colours::black.withAlpha (0.8f * std::sqrt (flight)));
        g.drawLine ({ at.translated (-0.45f * size, 0.0f), at.translated (0.45f * size, 0.0f) }, 0.17f * size);
        g.drawLine ({ at.translated (0.0f, -0.45f * size), at.translated (0.0f, 0.45f * size) }, 0.17f * size);
    }
}

/** To the rows of the levels that are chosen, and to the curve that sounds. */
std::vector<HiveView::Link> HiveView::links() const
{
    std::vector<Link> all;
    const auto from = layout.centre (pointed);
    const auto add = [&] (float height, juce::Colour colour)
    {
        // A negative height means that there is nothing to tie to. Others are held within the
        // view, so a row beyond it is tied to the nearest corner.
        if (pointed <= 0 || height < 0.0f)
            return;
        const Point to ((float) getWidth(), juce::jlimit (0.0f, (float) getHeight(), height));
        // Both control points lie level with their ends, so the link leaves the cell and meets the
        // edge horizontally.
        const auto bend = 0.45f * (to.x - from.x);
        juce::Path line;
        line.startNewSubPath (from);
        line.cubicTo (from.translated (bend, 0.0f), to.translated (-bend, 0.0f), to);
        all.push_back ({ line, colour });
    };

    for (int level = 0; level <= scene.level; ++level)
        add (linkLevels[(size_t) level],
             gridArt::levelColour (level, scene.accent).withAlpha (level == scene.level ? 0.9f : 0.5f));
    add (linkCurve, white.withAlpha (0.8f));
    return all;
}

void HiveView::paintLinks (juce::Graphics& g) const
{
    const auto unit = juce::jmax (3.0f, 0.55f * layout.radius());
    // A dash and the gap after it. The round caps eat into the gap by the width of the line: at a
    // radius of 10, a gap of 4.4 shows as 2.7.
    const float pattern[]{ unit, 0.8f * unit };
    const juce::PathStrokeType stroke (linkWidth(), juce::PathStrokeType::curved, juce::PathStrokeType::rounded);
    for (const auto& link : links())
    {
        juce::Path dashes;
        stroke.createDashedStroke (dashes, link.line, pattern, 2);
        g.setColour (link.colour);
        drawWithin (g, dashes.getBounds(), [&] { g.fillPath (dashes); });
    }
}
