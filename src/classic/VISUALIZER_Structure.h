#pragma once

#include "classic/EffectModule.h"
#include "classic/VISUALIZER_for_WTS_Structure.h"

#include <vector>

/** The effect of a VISUALS slot. Leaves the sound alone and records it for the window's scope: a phase that runs once
    through the picture says where each sample belongs. Owned by its slot. Audio thread. */
class VISUALIZER_Structure final : public EffectModule
{
public:
    /** The slot's parameter that chooses one of nine scopes. The window has the first one only. */
    static constexpr std::size_t scopeChoice = 5;
    static bool isFirstScope (float choice) noexcept;

    /** Audio thread. Allowed to allocate: the window calls it when its layout changes. */
    void setArea (const ScopeArea&);

    void prepare (double sampleRate) override;
    void process (EffectSlice&) override;
    void clear() override {}
    void empty() override {}
    bool isActive() const override { return false; } // its switch alone decides

private:
    using Point = VISUALIZER_for_WTS_Structure::Point;

    void adaptToRate (int rateStep, double barSeconds);
    bool record (const EffectSlice&) noexcept;
    void draw (int column, Point) noexcept;
    void post (VisualOutbox&);

    ScopeArea area;
    double rate = 44100.0;

    // What the columns were laid out for.
    int rate_step = -1;
    double bar_seconds = 0.0;

    int per_pixel = 1;
    float step = 1.0f; // samples between two points
    float scale_factor = 1.0f;
    float time_factor = 1.0f;

    std::vector<Point> columns; // one after the other round the picture; most are empty
    int last_column = -1;       // -1: none yet
    Point last_point{};
    float countdown = 0.0f; // samples to the next point

    VISUALIZER_for_WTS_Structure latest; // what was sent last
};
