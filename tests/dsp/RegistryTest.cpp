/*
 * Puts each effect that effectModules() lists through the same tests, from its parameter
 * descriptions to rates, resets, clicks and bad input. The fixture looks up the description for
 * the type id, while the tests build their own EffectRunner, set parameters by index and run
 * signals through it in slices. A runner keeps its settings and its sound from one run to the
 * next, so several tests depend on the order of their calls.
 */
#include "tests/dsp/EffectRunner.h"

#include <cctype>
#include <gtest/gtest.h>
#include <limits>
#include <numeric>
#include <random>

using namespace testing_dsp;

namespace
{

constexpr int tenth = 4410; // of a second

bool finite (const Stereo& out)
{
    for (const auto& channel : out)
        for (float x : channel)
            if (! std::isfinite (x))
                return false;
    return true;
}

// The bounds come from a, so b must be at least as long. A NaN loses the comparison inside
// std::max and leaves the result as it was; where one could turn up, finite has to be asked as
// well.
float largestDifference (const Stereo& a, const Stereo& b, std::size_t from = 0)
{
    float largest = 0;
    for (std::size_t c = 0; c < a.size(); ++c)
        for (auto i = from; i < a[c].size(); ++i)
            largest = std::max (largest, std::abs (a[c][i] - b[c][i]));
    return largest;
}

/** How rough a sound is at its roughest: a step of 1 in a smooth one counts 6. */
float roughness (const std::vector<float>& sound, std::size_t from, std::size_t to)
{
    float roughest = 0;
    // The weights 1, -4, 6, -4, 1 form a fourth difference, which cancels a curve that bends
    // slowly and leaves sudden corners. It reads four samples back, so starting below 4 would wrap
    // the unsigned index.
    for (auto i = std::max<std::size_t> (from, 4); i < to; ++i)
        roughest = std::max (
            roughest, std::abs (sound[i] - 4 * sound[i - 1] + 6 * sound[i - 2] - 4 * sound[i - 3] + sound[i - 4]));
    return roughest;
}

/** Covers every effect of the list, so a new one is tested as soon as it has its row. */
class EveryEffect : public testing::TestWithParam<int>
{
protected:
    const afx::piapi::PluginDesc& desc = *afx::pi::findEffect (GetParam());
    const int paramCount = static_cast<int> (desc.params.size());

