/*
 * Draws a glowing arc in a framed upright box at the left of the main view, bent by up to eight
 * controls. findControls looks these up by label, and advance reads them at each tick into
 * settings, at a limited rate. From there the settings go either to OpenGL through publish or, by
 * way of a repaint, to draw, which turns them into ArcUniforms and fills an image row by row.
 * ArcPlace gives the box in pixels to both painting and repainting.
 */
#include "editor/mainview/Arc.h"

#include <cmath>

namespace
{
constexpr float frameSeconds = 0.033f;

// Lengths are in units of ArcPlace.
constexpr float unitsAcrossView = 5.8f;
// A share and not a length: the box without its frames takes up this much of the view's height.
constexpr float partOfHeight = 0.8f;
constexpr float cornerRadius = 0.03f;
constexpr float innerFrame = 0.08f;
constexpr float outerFrame = 0.11f;

float hash (int x, int y, int z)
{
    // Unsigned, so that products wrap round and negative coordinates are fine. The same place
    // gives the same value each time, which noise relies on; 16 bits are spread over -1 to 1.
    auto h = (std::uint32_t) x * 0x8da6b343u ^ (std::uint32_t) y * 0xd8163841u ^ (std::uint32_t) z * 0xcb1ab31fu;
    h = (h ^ (h >> 13)) * 0x5bd1e995u;
    return (float) ((h ^ (h >> 15)) & 0xffffu) / 32767.5f - 1.0f;
}

/** Smooth noise from -1 to 1: random values at whole coordinates, blended between them. */
float noise (float x, float y, float z)
{
    const auto fx = std::floor (x), fy = std::floor (y), fz = std::floor (z);
    // Flat at 0 and 1, so that neighbouring cells meet without a crease.
    const auto ease = [] (float t) { return t * t * (3.0f - 2.0f * t); };
    const auto tx = ease (x - fx), ty = ease (y - fy), tz = ease (z - fz);
    const auto ix = (int) fx, iy = (int) fy, iz = (int) fz;
    const auto mix = [] (float a, float b, float t) { return a + (b - a) * t; };
    const auto edge = [&] (int dy, int dz)
    { return mix (hash (ix, iy + dy, iz + dz), hash (ix + 1, iy + dy, iz + dz), tx); };
    return mix (mix (edge (0, 0), edge (1, 0), ty), mix (edge (0, 1), edge (1, 1), ty), tz);
}

float fractalNoise (float x, float y, float z)
{
    // Each layer is twice as fine and half as strong as the last. The weights add up to 1, which
    // keeps the sum within -1 to 1.
    return 0.5333333f * noise (x, y, z) + 0.2666667f * noise (2.0f * x, 2.0f * y, 2.0f * z)
           + 0.1333333f * noise (4.0f * x, 4.0f * y, 4.0f * z) + 0.0666667f * noise (8.0f * x, 8.0f * y, 8.0f * z);
}
} // namespace

ArcUniforms::ArcUniforms (const ArcSettings& s, juce::Random& random)
    : zoom (1.2f)
{
    const auto& a = s.values;
    // With a[1] and a[2] both at 0.5 the root is 0.77 and note about 0.59. Low settings are held
    // at 0, since squaring a negative root would make note rise again.
    const auto root = juce::jlimit (0.0f, 10.0f, 2.0f * a[2] + a[1] - 0.73f);
    note = root * root;
    lightning = 10280.0f * note;
    volume = s.moving ? std::pow (juce::jlimit (0.0f, 1.0f, a[0]), 0.25f) : 0.0f;
    // The exponent of the glow in draw, where a smaller one makes a thinner light. With a[6] = 0
    // and a[0] = 0.25 it is 0.175.
    maximize = 0.195f - 0.03f * a[6] - (a[0] < 0.45f ? 0.1f * (0.45f - a[0]) : 0.0f);
    if (s.moving && a[7] > 0.5f)
    {
        // Drawn anew for each picture, which makes the arc flicker: zoom falls between 0.6 and
        // 1.2, and maximize is replaced by 0.135 to 0.27.
        zoom *= 0.5f + 0.5f * random.nextFloat();
        maximize = 0.27f * (0.5f + 0.5f * random.nextFloat());
    }
    // Full up to 0.7, then falling to its floor of 0.5 at a[4] = 0.85.
    colorred = juce::jlimit (0.5f, 1.0f, a[4] < 0.7f ? 1.0f : 1.0f - (a[4] - 0.7f) / 0.3f);
    colorblue = juce::jlimit (0.5f, 1.0f, a[5]);
}

