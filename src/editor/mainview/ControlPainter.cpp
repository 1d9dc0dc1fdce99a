/*
 * Draws one control at a time, in layers from the captions on the background to the value text on
 * top. Boxes, bands and cells come from Controls in pixels of the view; the texts are laid out
 * here, names and values alike by textBox. Later layers count on earlier ones: a name or cell text
 * that a filling covers is written again by drawButton or drawNameOnTop. The drawing only reads
 * its state, so the elements, the preferences and noteMask must be up to date before it starts.
 */
#include "editor/mainview/ControlPainter.h"

#include "editor/ShapeDrawing.h"
#include "editor/widgets/Look.h"
#include "editor/widgets/Typeface.h"
#include "tables/KnobRing.h"
#include "tables/SoundWay.h"
#include "tables/StepIndex.h"
#include "units/UnitText.h"

#include <cmath>

namespace
{
constexpr float pi = juce::MathConstants<float>::pi;
constexpr int pitchLevel = 35; // whose shape shows the lines of the scale

/** Units whose short texts fit into the lit cell of a grid. */
constexpr std::array cellTextUnits{ 17, 25, 50, 51,  53,  57,  63,  68,  76,  77,
                                    91, 96, 98, 101, 104, 105, 121, 122, 124, 125 };

// A semicolon becomes a line break, and everything from the first ";-" on is dropped:
// "Filter;Cut;-x" is written as "Filter" above "Cut".
juce::String withLineBreaks (const juce::String& text)
{
    return text.upToFirstOccurrenceOf (";-", false, true).replaceCharacter (';', '\n');
}

// The box sets the size of the letters, 95 % of its height but no less than the smallest readable
// one. A wide text may be squeezed to 75 % of its width or broken into the given number of lines.
void writeCaption (juce::Graphics& g, const juce::String& text, juce::Rectangle<float> box,
                   juce::Justification justification, int lines)
{
    g.setFont (uiFont (juce::jmax (look::smallestTextHeight, box.getHeight() * 0.95f)));
    g.drawFittedText (withLineBreaks (text), box.toNearestInt(), justification, lines, 0.75f);
}

// Asks for the text of the value that a cell stands for: index 2 with last 4 is 0.5. A unit
// outside cellTextUnits gives an empty text, so its cells stay blank and are never taken for
// "off".
juce::String cellName (const FFX_Element& e, int index, int last)
{
    juce::String text;
    if (std::ranges::find (cellTextUnits, e.unit) != cellTextUnits.end())
        UNIT_get_LABEL (true, text, e.unit, (float) index / (float) last);
    return text;
}

// Both drawCaptions and drawButton write through here, so that the text of the lit cell falls
// exactly on the resting one.
void writeCellText (juce::Graphics& g, const FFX_Element& e, juce::Rectangle<float> cell, int index, int last)
{
    const auto text = cellName (e, index, last);
    g.setFont (uiFont (juce::jmax (look::smallestTextHeight,
                                   cell.getHeight() * 0.95f * e.guiParams[controlSetting::cellText] + 1.0f)));
    g.drawFittedText (text, insetCell (cell).reduced (0.05f * cell.getWidth(), 0.0f).toNearestInt(),
                      juce::Justification::centred, 1, 0.6f);
}

/** What covers a knob's name below its value. */
juce::Rectangle<float> plateBehind (juce::Rectangle<float> text)
{
    // A quarter of the height is added above and below. reachOf and drawValue share this, so the
    // reported area holds the plate that is drawn.
    return text.expanded (0.0f, 0.25f * text.getHeight());
}

/** A text left of its control's middle begins at its anchor, one on the right ends there, all others are centred. */
juce::Justification sideOf (float anchorX)
{
    // Anchors from 0.4993 to 0.5007 count as the middle, so a rounding error in a position doesn't
    // push the text to one side.
    constexpr float middle = 0.5f, reach = 0.0007f;
    return anchorX < middle - reach   ? juce::Justification::centredLeft
           : anchorX > middle + reach ? juce::Justification::centredRight
                                      : juce::Justification::centred;
}

// The levels are mirrored about the centre line. In an area 200 high, half is 100, and the -6 dB
// lines lie 50 above and 50 below the centre, as half the amplitude is about -6 dB.
void drawDecibelScale (juce::Graphics& g, juce::Rectangle<float> area)
{
    const auto half = 0.5f * area.getHeight(), margin = 0.02f * half;
    const auto line = juce::Colours::lightgrey.withAlpha ((juce::uint8) 0x2b);
    const auto text = juce::Colours::lightgrey.withAlpha ((juce::uint8) 0x5e);
    const auto inside = area.reduced (margin, 0.0f);
    g.setFont (uiFont (0.1f * half));
    g.setColour (line);
    g.drawHorizontalLine (juce::roundToInt (area.getCentreY()), area.getX(), area.getRight());
    for (const auto& [height, mark] :
         { std::pair (1.0f, "0 dB"), { 0.75f, "-3 dB" }, { 0.5f, "-6 dB" }, { 0.25f, "-12 dB" } })
    {
        const auto upper = area.getCentreY() - height * half, lower = area.getCentreY() + height * half;
        g.setColour (line);
        g.drawHorizontalLine (juce::roundToInt (upper), area.getX(), area.getRight());
        g.drawHorizontalLine (juce::roundToInt (lower), area.getX(), area.getRight());
        g.setColour (text);
        for (const auto side : { juce::Justification::left, juce::Justification::right })
        {
            // The marks hang below the upper line and stand on the lower one, which keeps those of
            // 0 dB inside the area.
            g.drawText (mark, inside.withY (upper + margin), side | juce::Justification::top);
            g.drawText (mark, inside.withBottomY (lower - margin), side | juce::Justification::bottom);
        }
    }
}
} // namespace

