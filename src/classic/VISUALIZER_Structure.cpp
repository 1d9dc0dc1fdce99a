/*
 * Turns slices of sound into points for the window's scope. The phase curve gives each sample's
 * place in the picture; record() picks samples at an even spacing, and draw() puts them into a
 * ring of columns and fills small gaps. post() then takes the columns drawn since the last message
 * out of the ring and sends them. adaptToRate() has to run before record(), because it sizes the
 * columns; setArea() and prepare() only mark the layout as stale.
 */
#include "classic/VISUALIZER_Structure.h"

#include "tables/BarMultiples.h"
#include "tables/StepIndex.h"

#include <algorithm>
#include <cmath>

namespace
{
enum Parameter : std::size_t
{
    active = 0,
    phase = 2,
    rateChoice = 6
};

constexpr int maxPerPixel = 16;
constexpr VISUALIZER_for_WTS_Structure::Point emptyPoint{ -1000.0f, -1000.0f };

bool isEmpty (VISUALIZER_for_WTS_Structure::Point point) noexcept { return point.main <= -999.0f; }
} // namespace

bool VISUALIZER_Structure::isFirstScope (float choice) noexcept { return stepIndex (choice, 8) == 0; }

void VISUALIZER_Structure::setArea (const ScopeArea& newArea)
{
    area = newArea;
    columns.reserve (static_cast<std::size_t> (maxPerPixel * std::max (area.width, 1)));
    // One more than may be sent, because post() collects that many before it sees that there are
    // too many.
    latest.points.reserve (latest.mostPoints + 1);
    rate_step = -1;
}

void VISUALIZER_Structure::prepare (double sampleRate)
{
    rate = sampleRate;
    rate_step = -1;
}

void VISUALIZER_Structure::process (EffectSlice& slice)
{
    const auto& curves = slice.curves;
    if (! slice.context.editorOpen || slice.visuals == nullptr || ! curves[active].isOn() || ! area.isVisible())
        return;
    if (! isFirstScope (curves[scopeChoice].first()) || ! curves[phase].varies
        || ! (curves[phase].last (slice.count()) > 0.0f))
        return;

    adaptToRate (stepIndex (curves[rateChoice].first(), 24), slice.context.barSeconds);
    if (record (slice))
        post (*slice.visuals);
}

/** Lays the columns out so that slow pictures get more points for each pixel. */
void VISUALIZER_Structure::adaptToRate (int rateStep, double barSeconds)
{
    if (rateStep == rate_step && barSeconds == bar_seconds)
        return;
    rate_step = rateStep;
    bar_seconds = barSeconds;

    const auto bars = mult_values[static_cast<std::size_t> (rateStep)];
    // The density grows with the bars to the power of 2/3: 1 bar gives 16, whose cube root 2.52
    // squared is 6.35, so 6 points a pixel; 4 bars or more give 16.
    const auto density = std::cbrt (std::clamp (16.0 * bars, 1.0, 64.0));
    per_pixel = std::clamp (static_cast<int> (density * density + 0.5), 1, maxPerPixel);

    const auto pictureSeconds = bars * barSeconds;
    const auto pictureSamples = std::max (pictureSeconds * rate, 1.0);
    const auto window = static_cast<double> (area.window_end - area.window_start);
    const auto numColumns = area.width * per_pixel;
    step = static_cast<float> (window * pictureSamples / numColumns);
    scale_factor = static_cast<float> (area.width / std::sqrt (pictureSamples) * 0.25 / window);
    time_factor = static_cast<float> (pictureSeconds);

    columns.assign (static_cast<std::size_t> (numColumns), emptyPoint); // setArea made room for any density
    last_column = -1;
    last_point = {};
    countdown = 0.0f;
}

/** @return whether there may be new points */
bool VISUALIZER_Structure::record (const EffectSlice& slice) noexcept
{
    const auto* phases = slice.curves[phase].values;
    const auto numColumns = static_cast<int> (columns.size());
    bool restarts = false;
    bool isNew = false;

    for (int i = 0; i < slice.count(); ++i)
    {
        if (! (phases[i] > 0.0f))
        {
            // The phase hasn't started yet, so the next point drawn goes into column 0, wherever
            // in the window its phase lies.
            restarts = true;
            continue;
        }

        const Point point{ -slice.audio.left[i], -slice.audio.right[i] };
        const auto place = (phases[i] - area.window_start) / (area.window_end - area.window_start);
        if (! (place >= 0.0f && place <= 1.0f))
        {
            last_point = point;
            continue;
        }
        if (countdown > 0.0f)
        {
            countdown -= 1.0f;
            continue;
        }

        // A place of exactly 1 would be one past the end; it wraps to column 0.
        const auto column = restarts ? 0 : static_cast<int> (static_cast<float> (numColumns) * place) % numColumns;
        restarts = false;
        draw (column, point);
        // Adding instead of setting keeps the fraction: with a step of 2.5 the points come 3 and 2
        // samples apart in turn.
        countdown += step - 1.0f;
        isNew = true;
    }
    return isNew;
}

void VISUALIZER_Structure::draw (int column, Point point) noexcept
{
    if (column == last_column)
        return;

    const auto numColumns = static_cast<int> (columns.size());
    const auto distance = column - last_column;
    // With 1200 columns, a move backwards or by more than 75 counts as a jump, and the gap isn't
    // bridged.
    const auto songJumped = distance < 0 || distance > numColumns / 16;
    if (last_column >= 0 && distance >= 2 && ! songJumped)
    {
        // Columns that no sample fell on go on with the last point.
        for (int i = last_column; i < column; ++i)
            columns[static_cast<std::size_t> (i)] = last_point;
    }
    // The first point after a new layout isn't stored; it only marks where drawing starts.
    if (last_column >= 0)
        columns[static_cast<std::size_t> (column)] = point;
    last_column = column;
    last_point = point;
}

/** Sends the columns drawn since the last time, and empties them. */
void VISUALIZER_Structure::post (VisualOutbox& outbox)
{
    const auto numColumns = static_cast<int> (columns.size());
    auto& points = latest.points;
    points.clear();
    auto column = last_column;
    // Goes back from the newest column, from 0 round to the last, until one that is empty. That
    // one becomes stop_index, just before the oldest point.
    for (; column >= 0 && points.size() <= latest.mostPoints; column = (column > 0 ? column : numColumns) - 1)
    {
        auto& point = columns[static_cast<std::size_t> (column)];
        if (isEmpty (point))
            break;
        points.push_back ({ std::clamp (point.main, -1.0f, 1.0f), std::clamp (point.second, -1.0f, 1.0f) });
        point = emptyPoint;
    }
    if (points.empty() || points.size() > latest.mostPoints)
        return;
    std::reverse (points.begin(), points.end());

    latest.area = area;
    latest.stop_index = column;
    latest.per_pixel = per_pixel;
    latest.scale_factor = scale_factor;
    latest.time_factor = time_factor;
    outbox.postScope (latest);
}