// A view of 1160 by 500 gives a unit of 200 pixels, the centre at (128, 250) and a halfHeight of
// 1. The later values use unit and centre, so those two must be declared first.
ArcPlace::ArcPlace (juce::Point<float> viewSize)
    : unit (viewSize.x / unitsAcrossView)
    , centre (0.64f * unit, 0.5f * viewSize.y)
    , halfWidth (0.183f)
    , halfHeight (partOfHeight * centre.y / juce::jmax (0.001f, unit))
{
}

juce::Rectangle<float> ArcPlace::box (float margin) const
{
    return juce::Rectangle<float> (2.0f * (halfWidth + margin) * unit, 2.0f * (halfHeight + margin) * unit)
        .withCentre (centre);
}

juce::Rectangle<int> ArcPlace::area() const { return box (outerFrame).getSmallestIntegerContainer(); }

//======================================================================================================================

void Arc::findControls()
{
    movers.clear();
    // An entry is added for every value, found or not, so that movers[i] keeps belonging to
    // values[i].
    for (size_t i = 0; i < settings.values.size(); ++i)
        movers.push_back (controls.find ([mark = "QUVEXARC" + std::to_string (i)] (const FFX_Element& e)
                                         { return e.finalLabel.find (mark) != std::string::npos; }));
}

void Arc::setOpenGl (bool attached)
{
    if (attached == hasOpenGl())
        return;
    openGl.reset();
    view.setOpaque (! attached);
    if (attached)
    {
        openGl = ArcOpenGl::attachTo (view);
        // advance publishes only changes, so a new context needs the present settings at once.
        openGl->publish (settings);
    }
    view.repaint();
}

void Arc::advance (float seconds, bool isCovered, float about)
{
    // Starts from the last settings, so a control that is missing, hidden or inactive leaves its
    // value where it was. moving is worked out afresh.
    auto next = settings;
    next.hasElements = ! controls.getList().empty();
    next.animated = preferences[preference::fullGraphics];
    next.covered = isCovered;
    next.about = about;
    next.moving = false;
    for (size_t i = 0; i < movers.size(); ++i)
    {
        const auto* e = controls.at (movers[i]);
        if (e == nullptr || ! e->visible || ! e->isActive || ! transport.isProcessing)
            continue;
        const auto isPlayed = e->kind == FFX_Element::playedShape;
        next.values[i] = juce::jlimit (0.0f, 1.0f,
                                       ! isPlayed            ? e->followOut
                                       : e->trail.index == 0 ? e->trail.outY
                                                             : e->trail.inY);
        next.moving |= isPlayed && e->props.trail && e->trail.on;
    }

    // Flickering needs new pictures even if no setting changes.
    const auto flickers = next.moving && next.values[7] > 0.5f;
    // Time adds up while nothing changes, so a change after a pause shows at once. One that comes
    // too early is not lost, as settings stays at what was last shown: with ticks of 0.01 it
    // passes at the fourth.
    age += seconds;
    if ((next == settings && ! flickers) || age < frameSeconds)
        return;
    age = 0.0f;
    settings = next;
    if (hasOpenGl())
        openGl->publish (settings);
    else
        view.repaint (place().area());
}

void Arc::paint (juce::Graphics& g)
{
    if (! hasOpenGl() && preferences[preference::fullGraphics] && ! controls.getList().empty()
        && g.clipRegionIntersects (place().area()))
        draw (g, place());
}