juce::Rectangle<float> ControlPainter::reachOf (const FFX_Element& e) const
{
    const auto box = controls.boxOf (e).expanded (3.0f);
    // A value's text can lie outside the control's box, so its plate is added while the value is
    // held or has a '*' label. This asks for less than drawValue does, so the area may be larger
    // than what is drawn, for instance while the control sleeps.
    const auto showsValue = e.labelHold > 0.0f || e.finalLabel.starts_with ('*');
    return showsValue ? box.getUnion (plateBehind (textBox (e, true))) : box;
}

// The width is estimated from the number of characters, not measured. In a view of 1000 by 500, a
// name of six letters has a length factor of 6 * 0.7 / 2 + 0.05 = 2.15, which at scale 1 makes it
// 107.5 pixels wide.
juce::Rectangle<float> ControlPainter::textBox (const FFX_Element& e, bool value) const
{
    constexpr int longestValue = 6; // has room without a name, too
    const auto characters = juce::jmax (value ? longestValue : 0, captionOf (e).length());
    const auto size = controls.getViewSize();
    const auto aspect = size.x / juce::jmax (1.0f, size.y);
    const auto lengthFactor = (float) characters * 0.7f / aspect + 0.05f;
    // A text size of 0.14 is neutral: 3 * 0.14 - 0.42 is 0, so the scale is 1. A size of 0.24
    // gives 1.6.
    const auto scale = juce::jmax (0.0f, 1.0f + 2.0f * (3.0f * (value ? e.valueSize : e.labelSize) - 0.42f));
    const auto posX = value ? e.valuePosX : e.labelPosX, posY = value ? e.valuePosY : e.labelPosY;

    auto width = 0.05f * lengthFactor * size.x * (value ? aspect : 1.0f) * scale;
    // A knob's name may be narrower than this room but not wider. Its value takes the whole room,
    // whatever its length, because the plate behind it has to cover the name.
    if (const auto room = 0.84f * e.w * size.x; isKnob (e.kind)) // the next knob's name begins there
        width = value ? room : juce::jmin (width, room);
    const auto height = juce::jmax (look::smallestTextHeight + 1.0f, 0.05f * size.y * scale);

    const auto side = sideOf (posX);
    // Positions are offsets from the control's middle, measured in view sizes: 0.5 is the middle
    // itself, and 0.45 lies 0.1 of the view's width to the left of it. Centred texts drop the
    // small rest of their horizontal offset.
    const auto anchorX =
        (e.x + 0.5f * e.w + (side == juce::Justification::centred ? 0.0f : 2.0f * posX - 1.0f)) * size.x;
    const auto anchorY = (e.y + 0.5f * e.h + 2.0f * posY - 1.0f) * size.y;
    const auto box = juce::Rectangle<float> (width, height).withCentre ({ anchorX, anchorY });
    // The anchor becomes the left edge, the right edge or the centre of the box, to match the
    // justification that the callers also take from sideOf.
    return side == juce::Justification::centredLeft    ? box.withX (anchorX)
           : side == juce::Justification::centredRight ? box.withRightX (anchorX)
                                                       : box;
}

