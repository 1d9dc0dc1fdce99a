/*
 * Draws what a grid cell's curve is made from, with the cell's number as the only seed. The
 * constructor imposes the defaults, draws the parameters in a fixed order and builds the step
 * pattern last, because that reads the step and pulse counts. Imposed values lie beside the drawn
 * ones and hide them; a count imposed later reaches the pattern only when it is drawn anew.
 * Adding, dropping or moving a draw changes those after it.
 */
#include "modulation/MSH_COMPOSER_SG_DATA.h"

#include <algorithm>
#include <cstdlib>

namespace
{
constexpr int tableSize = 30;
constexpr std::array<int, tableSize> MSH_COMPOSER_STEP_CLOSEST{
    3, 4, 4, 6, 6, 8, 8, 8, 12, 12, 13, 16, 16, 16, 16, 16, 16, 16, 16, 16, 4, 4, 4, 4, 4, 8, 8, 8, 8, 8
};
// No entry may exceed 32, the size of `step_value`.
constexpr std::array<int, tableSize> MSH_COMPOSER_STEP_ALL{
    6, 6, 8, 8, 8, 8, 8, 10, 12, 12, 12, 16, 16, 16, 16, 16, 16, 16, 16, 16, 16, 24, 24, 24, 24, 28, 32, 32, 32, 32
};
constexpr int byteRange = 256;
constexpr int rotationRange = 65;
constexpr int mostPulses = 32;
} // namespace

MSH_COMPOSER_SG_DATA::MSH_COMPOSER_SG_DATA (int cellNumber)
    : cell (cellNumber)
{
    imposeDefaults();

    GridRandom random (cell);
    const int place = random.below (byteRange) % tableSize;
    const bool anyLength = random.below (byteRange) % 6 == 0;
    // About one cell in six uses the wider table. Repeated entries make a count likelier: 16 holds
    // 9 of the 30 places in the other one.
    const int steps = (anyLength ? MSH_COMPOSER_STEP_ALL : MSH_COMPOSER_STEP_CLOSEST)[static_cast<size_t> (place)];
    // Counts of 3 to 32 give places 0 to 29. The count found there can differ: 16 finds 16 at
    // place 13, but 6 finds 8 at place 3.
    param[stepTable] = steps - 3; // a number of steps serves as a place in the table of them

    const int remainder = random.below (byteRange) % (steps - 1);
    param[pulses] = remainder == 0 ? steps - 1 : remainder;

    for (size_t i = rotation; i < parameterCount; ++i)
    {
        const int drawn = random.below (byteRange);
        auto& value = param[i];

        switch (i)
        {
            case rotation: value = drawn % rotationRange; break;
            case smoothing: value = drawn < 175 ? 0 : drawn / 3; break;
            case rise: value = drawn > 222 ? drawn - 92 : drawn; break;
            case plateau: value = drawn < 37 ? drawn + 37 : std::min (drawn, 197); break;
            case fall:
                // Needs the plateau, which is drawn before: with a plateau of 197, a draw of 10
                // gives 53, then 115.
                value = std::max (drawn, 250 - param[plateau]);
                value += value < 62 ? 62 : 0;
                break;
            case jitter: value = drawn <= 62 ? drawn : drawn / 4; break;
            default: value = drawn; break;
        }
    }

    if (param[rise] + param[plateau] + param[fall] > 325)
    {
        param[plateau] = param[plateau] * 3 / 4;
        param[fall] = param[fall] * 3 / 4;
    }

    // The closer the two are, the more the rise shrinks: 100 against 164 becomes 50, and equal
    // ones give 0.
    if (const int difference = std::abs (param[rise] - param[fall]); difference <= 127)
        param[rise] = param[rise] * difference / 128;

    init_Slot_Step_Value_ONE (cell);
}

int MSH_COMPOSER_SG_DATA::effective (Parameter p) const noexcept
{
    return use_override[p] ? override_value[p] : param[p];
}

void MSH_COMPOSER_SG_DATA::impose (Parameter p, int value) noexcept
{
    use_override[p] = true;
    override_value[p] = value;
}

void MSH_COMPOSER_SG_DATA::imposeDefaults() noexcept
{
    use_override.fill (false);
    impose (bottom, 0);
    impose (top, 255);
    impose (jitter, 0);
    impose (jitterStart, 0);
}

int MSH_COMPOSER_SG_DATA::stepCount() const noexcept
{
    // A negative value stays inside the table too, since it turns unsigned before the modulo.
    return MSH_COMPOSER_STEP_ALL[static_cast<size_t> (effective (stepTable)) % tableSize];
}

// The lower limit keeps the pattern from dividing by zero.
int MSH_COMPOSER_SG_DATA::pulseCount() const noexcept { return std::clamp (effective (pulses), 1, mostPulses); }

void MSH_COMPOSER_SG_DATA::init_Slot_Step_Value_ONE (int offset)
{
    const int steps = stepCount();
    const int sounding = std::min (pulseCount(), steps);

    // The silent steps are spread as evenly as they go: `silence` behind each pulse, one more behind some of them.
    const int silence = (steps - sounding) / sounding;
    int longer = (steps - sounding) % sounding;
    const int spread = longer > 0 ? sounding / longer : 0;
    // 8 steps with 3 pulses give `silence` 1, `longer` 2, `spread` 1 and `spreadOut` 1, so steps
    // 0, 3 and 5 sound.
    int spreadOut = longer > 0 ? (sounding - longer) / spread : 0;

    GridRandom random (static_cast<juce::int64> (cell) + offset);
    int hold = 0, silent = 0;
    step_value.fill (0.0f);

    for (size_t i = 0; i < static_cast<size_t> (steps); ++i)
    {
        if (silent > 0)
        {
            --silent;
            continue;
        }

        // Keeps a drawn 0 apart from a silent step.
        constexpr float quietest = 0.001f;
        step_value[i] = std::min (1.0f, random.unit() + quietest);
        silent = silence;

        if (longer > 0 && hold == 0)
        {
            --longer;
            hold = spreadOut-- > 0 ? spread : 0;
            ++silent;
        }
        else
        {
            --hold;
        }
    }

    constexpr float worthScaling = 0.01f;

    if (const float largest = *std::max_element (step_value.begin(), step_value.end()); largest > worthScaling)
        for (auto& value : step_value)
            value /= largest;
}
