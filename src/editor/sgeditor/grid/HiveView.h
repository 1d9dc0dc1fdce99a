#pragma once

#include "editor/sgeditor/grid/HiveLayout.h"
#include "editor/widgets/Animation.h"

#include <array>
#include <functional>

/** A hive of the grid as a picture: its cells, the one under the pointer, where the user has been, and the way from one
    level to the next. Knows neither node nor engine; the chooser tells it what to show. The cells are drawn once for
    each level and size. Message thread. */
class HiveView final : public juce::Component
{
public:
    HiveView();

    struct Scene
    {
        int level = 0; // 0 to 2
        juce::Colour accent;
        int chosen = 0; // index of the level's cell, 0: none

        bool operator== (const Scene&) const = default;
    };

    enum class Way
    {
        none,
        in,  // through a cell to the next level
        out, // back to it
        up,  // to another hive
        down
    };

    /** Shows a scene, coming from the present one on a way that starts or ends at a cell. */
    void show (const Scene&, Way = Way::none, int atCell = 0);
    bool isOnItsWay() const { return way != Way::none; }

    /** The cell under the pointer, 0: none. */
    void point (int cell);
    int pointedCell() const { return pointed; }

    /** Heights at the right edge to which the pointed cell is tied: the rows of the levels, and the curve. */
    void setLinks (std::array<float, 3> levels, float curve);

    /** The user has listened to a cell, or taken it. */
    void visit (int cell, bool isTaken);
    void forgetVisits (int fromLevel);
    void showVisits (bool);

    /** Sends a cell off to the node's shapes. */
    void sendOff (int cell);
    std::function<void()> onArrival; // it is there
    std::function<void()> onSettled; // a way has ended

    /** -1: none. */
    int cellAt (juce::Point<float> p) const { return layout.cellAt (p); }

    /** One step of all that moves, for tests; a timer does it else. */
    bool advance (float seconds);

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    enum class Visit : unsigned char
    {
        none,
        heard,
        taken
    };

    /** From the pointed cell to the edge. */
    struct Link
    {
        juce::Path line;
        juce::Colour colour;
    };
    std::vector<Link> links() const;
    float linkWidth() const { return juce::jmax (1.2f, 0.17f * layout.radius()); }

    // A moving pointer changes little of the picture: only that is drawn again.
    void repaintLight();
    void repaintBand();
    void repaintLinks();
    juce::Range<float> bandHeight (int category) const;

    juce::Colour light() const;
    void drawPicture (float scale);
    void drawCell (juce::Graphics&, int cell) const;
    void drawCells (juce::Graphics&) const;
    void drawHalo (juce::Graphics&, int cell) const;
    void drawBand (juce::Graphics&, int category) const;
    void refreshCell (int cell);
    void paintWay (juce::Graphics&);
    void paintPointed (juce::Graphics&);
    void paintLinks (juce::Graphics&) const;
    void paintCopy (juce::Graphics&, const juce::Image&, juce::AffineTransform, float alpha) const;

    Scene scene;
    HiveLayout layout;
    float pixelScale = 1.0f;

    // Drawn in pixels of the screen. The first is the present scene, the second the one that it came from.
    std::array<juce::Image, 2> pictures;
    std::array<juce::Image, 8> bands;          // lit categories
    std::array<juce::Image, grid::rows> halos; // light around a pointed cell of that row

    std::array<std::array<Visit, grid::cellsPerHive>, 3> visits{};
    bool showsVisits = false;

    int pointed = 0, lastPointed = 0;
    float pointedFade = 0.0f;
    std::array<float, 3> linkLevels{ -1.0f, -1.0f, -1.0f };
    float linkCurve = -1.0f;

    Way way = Way::none;
    int wayCell = 0;
    float wayDone = 1.0f;

    int sentCell = 0;
    float flight = 0.0f; // 1 at its start

    Animation animation{ [this] (float s) { return advance (s); } };
};