// With contrastLabels on, the brightness alone picks black, grey or a near white. The alpha of the
// given colour is lost unless it is 0, so a caller that wants a fainter text must multiply its
// alpha in afterwards.
juce::Colour ControlPainter::captionColour (juce::Colour colour) const
{
    if (! preferences[preference::contrastLabels] || colour.isTransparent())
        return colour;
    if (colour.getBrightness() <= 0.017f)
        return juce::Colours::black;
    const auto grey = juce::Colours::lightgrey.interpolatedWith (juce::Colours::grey, 0.25f);
    // The grey has a brightness of about 0.75. Brighter colours become white at 88 % opacity,
    // darker ones are lifted to the grey.
    return grey.getBrightness() < colour.getBrightness() ? juce::Colour (0xe0ffffff) : grey;
}

void ControlPainter::drawName (juce::Graphics& g, const FFX_Element& e, juce::Colour colour) const
{
    const auto caption = captionOf (e);
    // The element's own name colour decides whether there is a name, not the colour passed in. A
    // name made transparent thus stays hidden when drawNameOnTop asks for black.
    if (caption.isEmpty() || juce::Colour (e.colours[controlColour::name]).isTransparent())
        return;
    g.setColour (colour);
    writeCaption (g, caption, textBox (e, false), sideOf (e.labelPosX), 2);
}

void ControlPainter::drawCaptions (juce::Graphics& g, const FFX_Element& e) const
{
    drawName (g, e, captionColour (juce::Colour (e.colours[controlColour::name])));
    // What goes on from here is a grid of cells. All its texts are written in the hint colour, and
    // drawButton later writes the selected one again.
    if (! isButton (e.kind) || isSwitch (e) || e.guiParams[controlSetting::isBare] >= 0.5f)
        return;

    const auto cells = controls.cellsOf (e);
    g.setColour (captionColour (juce::Colour (look::hint)));
    for (size_t i = 0; i < cells.size(); ++i)
        writeCellText (g, e, cells[i], (int) i, (int) cells.size() - 1);
}

void ControlPainter::drawShapeFrame (juce::Graphics& g, const FFX_Element& e) const
{
    if (e.props.noCurveDrawing)
        return;

    const auto band = controls.bandOf (e);
    const auto area = band.area;
    const auto line = area.getWidth() * 0.0007f;

    // The marker in the label puts the decibel scale in the place of the grid. Otherwise a range
    // of 0 leaves the grid out, as it does the curve in drawShapeCurve.
    if (e.finalLabel.find (":SHOWDBVISU:") != std::string::npos)
    {
        drawDecibelScale (g, area);
    }
    else if (band.range > 0.0f)
    {
        drawShapeGrid (g, { area }, e.gridX, e.gridY, juce::Colours::white.withAlpha ((juce::uint8) 0x40),
                       juce::jmax (line, 0.25f));
    }

    if (e.isActive)
        shapes.drawEdges (g, e);

    // The note lines come last, above grid and edges. An empty mask draws none at all, not even
    // the roots.
    if (e.level == pitchLevel && noteMask != 0)
        drawScale (g, area);
}

// The height spans 96 semitones, eight octaves, from the bottom up. Row 31 tests bit 31 % 12 = 7
// of noteMask and lies 93 pixels above the bottom of a shape 288 high. Below that height only the
// roots are drawn, and these need no bit in the mask.
void ControlPainter::drawScale (juce::Graphics& g, juce::Rectangle<float> shape) const
{
    constexpr int rows = 96;
    const auto tellsNotes = shape.getHeight() >= 3.0f * (float) rows; // closer together they would only tint the shape
    for (int k = 0; k <= rows; ++k)
    {
        const auto root = k % 12 == 0;
        if (! root && (! tellsNotes || (noteMask >> (k % 12) & 1) == 0))
            continue;
        const auto y = shape.getBottom() - (float) k * shape.getHeight() / (float) rows;
        g.setColour (juce::Colours::orange.withAlpha ((juce::uint8) (root ? 0xcc : 0x99)));
        g.drawLine (shape.getX(), y, shape.getRight(), y, juce::jmax (shape.getWidth() * 0.0007f, 0.25f));
    }
}