    void setAll (EffectRunner& runner, double value) const
    {
        for (int i = 0; i < paramCount; ++i)
            runner.set (i, value);
    }
};

TEST_P (EveryEffect, DescribesItsParameters)
{
    EXPECT_FALSE (desc.unique_id.empty());
    EXPECT_FALSE (desc.name.empty());
    EXPECT_GT (paramCount, 0);
    for (const auto& row : desc.params)
    {
        SCOPED_TRACE (row.get_name (50));
        EXPECT_FALSE (row.get_name (4).empty());
        EXPECT_GE (row.conv_nat_to_nrm (row.start), -1e-9);
        EXPECT_LE (row.conv_nat_to_nrm (row.start), 1 + 1e-9);
        for (double nrm : { 0.0, 0.1, 0.25, 0.5, 0.8, 1.0 })
        {
            const double nat = row.conv_nrm_to_nat (nrm);
            // The round trip is compared in natural units, so a parameter that snaps to steps
            // passes although its normalised value moves. The tolerance grows with the value: at
            // 20000 it is 0.00002.
            EXPECT_NEAR (row.conv_nrm_to_nat (row.conv_nat_to_nrm (nat)), nat, 1e-9 * std::max (1.0, std::abs (nat)));
            EXPECT_FALSE (row.conv_nat_to_str (nat, 512).empty());
        }
    }
}

TEST_P (EveryEffect, SoundsAndStaysFinite)
{
    EffectRunner runner (GetParam());
    EXPECT_GT (peak (runner.run (noise (0.5f), 10 * tenth)[0]), 1e-4f);

    for (double value : { 0.0, 0.5, 1.0 })
    {
        setAll (runner, value);
        for (const auto& signal : { noise(), constant (0), noise (8), constant (8), sine (50, 8) })
            EXPECT_TRUE (finite (runner.run (signal, tenth))) << "everything at " << value;
    }
    for (int i = 0; i < paramCount; ++i)
        for (double value : { 0.0, 0.5, 1.0 })
        {
            EffectRunner fresh (GetParam());
            // The slices get longer with the index: parameter 0 runs in single frames, parameter
            // 63 in 64, parameter 64 in single ones again.
            EXPECT_TRUE (finite (fresh.set (i, value).run (noise(), tenth / 4, 1 + i % 64))) << i << " at " << value;
        }
    for (double rate : { 8000.0, 192000.0 })
    {
        EffectRunner other (GetParam(), rate);
        setAll (other, 1);
        EXPECT_TRUE (finite (other.run (noise(), tenth))) << "at " << rate << " Hz";
    }
}

TEST_P (EveryEffect, HearsEachOfItsParameters)
{
    constexpr std::string_view meantToBeSilent[]{
        "Detection method",                         // there is one
        "Side chain FM", "Side chain FM amplitude", // no other sound comes in here
    };
    std::vector<int> silent;
    for (int param = 0; param < paramCount; ++param)
        if (std::ranges::count (meantToBeSilent, desc.params[static_cast<std::size_t> (param)].get_name (50)) == 0)
            silent.push_back (param);

    // Most have a say only beside certain values of others, or at a certain level.
    std::minstd_rand random;
    const auto chance = [&] { return static_cast<double> (random() % 1000) / 999; };
    for (int attempt = 0; attempt < 200 && ! silent.empty(); ++attempt)
    {
        std::vector<double> others (desc.params.size());
        std::ranges::generate (others, chance);
        const double level = std::exp2 (-10 * chance());
        // A tone struck anew every 2205 frames that halves every 400, at 220 Hz on the left and
        // 331 Hz on the right, so that attacks, decays and differing sides all occur.
        const auto plucks = [&] (int i, int c)
        { return std::exp2 (-static_cast<float> (i % 2205) / 400) * sine (220 + 111 * c, level) (i, c); };

        // The plays of one attempt differ in nothing but the last value: the parameter under test
        // stays at 0 for one block and only then moves, among the same other settings.
        const auto playWith = [&] (int param, double value)
        {
            EffectRunner runner (GetParam());
            for (int i = 0; i < paramCount; ++i)
                runner.set (i, i == param ? 0 : others[static_cast<std::size_t> (i)]);
            runner.run (plucks, afx::piapi::maxBlock);
            return runner.set (param, value).run (plucks, 2 * tenth); // some answer only when they rise
        };
        // The run at 0.4 is for parameters whose two ends sound alike; thanks to the || it is
        // skipped when 1 was already heard.
        std::erase_if (silent,
                       [&] (int param)
                       {
                           const auto lowest = playWith (param, 0);
                           return largestDifference (playWith (param, 1), lowest) > 1e-5f
                                  || largestDifference (playWith (param, 0.4), lowest) > 1e-5f;
                       });
    }
    for (const int param : silent)
        ADD_FAILURE() << desc.params[static_cast<std::size_t> (param)].get_name (50) << " changes nothing";
}

TEST_P (EveryEffect, StaysFiniteWhileEverythingMoves)
{
    std::minstd_rand random;
    const auto chance = [&] { return static_cast<double> (random() % 9) / 8; }; // often one of the ends
    EffectRunner runner (GetParam());
    for (int i = 0; i < 3000; ++i)
    {
        for (int param = 0; param < paramCount; ++param)
            if (random() % 4 == 0)
                runner.set (param, chance());
        const auto level = static_cast<float> (std::exp2 (10 * chance() - 7));
        const auto signal = random() % 2 == 0 ? noise (level) : constant (level);
        ASSERT_TRUE (finite (runner.run (signal, 64))) << "slice " << i;
    }
}

TEST_P (EveryEffect, ChangesItsSettingsWithoutAClick)
{
    // 8820 + 128 - 52 = 8896, which is 139 slices of 64, so the new value arrives exactly between
    // two full slices.
    constexpr int change = 2 * tenth + 2 * 64 - 2 * tenth % 64; // a whole number of slices
    for (int param = 0; param < paramCount; ++param)
        for (double value : { 0.0, 0.5, 1.0 })
        {
            EffectRunner runner (GetParam());
            const auto tone = sine (100, 0.25);
            auto sound = runner.run (tone, change)[0];
            runner.set (param, value);
            // Each run counts its frames from 0, so the tone is moved on by the frames already
            // played; a restart of its phase would itself be a click.
            const auto rest = runner.run ([&] (int i, int c) { return tone (i + change, c); }, 2 * tenth)[0];
            sound.insert (sound.end(), rest.begin(), rest.end());

            // Some effects are rough all the time.
            const float usual = std::max (roughness (sound, change - tenth, change),
                                          roughness (sound, change + tenth, change + 2 * tenth));
            // The tenth of a second just after the change is left out of the usual roughness,
            // since a click there would raise its own limit.
            const float step = (roughness (sound, change, change + tenth / 10) - 2 * usual) / 6;
            EXPECT_LE (step, 0.1f * peak (sound, change))
                << desc.params[static_cast<std::size_t> (param)].get_name (50) << " to " << value;
        }
}

TEST_P (EveryEffect, ForgetsItsRateAndItsSoundWithAReset)
{
    EffectRunner fresh (GetParam(), 48000), used (GetParam(), -1);
    constexpr int hilbertPhaser = 79, hold = 7;
    if (GetParam() == hilbertPhaser) // its sweep runs on through a reset
        for (auto* runner : { &fresh, &used })
            runner->set (hold, 1);

    const auto expected = fresh.run (noise(), 2 * tenth);
    // A detour over 44100 Hz: nothing worked out for that rate may survive the second reset.
    used.effect->reset (44100);
    used.effect->reset (48000);
    EXPECT_LT (largestDifference (used.run (noise(), 2 * tenth), expected), 1e-6f);

    used.run (noise (8), tenth);
    used.effect->reset (48000);
    EXPECT_LT (largestDifference (used.run (noise(), 2 * tenth), expected, tenth), 1e-3f);
}

TEST_P (EveryEffect, WorksAgainAfterNotANumberAndAClearRequest)
{
    EffectRunner spared (GetParam()), struck (GetParam());
    spared.run (noise(), tenth);
    struck.run ([] (int i, int c) { return i == 1000 ? std::numeric_limits<float>::quiet_NaN() : noise() (i, c); },
                tenth);

    const auto expected = spared.clear().run (noise(), tenth);
    const auto out = struck.clear().run (noise(), tenth);
    ASSERT_TRUE (finite (out));
    EXPECT_LT (largestDifference (out, expected), 1e-6f);
}

TEST_P (EveryEffect, TakesMonoAndIgnoresSenselessEvents)
{
    EffectRunner runner (GetParam());
    // Two senseless values, then two indexes just outside the list. The 1e30 must end up as 1, the
    // top of the range, and the NaN before it must not stick.
    runner.set (0, std::numeric_limits<double>::quiet_NaN()).set (0, 1e30).set (-1, 0.5).set (paramCount, 0.5);
    EXPECT_TRUE (finite (runner.run (noise(), tenth)));
    EXPECT_EQ (runner.effect->get_param_val (0), 1);

    std::array<float, afx::piapi::maxBlock> in, left, right;
    in.fill (0.5f);
    // The source has one channel only. Should the effect leave the right output unwritten, these
    // NaNs would still be there to show it.
    right.fill (std::numeric_limits<float>::quiet_NaN());
    const float* const src[]{ in.data() };
    float* const dst[]{ left.data(), right.data() };
    runner.effect->process_block ({ .dst_arr = dst, .src_arr = src, .nbr_spl = afx::piapi::maxBlock });
    EXPECT_TRUE (std::isfinite (right.front()) && std::isfinite (right.back()));
}

std::vector<int> typeIds()
{
    std::vector<int> ids;
    for (const auto& module : afx::pi::effectModules())
        ids.push_back (module.typeId);
    return ids;
}

// googletest builds the test names from unique_id, so it must be unique and hold only letters,
// digits and underscores.
INSTANTIATE_TEST_SUITE_P (Dsp, EveryEffect, testing::ValuesIn (typeIds()),
                          [] (const auto& type) { return std::string (afx::pi::findEffect (type.param)->unique_id); });

} // namespace