void Arc::draw (juce::Graphics& g, const ArcPlace& place)
{
    const auto unit = place.unit;
    const auto frame = [&] (float margin, juce::Colour colour)
    {
        g.setColour (colour);
        g.fillRoundedRectangle (place.box (margin), (cornerRadius + margin) * unit);
    };
    frame (outerFrame, juce::Colour::greyLevel (0.1f));
    frame (innerFrame, juce::Colours::black);

    const auto box = place.box (0.0f).getSmallestIntegerContainer();
    if (box.isEmpty())
        return;
    if (strike.getWidth() != box.getWidth() || strike.getHeight() != box.getHeight())
        strike = juce::Image (juce::Image::RGB, box.getWidth(), box.getHeight(), true);

    // The noise only moves the line sideways, so one look-up for each row is enough. Brightness depends on nothing but
    // the distance to the line, which a table holds.
    const ArcUniforms u (settings, random);
    constexpr int tableSize = 512;
    const auto reach = 0.6f;
    std::array<juce::PixelRGB, tableSize> glow;
    for (int i = 0; i < tableSize; ++i)
    {
        // Never 0. Close to the line the light goes well above 1 and is cut to full brightness,
        // which gives the arc its solid core.
        const auto distance = ((float) i + 0.25f) / tableSize * reach;
        const auto light = juce::jmax (0.0f, 1.6f * (1.0f - std::pow (distance, u.maximize)));
        const auto h = light * light * light * light;
        const auto byte = [] (float v) { return (juce::uint8) (juce::jlimit (0.0f, 1.0f, v) * 255.0f); };
        glow[(size_t) i].setARGB (255, byte (h * u.colorblue), byte (0.7f * h), byte (h * u.colorred));
    }

    {
        // Has to be closed before the image is drawn, hence the block of its own.
        juce::Image::BitmapData pixels (strike, juce::Image::BitmapData::writeOnly);
        const auto squeeze = juce::jlimit (0.0f, 1.0f, 1.5f - 0.8f * u.volume);
        const auto step = u.zoom * squeeze / unit;
        for (int row = 0; row < pixels.height; ++row)
        {
            const auto along = ((float) row + 0.5f - 0.5f * (float) pixels.height) / unit;
            // Runs to about 0.96 at either end with a zoom of 1.2, where room is almost nothing;
            // in the middle it is 0.15.
            const auto x = partOfHeight / place.halfHeight * along * u.zoom;
            const auto room = juce::jlimit (0.0f, 1.0f, 0.15f - 0.16f * x * x); // it is tied to both ends
            // Without volume the line is straight and the noise is skipped. lightning grows so
            // fast with note that a change of 0.001 moves some 41 cells on, to quite another bend.
            // fmod keeps that coordinate small enough for a float to hold its fractions.
            const auto shift = u.volume <= 0.0f || room <= 0.0f
                                   ? 0.0f
                                   : room * u.volume
                                         * fractalNoise (along * u.note * 5.0f + 12.0f, 12.0f,
                                                         std::fmod (4.0f * u.lightning, 4096.0f) + 12.0f);
            auto across = (0.5f - 0.5f * (float) pixels.width) * step - shift;
            auto* out = pixels.getLinePointer (row);
            // Steps by the image's own stride, which need not be the size of a PixelRGB. Anything
            // farther from the line than reach takes the last entry of the table.
            for (int column = 0; column < pixels.width; ++column, across += step, out += pixels.pixelStride)
            {
                const auto i = (size_t) juce::jmin (tableSize - 1, (int) (std::abs (across) * (tableSize / reach)));
                *reinterpret_cast<juce::PixelRGB*> (out) = glow[i];
            }
        }
    }

    juce::Graphics::ScopedSaveState state (g);
    // The image has square corners, which would cover the rounded frame without this clip.
    juce::Path outline;
    outline.addRoundedRectangle (place.box (0.0f), cornerRadius * unit);
    g.reduceClipRegion (outline);
    g.setOpacity (1.0f);
    g.drawImageAt (strike, box.getX(), box.getY());
}