void ControlPainter::drawShapeCurve (juce::Graphics& g, const FFX_Element& e) const
{
    if (! e.props.allowEdit || e.props.noCurveDrawing)
        return;
    // The cover darkens the frame that was drawn before, so a sleeping shape keeps a dim grid but
    // has no curve.
    if (! e.isActive)
    {
        g.setColour (juce::Colours::black.withAlpha ((juce::uint8) 0xba));
        g.fillRect (controls.boxOf (e));
        return;
    }

    const auto band = controls.bandOf (e);
    // The curve begins and ends on whole pixels: an area from 10.3 to 110.7 gives left 11, pixels
    // 99 and a width of 100.
    const auto left = std::ceil (band.area.getX());
    const auto pixels = (int) (std::floor (band.area.getRight()) - left);
    if (band.range <= 0.0f || e.shape == nullptr || pixels < 8)
        return;

    const ShapeArea area{ band.area.withLeft (left).withWidth ((float) (pixels + 1)) };
    const auto light = e.isHeard ? 1.0f : 0.4f;
    // The final opacity of the filling comes from light alone, since withAlpha replaces what the
    // colour had: 0.776 and 0.37 when heard, about 0.31 and 0.15 when not.
    const auto fill = juce::Colour (e.colours[controlColour::fill]).withMultipliedAlpha (light);
    drawShape (g, *e.shape, area,
               { juce::Colour (e.colours[controlColour::line]).withMultipliedAlpha (light),
                 fill.withAlpha (light * 0.776f), fill.withAlpha (light * 0.37f) },
               juce::jmax (1.7f, band.area.getWidth() * 0.0007f * 2.8f));

    auto loudest = 0.0f;
    for (const auto& s : e.shape->segments)
        loudest = juce::jmax (loudest, s.Y1, s.Y2);

    // A volume that stays near silence is easily taken for a fault.
    constexpr auto nearSilence = 0.05f;
    if (e.props.response && loudest < nearSilence)
    {
        // The red fades as the volume rises: a loudest value of 0.02 gives an alpha of 0.6, and at
        // 0.05 it is gone. A shape without segments counts as silent.
        g.setColour (juce::Colours::red.withAlpha ((nearSilence - loudest) / nearSilence));
        g.fillRect (band.area);
    }
}

void ControlPainter::drawButton (juce::Graphics& g, const FFX_Element& e) const
{
    if (! e.isActive || e.guiParams[controlSetting::isBare] >= 0.5f)
        return;
    if (isSwitch (e))
    {
        // A switch is lit in proportion to its value, so one that is moved gradually also
        // brightens gradually.
        if (e.currentIn > 0.01f)
            lightUp (g, e, controls.boxOf (e), juce::jmin (1.0f, e.currentIn), e.isHeard);
        return;
    }

    const auto cells = controls.cellsOf (e);
    const auto last = (int) cells.size() - 1;
    // One cell is lit at any value. Its filling covers the text from drawCaptions, which is why
    // the text is written again after lightUp. A cell named "off" gets the outline and a text in
    // the same colour.
    const auto selected = stepIndex (e.currentIn, last);
    const auto cell = cells[(size_t) selected];
    const auto isOff = cellName (e, selected, last).equalsIgnoreCase ("off");
    lightUp (g, e, cell, 1.0f, ! isOff);
    g.setColour (isOff ? juce::Colour (e.colours[controlColour::cell]) : juce::Colours::black);
    writeCellText (g, e, cell, selected, last);
}

/** What is on, but changes nothing, has an outline alone. */
void ControlPainter::lightUp (juce::Graphics& g, const FFX_Element& e, juce::Rectangle<float> cell, float light,
                              bool isHeard) const
{
    const auto corner = e.guiParams[controlSetting::cellCorner] * cell.getHeight();
    g.setColour (juce::Colour (e.colours[controlColour::cell]).withAlpha ((isHeard ? 1.0f : 0.6f) * light));
    // A stroke lies half outside its path, so the outline moves in by half a pixel, which keeps a
    // line one pixel wide within the cell.
    if (isHeard)
        g.fillRoundedRectangle (insetCell (cell), corner);
    else
        g.drawRoundedRectangle (insetCell (cell).reduced (0.5f), corner,
                                juce::jmax (1.0f, 0.001f * controls.getViewSize().x));
}

