/*
 * Runs sound through the effect of type 20 and checks the records it posts into a list. The
 * fixture gives it an open editor, a running phase and an area 400 wide; the tests then bend one
 * of these and count or compare the points that arrived.
 */
#include "EffectRunner.h"

#include "classic/VISUALIZER_Structure.h"

namespace
{
constexpr int visualsType = 20;

struct Records final : VisualOutbox
{
    void postScope (const VISUALIZER_for_WTS_Structure& record) override { list.push_back (record); }
    std::vector<VISUALIZER_for_WTS_Structure> list;
};

struct Scope : testing::Test
{
    Scope()
    {
        runner["ACTIVE"] = 1.0f;
        runner["RATE"] = 7.0f / 24.0f; // a bar: two seconds
        // The phase gains 1/88200 with each sample, so 88200 samples sweep the 400 columns once.
        // Sample 44100, where the first test changes its sound, falls at column 200.
        runner.move ("PHASE", [] (int i) { return static_cast<float> ((i + 1) % 88200) / 88200.0f; });
        runner.context.editorOpen = true;
        runner.visuals = &records;
        runner.effectAs<VISUALIZER_Structure>().setArea ({ .width = 400, .height = 100 });
    }

    EffectRunner runner{ visualsType };
    Records records;
};

TEST_F (Scope, DrawsEachColumnOfABarOnce)
{
    const Sound in (88200, [] (int i) { return i < 44100 ? 0.5f : -0.25f; });
    EXPECT_EQ (runner.run (in), in);

    std::size_t points = 0;
    for (const auto& record : records.list)
    {
        points += record.points.size();
        const auto place = static_cast<float> (record.stop_index) / static_cast<float> (record.per_pixel);
        if (std::abs (place - 200.0f) < 2.0f) // where the sound changes
            continue;
        // The points carry the opposite sign of the sound: 0.5 is expected as -0.5.
        for (const auto point : record.points)
            ASSERT_EQ (point.main, place < 200.0f ? -0.5f : 0.25f) << place;
    }
    const auto all = static_cast<std::size_t> (400 * records.list.front().per_pixel);
    EXPECT_NEAR (static_cast<double> (points), static_cast<double> (all), 0.02 * static_cast<double> (all));
}

TEST_F (Scope, DrawsNothingWhereTheSongJumped)
{
    // At sample 22050 the phase falls from 42050/88200 back to 22051/88200. Both halves sweep 100
    // columns, so 200 columns of points are due and none for the gap.
    runner.move ("PHASE", [] (int i) { return (i < 22050 ? 20000.0f : 0.0f) / 88200.0f + (float) (i + 1) / 88200.0f; });
    runner.run (Sound (44100, 0.5f));

    std::size_t points = 0;
    for (const auto& record : records.list)
        points += record.points.size();
    const auto half = 200.0 * records.list.front().per_pixel;
    EXPECT_NEAR (static_cast<double> (points), half, 0.02 * half);
}

TEST_F (Scope, RecordsOnlyForAnOpenWindowThatShowsIt)
{
    // One condition fails per run and is restored before the next.
    const Sound in (4096, 0.5f);
    runner.context.editorOpen = false;
    runner.run (in);
    runner.context.editorOpen = true;
    runner["ACTIVE"] = 0.5f;
    runner.run (in);
    runner["ACTIVE"] = 1.0f;
    runner["ID 1-9"] = 0.5f;
    runner.run (in);
    runner["ID 1-9"] = 0.0f;
    runner.effectAs<VISUALIZER_Structure>().setArea (
        { .width = 400, .height = 100, .window_start = 0.5f, .window_end = 0.5f });
    runner.run (in);
    EXPECT_TRUE (records.list.empty());
}
} // namespace
