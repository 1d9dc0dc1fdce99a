#pragma once

#include "modulation/PAXE_SHAPE_Store.h"

#include <algorithm>
#include <array>
#include <functional>
#include <optional>

/** Where a shape is drawn. x runs over the visible part of the shape, y from 0 at the bottom to 1 at the top. */
struct ShapeArea
{
    juce::Rectangle<float> area; // pixels
    juce::Range<float> visible{ 0.0f, 1.0f };

    float pixelX (float x) const noexcept
    {
        return area.getX() + (x - visible.getStart()) / visible.getLength() * area.getWidth();
    }
    float pixelY (float y) const noexcept { return area.getBottom() - y * area.getHeight(); }
    juce::Point<float> pixel (float x, float y) const noexcept { return { pixelX (x), pixelY (y) }; }

    /** Not held within 0..1. */
    juce::Point<float> place (juce::Point<float> pixel) const noexcept
    {
        return { (pixel.x - area.getX()) / area.getWidth() * visible.getLength() + visible.getStart(),
                 (area.getBottom() - pixel.y) / area.getHeight() };
    }

    /** The x of all that has to be drawn now, where it lights up `reach` pixels beside its place. */
    juce::Range<float> drawn (const juce::Graphics&, float reach) const;
};

/** A shape is drawn the same way everywhere: a line, and what lies under it. */
struct ShapeColours
{
    static constexpr float glowWidth = 3.6f; // of the line's own

    juce::Colour line;
    juce::Colour top, bottom; // of what lies under the line
    juce::Colour glow{};      // round it
};

/** Message thread, like all that draws. Draws no more than the clip shows; lines are in pixels. */
void drawShape (juce::Graphics&, const PAXE_SHAPE_Store&, const ShapeArea&, const ShapeColours&, float line);

constexpr size_t manySegments = 200; // of a shape that is drawn another way, which looks a little different

/** The part of x outside which two lists of segments look the same. None: they do everywhere. */
template <typename Segments, typename AreSame = std::equal_to<>>
std::optional<juce::Range<float>> differenceOf (const Segments& a, const Segments& b, AreSame areSame = {})
{
    const auto [firstA, firstB] = std::mismatch (a.begin(), a.end(), b.begin(), b.end(), areSame);
    if (firstA == a.end() && firstB == b.end())
        return std::nullopt;
    const auto [lastA, lastB] = std::mismatch (a.rbegin(), a.rend(), b.rbegin(), b.rend(), areSame);
    const auto isOneLonger = firstA == a.end() || firstB == b.end() || lastA == a.rend() || lastB == b.rend();
    if (isOneLonger || (a.size() > manySegments) != (b.size() > manySegments))
        return juce::Range (0.0f, 1.0f);
    return juce::Range (juce::jmin (firstA->X1, firstB->X1), juce::jmax (lastA->X2, lastB->X2));
}

/** Lines at all steps of x and y, the edges included. 0: none that way. */
void drawShapeGrid (juce::Graphics&, const ShapeArea&, int gridX, int gridY, juce::Colour, float line);

/** Upright, where the shape plays. */
void drawPlayLine (juce::Graphics&, const ShapeArea&, float x, float line);

/** The sound behind a shape, column for column where the shape plays it. It collects what the engine sends and draws it
   on a picture of its own. Message thread. */
class SoundTrace
{
public:
    /** The two channels at one column, -1 to 1, upside down as screens are. */
    struct Point
    {
        float main, second;
    };

    /** A stretch of sound. */
    struct Stretch
    {
        float start = 0.0f; // column, in pixels from the left
        int perPixel = 1;   // points for each pixel
        float thickness = 1.0f;
    };

    void setSize (int width, int height); // empties it; 0: no trace
    bool isOn() const { return image.isValid(); }

    /** Both channels in one line, or one above the other. False: nothing new was drawn. */
    template <typename Points>
    bool add (const Stretch& stretch, const Points& points, bool isStereo, juce::Colour colour)
    {
        if (! begin (stretch, (int) points.size()))
            return false;
        auto x = stretch.start;
        for (const auto& point : points)
        {
            addPoint (x, point.main, point.second, isStereo);
            x += 1.0f / (float) stretch.perPixel;
        }
        finish (stretch, colour);
        return true;
    }

    void draw (juce::Graphics&, juce::Point<int> topLeft) const;

private:
    bool begin (const Stretch&, int points);
    void addPoint (float x, float main, float second, bool isStereo);
    void moveTo (size_t pen, juce::Point<float>);
    void finish (const Stretch&, juce::Colour);

    juce::Image image;
    std::array<std::optional<juce::Point<float>>, 2> pen;
    juce::Path lines;
    float lastStart = -1.0f;
};