// The pointer shows currentIn and the ring followOut, so the two part when the output departs from
// the setting. The pointer goes first: on a sleeping knob the dark disc then dims it, and the ring
// is left out.
void ControlPainter::drawKnob (juce::Graphics& g, const FFX_Element& e) const
{
    const auto& p = e.guiParams;
    const auto box = controls.boxOf (e);
    const auto centre = box.getCentre();
    const auto radius = box.getWidth() * knobRing::radius;
    const auto ring = juce::Rectangle<float> (2.0f * radius, 2.0f * radius).withCentre (centre);
    const auto inner = knobRing::inner (e.h);
    // The ring runs clockwise over 270 degrees from -135, with 0 at the top, so a value of 0.5
    // ends straight up.
    constexpr auto sweep = 1.5f * pi, start = -0.75f * pi;

    // The pointer is a bar that lies to the left at angle 0.
    const auto reach = 0.82f * radius;
    const auto from = p[controlSetting::pointerStart], to = p[controlSetting::pointerEnd];
    const auto half = (2.0f * p[controlSetting::pointerWidth] + 1.0f) * 0.028f * reach;
    juce::Path pointer;
    // The bar begins at the farther of its two ends and is a fifth longer than their distance,
    // towards the centre: ends at 0.4 and 0.9 make it run from 0.9 to 0.3 of the reach. Either of
    // them may be the larger.
    pointer.addRoundedRectangle (-juce::jmax (to, from) * reach, -half, std::abs (to - from) * 1.2f * reach,
                                 2.0f * half, half);
    g.setColour (juce::Colour (e.colours[controlColour::line]));
    // Left is at -90 degrees on the ring, so a value of 0 needs a turn of -45 to point to -135. A
    // value of 0.5 turns the bar by 135 - 45 = 90, straight up.
    g.fillPath (pointer, juce::AffineTransform::rotation (juce::jlimit (0.0f, 1.0f, e.currentIn) * sweep - 0.25f * pi)
                             .translated (centre));

    if (! e.isActive)
    {
        g.setColour (juce::Colours::black.withAlpha ((juce::uint8) 0xb5));
        g.fillEllipse (ring);
        return;
    }

    const auto glow = knobs.glowOf (e);
    const auto angle = juce::jlimit (0.0f, 1.0f, e.followOut) * sweep + start;

    juce::Path filled;
    if (p[controlSetting::steps] >= 1.0f)
    {
        // A knob that is neutral in its middle fills from the top: 0.25 gives -67.5 degrees, a
        // segment to the left.
        filled.addPieSegment (ring, 0.0f, angle, inner);
    }
    else if (std::lround (100.0f * p[controlSetting::steps]) > 0 || e.kind == 19)
    {
        // Stepped knobs and those of kind 19 have a mark around the angle, 5.4 degrees to each
        // side and wider with the glow.
        const auto width = (glow + 1.0f) * 0.03f * pi;
        filled.addPieSegment (ring, angle - width, angle + width, inner);
    }
    else
    {
        filled.addPieSegment (ring, start, angle, inner);
    }
    g.setColour (juce::Colour (e.colours[controlColour::moving]));
    g.fillPath (filled);
    if (glow > 0.0f)
        g.strokePath (filled, juce::PathStrokeType (inner * glow));
}

/** Names that the background's don't do for: those of lit switches, of shapes, whose filling covers them, and of what
    sleeps. */
