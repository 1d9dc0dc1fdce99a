/*
 * Turns parameter values into display texts. The functions append to the string they get and clear
 * nothing, so the order of calls is the order of the text. Apart from note names, words go through
 * appendWords, which may translate them, and numbers through appendNumber, which sets their
 * decimals.
 */
#include "units/UnitFormatters.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace
{
constexpr float silenceDb = -96;

void appendDecibels (juce::String& text, float gainDb)
{
    // A gain of 0 arrives as minus infinity and ends here too; exactly -96 still shows as a
    // number.
    if (gainDb < silenceDb)
        return appendWords (text, "-inf.");

    appendNumber (text, gainDb, 1);
    appendWords (text, " dB");
}

/** "dry-wet" in percent. */
void appendPair (juce::String& text, float dry, float wet)
{
    appendNumber (text, std::min (dry, 100.0f), 1);
    appendWords (text, "-");
    appendNumber (text, std::min (wet, 100.0f), 1);
}

void appendFactor (juce::String& text, float x, float largest)
{
    if (x == 0.0f)
        return appendWords (text, "Off");

    appendWords (text, "x");
    // With largest 100, an x of 0.5 gives 99 * 0.5 + 1, shown as "x50.5".
    appendNumber (text, std::clamp ((largest - 1) * x + 1, 1.0f, largest), 1);
}
} // namespace

void appendWords (juce::String& text, std::string_view words)
{
    if (words.empty())
        return;

    // The length goes along because a string_view need not end in a zero.
    const auto piece = juce::String::fromUTF8 (words.data(), static_cast<int> (words.size()));
    const auto isAscii = std::ranges::all_of (words, [] (char c) { return static_cast<unsigned char> (c) < 128; });
    text += isAscii ? juce::translate (piece) : piece;
}

void appendNumber (juce::String& text, float number, int decimals)
{
    text += juce::String (static_cast<double> (number), decimals);
}

void UNIT_note_to_string (juce::String& text, int note)
{
    if (note < 0)
        return;

    static constexpr std::array letters{ "C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B" };
    // Note 60 gives "C3", note 0 "C-2".
    text << letters[static_cast<size_t> (note % 12)] << note / 12 - 2;
}

void UNIT_getString_Time_Second_or_MS (juce::String& text, float seconds)
{
    if (seconds >= 1)
    {
        appendNumber (text, seconds, 2);
        return appendWords (text, " s");
    }

    // 0.0025 s shows as "2.500 ms", 0.25 s as "250 ms". The rounding comes first because 0
    // decimals doesn't make the framework cut a fraction.
    if (seconds > 0 && seconds < 0.005f)
        appendNumber (text, std::round (seconds * 1000000) * 0.001f, 3); // whole microseconds
    else
        appendNumber (text, std::round (seconds * 1000), 0);
    appendWords (text, " ms");
}

void UNIT_getString_Pan (juce::String& text, float x)
{
    // Closer than 0.06 on the scale of 100 counts as the middle. An x of 0.25 shows as "L50.0".
    if (std::abs (x - 0.5f) < 0.0003f)
        return appendWords (text, "Center");

    appendWords (text, x < 0.5f ? "L" : "R");
    appendNumber (text, std::abs (x - 0.5f) * 200, 1);
}

void UNIT_getString_Percent_DW (juce::String& text, float x)
{
    if (x == 0.5f)
        return appendWords (text, "=");

    // The louder side is capped at 100: 0.25 gives 150 and 50, shown as "100.0-50.0".
    appendPair (text, (1 - x) * 200, x * 200);
}

void UNIT_getString_CrossFade (juce::String& text, float x)
{
    if (x == 0.5f)
        return appendWords (text, "=");

    appendPair (text, (1 - x) * 100, x * 100);
}

void UNIT_getString_CrossFadeSqr (juce::String& text, float x)
{
    if (x == 0.5f) // the middle of the control, not of the sound
        return appendWords (text, "=");

    // Equal shares lie at 0.25, which shows as "50.0-50.0".
    const auto wet = std::sqrt (x);
    appendPair (text, (1 - wet) * 100, wet * 100);
}

void UNIT_getString_dB (juce::String& text, float x) { appendDecibels (text, 20 * std::log10 (x)); }

// Squaring doubles the decibels: 0.5 shows as about -12 dB, against -6 in UNIT_getString_dB.
void UNIT_getString_dB_expX (juce::String& text, float x) { appendDecibels (text, 20 * std::log10 (x * x)); }

void UNIT_getString_STABLE_FILTER_FREQ (juce::String& text, float x)
{
    // Each tenth of the way doubles the frequency: 20 Hz at 0, 640 at 0.5, 20480 at 1.
    constexpr double lowestHz = 20, octaves = 10;
    const auto position = std::clamp (static_cast<double> (x), 0.0, 1.0);
    appendNumber (text, static_cast<float> (lowestHz * std::exp2 (octaves * position)), 1);
    appendWords (text, "Hz");
}

void UNIT_getString_MOOGFILTER_FREQ (juce::String& text, float x)
{
    // Runs from 20 Hz at 0 to 10000 at 1; the fourth power gives low frequencies most of the way.
    appendNumber (text, static_cast<float> (9980 * std::pow (static_cast<double> (x), 4) + 20), 1);
    appendWords (text, "Hz");
}

void UNIT_getString_Mult_100 (juce::String& text, float x) { appendFactor (text, x, 100); }

void UNIT_getString_Mult_10 (juce::String& text, float x) { appendFactor (text, x, 10); }

void UNIT_getString_PAXE_UNIT_VX_SF_GAIN (juce::String& text, float x)
{
    // Two straight lines meet at 0.5: down to -40 dB at 0, up to 15 at 1. The middle belongs to
    // the upper one, as the lower would give a negative zero.
    appendNumber (text, x >= 0.5f ? (x - 0.5f) * 2 * 15 : (1 - 2 * x) * -40, 1);
    appendWords (text, " dB");
}

void UNIT_getString_PAXE_UNIT_KS_ENV_TIME (juce::String& text, float x)
{
    // An x of 0.05 is 0.8 s and shows as "800.0 ms"; from 0.0625, one second, the text is in
    // seconds, up to "16.0 s" at 1.
    const auto seconds = 16 * x;
    appendNumber (text, seconds < 1 ? seconds * 1000 : seconds, 1);
    appendWords (text, seconds < 1 ? " ms" : " s");
}