void ControlPainter::drawNameOnTop (juce::Graphics& g, const FFX_Element& e) const
{
    const auto centred = std::hypot (e.labelPosX - 0.5f, e.labelPosY - 0.5f) < 0.01f;
    if (! e.isActive && ! isShape (e.kind))
    {
        constexpr auto strength = 0.55f;
        const juce::Colour panelColour (look::panel);
        if (isButton (e.kind))
        {
            const auto corner =
                (isSwitch (e) ? look::buttonCorner : look::fieldCorner) * 0.001f * controls.getViewSize().x;
            g.setColour (panelColour.withAlpha (1.0f - strength));
            g.fillRoundedRectangle (isSwitch (e) ? insetCell (controls.boxOf (e)) : controls.boxOf (e), corner);
        }
        // The name from drawCaptions is wiped away first, or it would show at full strength
        // beneath the faint one. A centred name stays, because wiping it would paint over the
        // control itself.
        if (! centred && captionOf (e).isNotEmpty())
        {
            g.setColour (panelColour);
            g.fillRect (textBox (e, false));
            drawName (g, e,
                      captionColour (juce::Colour (e.colours[controlColour::name])).withMultipliedAlpha (strength));
        }
        return;
    }
    // The filling of a lit switch has covered its centred name. When the switch isn't heard it has
    // only an outline, and the name takes the colour of that instead of black.
    if (isButton (e.kind) && e.currentIn > 0.5f && centred)
        drawName (g, e,
                  e.isHeard ? juce::Colours::black.withAlpha ((juce::uint8) 0xc0)
                            : juce::Colour (e.colours[controlColour::cell]));
    if (isShape (e.kind))
    {
        const auto box = textBox (e, false);
        const auto margin = 0.25f * box.getHeight();
        // Measured at the letter size that writeCaption uses, so that the plate fits the letters;
        // change both together.
        const auto width = uiFont (box.getHeight() * 0.95f).getStringWidthFloat (captionOf (e));
        g.setColour (juce::Colours::black.withAlpha (0.45f)); // keeps it readable where a curve crosses it
        g.fillRoundedRectangle (box.withWidth (width).expanded (margin, 0.0f), 0.8f * margin);
        drawName (g, e, captionColour (juce::Colour (e.colours[controlColour::name])));
    }
}

void ControlPainter::drawValue (juce::Graphics& g, const FFX_Element& e) const
{
    const auto active = e.isActive;
    const auto held = e.labelHold > 0.0f;
    if (e.finalLabel == "-" || e.kind == FFX_Element::followShape
        || (! held && ! (active && e.finalLabel.starts_with ('*'))))
        return;

    // A text that was told comes before the one made from the unit. A played shape has no unit
    // text and shows SP as a factor, such as "x 1.50", when it is awake and SP is above 1.
    juce::String text;
    if (e.toldValue.has_value())
        text = juce::String (juce::CharPointer_UTF8 (e.toldValue->c_str()));
    else if (e.kind != FFX_Element::playedShape)
        UNIT_get_LABEL (false, text, e.unit, e.currentIn);
    else if (active && e.shape != nullptr && e.shape->SP > 1.0f)
        text = "x " + juce::String (e.shape->SP, 2);
    if (text.isEmpty())
        return;

    const auto strength = held ? juce::jmin (1.0f, e.labelHold) : 1.0f;
    const auto box = textBox (e, true);
    if (isKnob (e.kind)) // the value takes the place of the name
    {
        // The plate stays opaque until the hold falls below 0.25 and fades only then, so the name
        // doesn't shine through while the value is still readable.
        g.setColour (juce::Colour (look::panel).withAlpha (juce::jmin (1.0f, 4.0f * strength)));
        g.fillRect (plateBehind (box));
    }
    const auto isName = e.kind == FFX_Element::playedShape || (! held && text.equalsIgnoreCase ("off"));
    g.setColour (
        juce::Colour (e.colours[isName ? controlColour::name : controlColour::value]).withMultipliedAlpha (strength));
    writeCaption (g, text, box, sideOf (e.valuePosX), 1);
}

juce::Rectangle<int> ControlPainter::soundWayArea() const
{
    const auto size = controls.getViewSize();
    return { juce::roundToInt (soundWay::width * 0.001f * size.x), (int) size.y };
}

void ControlPainter::drawSoundWay (juce::Graphics& g) const
{
    if (! g.clipRegionIntersects (soundWayArea()))
        return;
    // A thousandth of the view's width is the unit in both directions: in a view 1500 wide, a
    // wayPlace of 200 lies at y = 300.
    const auto pixel = 0.001f * controls.getViewSize().x;
    const juce::Rectangle<float> text (soundWay::textWidth * pixel, soundWay::textHeight * pixel);
    g.setFont (uiFont (text.getHeight()));
    for (const auto& e : controls.getList())
        if (e->props.wayPlace > 0 && e->isHeard)
        {
            g.setColour (juce::Colour (e->colours[controlColour::cell]));
            g.drawText (captionOf (*e),
                        text.withCentre ({ soundWay::centre * pixel, (float) e->props.wayPlace * pixel }),
                        juce::Justification::centred, false);
        }
}
