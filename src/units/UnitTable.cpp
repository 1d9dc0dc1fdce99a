/*
 * Maps a unit id to the rule that turns a normalised value into text. The word lists feed the List
 * rows, the small functions feed the Steps rows and some of the Formatted rows, and the table's
 * lambdas are the formulas of its Number rows. UNIT_get_LABEL gets a row through find and visits
 * it; valueOfText goes the other way by making the same texts and comparing, so a change here acts
 * in both directions. There, entry n of a list gets the value n / (length - 1), so length matters
 * as much as order. The rows hold only views and function pointers, so the lists need static
 * lifetime.
 */
#include "units/UnitTable.h"

#include "units/UnitFormatters.h"
#include "units/UnitText.h"

#include <algorithm>
#include <cmath>

namespace unitText
{
namespace
{
// From "4th" on, an n-th of a bar.
constexpr std::string_view barDivisions[]{ "4 Bars",  "3 Bars",   "2.5 Bars", "2 Bars",  "1.67 Bar",
                                           "1.5 Bar", "1.33 Bar", "1 Bar",    "3/4 Bar", "2/3 Bar",
                                           "1/2 Bar", "1/3 Bar",  "4th",      "5th",     "6th",
                                           "7th",     "8th",      "9th",      "10th",    "11th",
                                           "12th",    "13th",     "14th",     "15th",    "16th" };
// Ten words, so entry n sits at n / 9. The Futur words hold up that divisor: without them "Note"
// would move from 4/9 to 4/4, and a value saved earlier would read as another word.
constexpr std::string_view rateSyncs[]{ "---",    "Sec",    "Bar",    "MIDISHOT", "Note",
                                        "Futur1", "Futur2", "Futur3", "Futur4",   "Futur5" };
// The numbers in the words are no indices: "Futur23" is entry 40 of 48. Some entries look like
// numbers, but valueOfText compares words before it measures, so a typed "-05" gives entry 4, the
// value 4/47, and not minus five.
constexpr std::string_view otherProcesses[]{ "Thru",     "+",        "+05",        "-",          "-05",     "Mult",
                                             "MultBi",   "MultTop",  "Min",        "Max",        "Input",   "InLvl",
                                             "SubIn",    "SubLvl",   "CrossFade",  "CrFdSqr",    "DryWet",  "Noise",
                                             "Mult100",  "Mult10",   "Derive",     "RETIME",     "Invert",  "PLAYSTOP",
                                             "Div16",    "DELAY 2s", "LFOSWITCH",  "CHAOS",      "MultBi2", "RANGE-OFS",
                                             "- INV",    "PRE RNG",  "LFOSWITCH2", "QUANT.TRIG", "LFO BI",  "LFO BI %",
                                             "VELOCITY", "+/- 1",    "NOTE NO",    "CF MULT",    "Futur23", "Futur24",
                                             "Futur25",  "Futur26",  "Futur27",    "Futur28",    "Futur29", "Futur30" };
// 39 entries make 38 the last step, the same as in the Count rows 106 to 112. The numbers start
// again with each family, so they say nothing about the place in the list: "Saw 1" is entry 21.
constexpr std::string_view ringWaveforms[]{ "Sin 1", "Sin 2", "Sin 3", "Tri 1", "Tri 2", "Tri 3", "FM 1",  "FM 2",
                                            "FM 3",  "FM 4",  "FM 5",  "FM 6",  "FM 7",  "FM 8",  "FM 9",  "Log 1",
                                            "Log 2", "Log 3", "Ell 1", "Ell 2", "Ell 3", "Saw 1", "Saw 2", "Saw 3",
                                            "Saw 4", "Saw 5", "Saw 6", "Saw 7", "Squ 1", "Squ 2", "Squ 3", "Squ 4",
                                            "Squ 5", "Squ 6", "Squ 7", "Pul 1", "Pul 2", "Pul 3", "Pul 4" };
// In UTF-8 the letters é, è and œ take two bytes each, so the size() of an entry is no count of
// its letters.
constexpr std::string_view vowels[]{ "i", "é", "è", "a", "u", "eu", "œ", "ou", "au", "o" };
constexpr std::string_view vowelSets[]{ "Call", "GD", "G&A" };
// Up to "PEAK" word for word the same as vocalFreezeModes, but not interchangeable: with "VOL" at
// the end, "PEAK" is 9/10 here and 9/9 there.
constexpr std::string_view moogModes[]{ "LP4", "LP2", "BP4", "BP2", "HP4", "HP2", "N4", "N2", "N2X", "PEAK", "VOL" };
constexpr std::string_view bendCircuits[]{ "BEND OFF", "BEND 1", "BEND 2", "BEND 3", "BEND 4",
                                           "BEND 5",   "BEND 6", "BEND 7", "BEND 8" };
// "Harm m" (entry 28) and "Harm M" (entry 36) differ only in case, which folded takes away. Typed
// exactly, each is found by the first comparison in valueOfWords. Typed as "harm m" neither fits
// exactly and the earlier one wins, at 28/37.
constexpr std::string_view scales[]{ "OFF",    "Octave",  "I-V",    "I-IV",   "I-IV-V",  "Tetra.", "Tetra.m", "Trit.",
                                     "Pent.1", "Pent.2",  "Pent.3", "Pent.4", "Pent.5",  "Miyako", "Iwato",   "Hiraj",
                                     "Insen",  "Whole",   "Blues",  "Enigma", "Persian", "Ionian", "Dorian",  "Phryg",
                                     "Lydian", "Mixol",   "Aeol",   "Locr",   "Harm m",  "Melo m", "Phryg 6", "Lydi A",
                                     "Lydi D", "Mixo b6", "Locr 2", "Alt m",  "Harm M",  "Chromat" };
// The two forms are not two spellings of the same words.
constexpr std::string_view modulations[]{ "", "RINGMOD", "REVERB", "CALYTH", "SYLAB", "OSC", "FLANGE" };
// Has to be as long as `modulations`: ValueText divides by the length of the form it shows, while
// lastStepOf counts the long names. With seven in both, "REVERB" and "R12" are entry 2 at 2/6; an
// eighth short name alone would put "R12" at 2/7, and one value would mean two different entries.
constexpr std::string_view modulationsShort[]{ "OFF", "R", "R12", "F", "F12", "O", "O12" };
// The order follows no grid, so the two sides of the slash can't be worked out from the index:
// "RING/OFF" is entry 1, "OFF/RING" entry 3 and "OSC/OFF" entry 27. A minus stands on one side at
// most.
constexpr std::string_view modulationMatrix[]{
    "OFF/OFF",    "RING/OFF",   "RING-/OFF",   "OFF/RING",    "OFF/RING-",   "RING/RING",    "RING/RING-",
    "RING-/RING", "QUVEX/RING", "QUVEX/RING-", "QUVEX-/RING", "RING/QUVEX",  "RING/QUVEX-",  "RING-/QUVEX",
    "QUVEX/OFF",  "QUVEX-/OFF", "OFF/QUVEX",   "OFF/QUVEX-",  "QUVEX/QUVEX", "QUVEX/QUVEX-", "QUVEX-/QUVEX",
    "OSC/RING",   "OSC/RING-",  "OSC-/RING",   "OSC/QUVEX",   "OSC/QUVEX-",  "OSC-/QUVEX",   "OSC/OFF",
    "OSC-/OFF",   "OFF/OSC",    "OFF/OSC-",    "OSC/OSC",     "OSC/OSC-",    "OSC-/OSC"
};
// Entries come in twos: an odd index has the pair of the even index before it the other way round,
// as "Naqa" (2) with Phaser / Flanger and "Isli" (3) with Flanger / Phaser. The line break belongs
// to the text. folded drops it along with the spaces, so a name and its pair typed on one line are
// still found.
constexpr std::string_view effectPairs[]{ "Phobetor\nPhaser / NA",
                                          "Arber\nNA / Phaser",
                                          "Naqa\nPhaser / Flanger",
                                          "Isli\nFlanger / Phaser",
                                          "Vytis\nPhaser / Freqshifter",
                                          "Drukyu\nFreqshifter / Phaser",
                                          "Yaga\nPhaser / Reverb",
                                          "Jebus\nReverb / Phaser",
                                          "Guarani\nFlanger / NA",
                                          "Kavian\nNA / Flanger",
                                          "Bendida\nFlanger / Freqshifter",
                                          "Awasis\nFreqshifter / Flanger",
                                          "Hiisi\nFlanger / Reverb",
                                          "Melqui\nReverb / Flanger",
                                          "Hamarik\nFreqshifter / NA",
                                          "Asye\nNA / Freqshifter",
                                          "Veles\nFreqshifter / Reverb",
                                          "Onasil\nReverb / Freqshifter",
                                          "Cuptor\nReverb / NA",
                                          "Inayel\nNA / Reverb",
                                          "Eyek\nDiode / NA",
                                          "Xolotl\nNA / Diode",
                                          "Magor\nDiode / Phaser",
                                          "Neri\nPhaser / Diode",
                                          "Lete\nDiode / Flanger",
                                          "Haik\nFlanger / Diode",
                                          "Sullun\nDiode/ Freqshifter",
                                          "Pirx\nFreqshifter / Diode",
                                          "Viria\nDiode / Reverb",
                                          "Teber\nReverb / Diode" };
// Apart from the words at the ends these are plain numbers, and valueOfText reacts to that: the
// text at 0.3 is a bare number, so a typed number isn't taken as a percentage. "6" is found as
// entry 4, at 4/13, while "5" is no entry and gives nothing.
constexpr std::string_view triggerDivisions[]{ "Off", "2",  "3",  "4",  "6",  "8",      "12",
                                               "16",  "24", "32", "48", "64", "Grid X", "Points" };
// The index equals the number shown, with "OFF" in the place of 0, so "7" sits at 7/15. An entry
// put in between would break that.
constexpr std::string_view synthVoices[]{ "OFF", "1", "2",  "3",  "4",  "5",  "6",  "7",
                                          "8",   "9", "10", "11", "12", "13", "14", "15" };
// Entries 3 to 12 are the first ten of moogModes in the same order, three places later: "LP4" is
// 3/14 here and 0 there.
constexpr std::string_view filterTypes[]{ "LPF", "BPF", "HPF", "LP4", "LP2",  "BP4", "BP2", "HP4",
                                          "HP2", "N4",  "N2",  "N2X", "PEAK", "VW1", "VW2" };
// Goes with filterTypes entry for entry. valueOfWords tries the long names first and then these,
// so a typed "NX" is found too, as entry 11 like "N2X".
constexpr std::string_view filterTypesShort[]{ "L",  "B",  "H",  "L4", "L2", "B4", "B2", "H4",
                                               "H2", "N4", "N2", "NX", "PK", "V1", "V2" };
constexpr std::string_view calythTypes[]{ "QUVEX", "RING", "OSC", "F.S.", "COMB", "PWM" };
// A short name means something only within its own list: "F" goes with "QUVEX" here, but with
// "CALYTH" in the lists of `modulations`.
constexpr std::string_view calythTypesShort[]{ "F", "R", "O", "FS", "CB", "PW" };
// With 53 names the entries lie only 1/52, about 0.019, apart. Texts are matched whole: "TREM"
// finds entry 48 and not "TREMOLO", which is entry 27.
constexpr std::string_view krembEffects[]{
    "DIODE",    "APF",        "PWM",        "SIMPLE",     "TONE",      "EXTREME",    "SPEAKER",   "MATH",
    "BIT RED",  "SAMPLERATE", "SQUEEZER",   "LPF",        "BPF",       "HPF",        "MG LP4",    "MG LP2",
    "MG BP4",   "MG BP2",     "MG HP4",     "MG HP2",     "MG N4",     "MG N2",      "MG N2X",    "MG PEAK",
    "VOWEL",    "WAH Q",      "WAH MODEL",  "TREMOLO",    "FAST EQ",   "FLANGER",    "FLANGER 2", "PHASER",
    "PHASER 2", "RING MOD",   "FREQ SHIFT", "PITCHSHIFT", "RESONATOR", "OSCILLATOR", "CALYTH",    "REVERB",
    "MEGAVERB", "FILTERVERB", "PLATITUDE",  "DELAY SYNC", "DELAY EQ",  "LEVEL",      "PAN",       "COMP",
    "TREM",     "TREM H",     "SPACIAL",    "FREEZE 1",   "FREEZE 2"
};
constexpr std::string_view secondOscillators[]{ "SIN 1", "SAW 1", "SQU 1", "TRI 1", "PLS 1", "OTH 1" };
constexpr std::string_view waveShapes[]{ "PWM", "PWM 5",  "PWM I",  "PWM I5", "MIR Q",   "MIR Q5",
                                         "MIR", "MIR 5",  "REP",    "REP 5",  "BIT",     "LOFI",
                                         "SQR", "SQR UP", "SQR DW", "CLIP",   "CLIP UP", "CLIP DW" };
constexpr std::string_view colours[]{ "LIGHT", "BLUE", "GREEN", "RED", "ORAN", "VIOLET", "CYAN", "DARK" };
constexpr std::string_view vowelCounts[]{ "2 Vow", "3 Vow", "4 Vow" };
// An offset of k sixteenths is entry k + 8, which puts "NO SHIFT" at 8/16 = 0.5 and "+4 16th" at
// 12/16 = 0.75. The list can only grow by one entry at each end, or the middle of the range would
// no longer be "NO SHIFT".
constexpr std::string_view sixteenthOffsets[]{ "-8 16th", "-7 16th", "-6 16th",  "-5 16th", "-4 16th", "-3 16th",
                                               "-2 16th", "-1 16th", "NO SHIFT", "+1 16th", "+2 16th", "+3 16th",
                                               "+4 16th", "+5 16th", "+6 16th",  "+7 16th", "+8 16th" };
constexpr std::string_view syncDivisions[]{ "N 1", "N 2", "N 3", "N 4", "N 5", "N 6", "N 7", "N 8" };
constexpr std::string_view visualiserModes[]{ "M", "ME", "S", "SE" };
constexpr std::string_view vocalFreezeModes[]{ "LP4", "LP2", "BP4", "BP2", "HP4", "HP2", "N4", "N2", "N2X", "PEAK" };
// Two entries read like levels, but a List is not measured: a typed "4.5 dB" is found as entry 1,
// since spaces don't count, while "4 dB" matches no entry and gives nothing.
constexpr std::string_view panLaws[]{ "3dB", "4.5dB", "POWER", "LINEAR" };
// Runs step for step beside barDivisions at sixteen times the length: entry 0 is 64 Bars for 4
// Bars, entry 12 is 4 Bars for a 4th, entry 24 is 1 Bar for a 16th. Some texts in between are only
// near that, as 20 Bars for 1.33 Bar, so this list can't be computed from the other.
constexpr std::string_view longBarRates[]{ "64 Bars",  "48 Bars",  "40 Bars",  "32 Bars",  "27 Bars",
                                           "24 Bars",  "20 Bars",  "16 Bars",  "12 Bars",  "10 Bars",
                                           "8 Bars",   "5 Bars",   "4 Bars",   "3.5 Bars", "3 Bars",
                                           "2.5 Bars", "2 Bars",   "1.84 Bar", "1.75 Bar", "1.66 Bar",
                                           "1.5 Bar",  "1.37 Bar", "1.25 Bar", "1.12 Bar", "1 Bar" };
constexpr std::string_view loopDelayModes[]{ "OFF", "PRE", "POST", "LOOP" };
// The last four words are those of `modulations` one place earlier, because only one entry stands
// before them here that differs in number: "CALYTH" is 2/5 here and 3/6 there. A value can't be
// carried over from one unit to the other.
constexpr std::string_view modulationSources[]{ "NCF", "FREQ.S", "CALYTH", "SYLAB", "OSC", "FLANGE" };
constexpr std::string_view modulationSourcesShort[]{ "NCF", "FS", "CLY", "SYL", "OSC", "FLG" };
constexpr std::string_view diodeShapes[]{ "SYM-H", "ASYM-H", "SYM-S", "ASYM-S" };
constexpr std::string_view moogVariants[]{ "OFF", "VAR 1", "VAR 2" };
constexpr std::string_view oscillatorEffects[]{ "OFF", "NZW", "NZP", "RM", "AM" };

// Row 52 picks from these two through stepIndex. Row 11 shows nearly the same words through a
// Switch, which compares with 0.5 itself.
constexpr std::string_view offOn[]{ "OFF", "ON" };
// A single entry makes the last step 0, so there is one text for the whole range. valueOfWords
// then takes 0 as the value and leaves out the division, which would be 0 / 0. The next two lists
// work the same way.
constexpr std::string_view unused[]{ "Unused" };
constexpr std::string_view sixteenTimes[]{ "x16" };
constexpr std::string_view notAvailable[]{ "N/A" };

// The step is the note number itself, which is why row 3 has 127 steps: "C3", note 60, is found at
// 60/127. Both forms read alike; the unnamed bool is there only because Steps::append has one
// signature for its functions.
void noteName (juce::String& text, int step, bool) { UNIT_note_to_string (text, step); }

// Row 17 has 16 steps, so there are 17 texts. Step 5, the value 0.3125, reads "WS 5" in the long
// form and "5" in the short one.
void waveShaper (juce::String& text, int step, bool shortForm)
{
    // Comes before the test of the form, so step 0 is the same word in both and never "WS 0".
    if (step == 0)
        return appendWords (text, "Off");
    if (! shortForm)
        appendWords (text, "WS ");
    // The number goes straight into the string; only words pass through appendWords, which
    // translates.
    text << step;
}

// The count doubles with each step: row 89 has 6 steps, so the texts run from 1 sample (1 << 0) to
// 64 (1 << 6). A step must stay below 31 for the shift to fit an int.
void samplePower (juce::String& text, int step, bool)
{
    text << (1 << step);
    appendWords (text, " sample");
}

// The cells of a button grid carry numbers; their long texts are part of the picture.
void multiButton (juce::String& text, int step, bool shortForm)
{
    // The long form appends nothing, so shownAt is empty for this unit. Typed text is still
    // understood, because valueOfWords goes through the short form as well: "5" is found at 5/16.
    if (! shortForm)
        return;
    if (step == 0)
        return appendWords (text, "Off");
    text << step;
}

// Counts from 1, unlike multiButton, and has no word for step 0: the 127 steps of row 91 read "1"
// to "128". The long form stays empty here too.
void recorderButton (juce::String& text, int step, bool shortForm)
{
    // The + binds more tightly than <<, so the sum is appended and not the step followed by a 1.
    if (shortForm)
        text << step + 1;
}

// Time grows with the fourth power of x, which gives the short times most of the range. With 8
// seconds as the longest, 0.25 is 0.03125 s, 0.5 is 0.5 s and 1 is 8 s. The curve has to keep
// rising from 0 to 1: valueOfMeasure finds a typed time by halving the range and would go astray
// on a curve that turns back.
void fourthPower (juce::String& text, float x, double longestSeconds)
{
    // The power is taken in double and narrowed to float only at the end, as the formatter takes a
    // float.
    UNIT_getString_Time_Second_or_MS (text,
                                      static_cast<float> (longestSeconds * std::pow (static_cast<double> (x), 4)));
}

// Formatted holds a plain function pointer without room for the longest time, so each length needs
// a function of its own. Rows 0 and 4 share this one.
void seconds8 (juce::String& text, float x) { fourthPower (text, x, 8); }
// Four times seconds8 at the same x: 0.5 reads as 2 s, not 0.5 s.
void seconds32 (juce::String& text, float x) { fourthPower (text, x, 32); }

// The ids are saved in files: never renumber.
constexpr Row rows[]{
    { 0, "Second (0 - 8 sec)", Formatted{ seconds8 } },
    { 1, "Bar (1/128 to 4 Bars)", List{ barDivisions } },
    { 2, "Bar (1/128 to 4 Bars)", List{ barDivisions } },
    { 3, "Note", Steps{ 127, noteName } },
    { 4, "Slide (0 to 8 sec)", Formatted{ seconds8 } },
    { 5, "Rate Sync", List{ rateSyncs } },
    { 6, "Other Proc", List{ otherProcesses } },
    { 7, "Generic Percent (0% to 100%)", Number{ [] (float x) { return 100 * x; }, 1, " %" } },
    { 8, "Generic Percent Bi (-100% to 100%)", Number{ [] (float x) { return 200 * x - 100; }, 1, " %" } },
    { 9, "Generic Percent Bi (-50% to 50%)", Number{ [] (float x) { return 100 * x - 50; }, 1, " %" } },
    { 10, "Generic Pan", Formatted{ UNIT_getString_Pan } },
    { 11, "Generic On/Off", Switch{ "Off", "On" } },
    { 12, "Generic Dry/Wet", Formatted{ UNIT_getString_Percent_DW } },
    { 13, "Generic Pitch (-12 to 12)", Number{ [] (float x) { return (x - 0.5f) * 24; }, 2 } },
    { 14, "Generic dB", Formatted{ UNIT_getString_dB } },
    { 15, "Ringmod Mode", List{ ringWaveforms } },
    { 16, "Ring Freq", Number{ [] (float x) { return 7999 * x + 1; }, 1, "ms" } },
    { 17, "WaveShaper Mode", Steps{ 16, waveShaper } },
    { 18, "Multi Filter Type", List{ unused } },
    { 19, "Stable Filter Freq", Formatted{ UNIT_getString_STABLE_FILTER_FREQ } },
    { 20, "Flanger Pos", Number{ [] (float x) { return 2975 * x + 25; }, 1, "Hz" } },
    { 21, "Phaser Pos", Number{ [] (float x) { return 4950 * x + 50; }, 1, "ms" } },
    { 22, "Form.N", Switch{ "2 Formants", "3 Formants" } },
    { 23, "Vowel", List{ vowels } },
    { 24, "N.Set", List{ vowelSets } },
    { 25, "MOOG Mode", List{ moogModes } },
    { 26, "VX FL", {} },
    { 27, "VX Percent", {} },
    { 28, "VX Millis", {} },
    { 29, "VX Micro", {} },
    { 30, "VX DB", {} },
    { 31, "VX DGLOG2", {} },
    { 32, "VX INT0", {} },
    { 33, "VX INT1", {} },
    { 34, "VX MIDINOTE", {} },
    { 35, "VX M_SEMI", {} },
    { 36, "VX M CENTS", {} },
    { 37, "VX FREQNOTE", {} },
    { 38, "VX FRAC STD", {} },
    { 39, "VX RATIO STD", {} },
    { 40, "VX RATIO INV", {} },
    { 41, "Crossfade", Formatted{ UNIT_getString_CrossFade } },
    { 42, "Crossfade SQR", Formatted{ UNIT_getString_CrossFadeSqr } },
    { 43, "Mult 100", Formatted{ UNIT_getString_Mult_100 } },
    { 44, "Mult 10", Formatted{ UNIT_getString_Mult_10 } },
    { 45, "Generic Pitch (-24 to 24)", Number{ [] (float x) { return (x - 0.5f) * 48; }, 2 } },
    { 46, "Generic Pitch (-36 to 36)", Number{ [] (float x) { return (x - 0.5f) * 72; }, 2 } },
    { 47, "Instant Record", Number{ [] (float x) { return 100 * x; }, 1, " %" } },
    { 48, "LP - CIRCUIT", List{ bendCircuits } },
    { 49, "Generic Pitch (-48 to 48)", Number{ [] (float x) { return (x - 0.5f) * 96; }, 2 } },
    { 50, "Scales & Modes", List{ scales } },
    { 51, "Generic Number for MultiButton", Steps{ 16, multiButton } },
    { 52, "Generic ON - OFF", List{ offOn } },
    { 53, "RINGMOD Modulation", List{ modulations, modulationsShort } },
    { 54, "Obvious Modulation Matrix", List{ modulationMatrix } },
    { 55, "Div 16", List{ sixteenTimes } },
    { 56, "LovPassFilter Matrix", List{ effectPairs } },
    { 57, "Quvex Trig", List{ triggerDivisions } },
    { 58, "VX COMPEX GAIN", Number{ [] (float x) { return (x - 0.5f) * 96; }, 2, " dB" } },
    { 59, "VX MOOG FREQ", Formatted{ UNIT_getString_MOOGFILTER_FREQ } },
    { 60, "NOISE BLEACH GAIN (-6/+6)", Number{ [] (float x) { return 12 * x - 6; }, 1, " dB" } },
    { 61, "TELVOR SONG (0/15)", Count{ 15, 1 } },
    { 62, "TELVOR MARKER (0/15)", Count{ 15, 1 } },
    { 63, "BEND RESO", Count{ .steps = 10, .zero = "Off" } },
    { 64, "Delay 2sec linear", Number{ [] (float x) { return 2000 * x; }, 0, " ms" } },
    { 65, "DB -24/24", Number{ [] (float x) { return 48 * x - 24; }, 1, " dB" } },
    { 66, "VX_SF_GAIN", Formatted{ UNIT_getString_PAXE_UNIT_VX_SF_GAIN } },
    { 67, "VX_SF_GAIN 0-18dB", Number{ [] (float x) { return 18 * x; }, 1, " dB" } },
    { 68, "VX_SF_SYNTH MODE", List{ synthVoices } },
    { 69, "EXPON X DB INF TO 0", Formatted{ UNIT_getString_dB_expX } },
    { 70, "CHAOS SEED 0-100", Count{ 99, 1 } },
    { 71, "PERMUTE NUMBER", Count{ 3, 3 } },
    { 72, "PERMUTE 3", Count{ 5 } },
    { 73, "PERMUTE 4", Count{ 23 } },
    { 74, "PERMUTE 5", Count{ 119 } },
    { 75, "PERMUTE 6", Count{ 719 } },
    { 76, "DFIL TYPE", List{ filterTypes, filterTypesShort } },
    { 77, "CALYTH TYPE", List{ calythTypes, calythTypesShort } },
    { 78, "Generic Pitch Fine (-1 to +1)", Number{ [] (float x) { return (x - 0.5f) * 2; }, 2 } },
    { 79, "KS Env Time 0-16 s", Formatted{ UNIT_getString_PAXE_UNIT_KS_ENV_TIME } },
    { 80, "KS Env Sustain", Number{ [] (float x) { return x > 0 ? 20 * std::log10 (x) : -96; }, 2, " dB" } },
    { 81, "Permutator Shift", Count{ 9 } },
    { 82, "Permutator Unison", Count{ 4 } },
    { 83, "KREMB FX Type", List{ krembEffects } },
    { 84, "KREMB VC OSC2 Type", List{ secondOscillators } },
    { 85, "KREMB VC WS Type", List{ waveShapes } },
    { 86, "MIDI FX CONTROLLER", Count{ .steps = 127, .zero = "P.B." } },
    { 87, "MIDI FX CHANNEL", Count{ 15, 1 } },
    { 88, "MIDI FX SHIFT", Count{ 600, -300, "", " ms" } },
    { 89, "MIDI FX RATE", Steps{ 6, samplePower } },
    { 90, "MIDI FX COLOR", List{ colours } },
    { 91, "DAZ BUTTON", Steps{ 127, recorderButton } },
    { 92, "Vow.Numb.", List{ vowelCounts } },
    { 93, "16TH OFFSET", List{ sixteenthOffsets } },
    { 94, "GAIN -18/+18", Number{ [] (float x) { return 36 * x - 18; }, 1, " dB" } },
    { 95, "RM OSC SYNC DIV", List{ syncDivisions } },
    { 96, "VISUAL MODES", List{ visualiserModes } },
    { 97, "VISUAL INDEX 1-9", Count{ 8, 1 } },
    { 98, "VOCAL FREEZE MOOG MODE", List{ vocalFreezeModes } },
    { 99, "VOLUME FINE -3dB/+3dB", Number{ [] (float x) { return 3 * x; }, 3, " dB" } },
    { 100, "CHAOS SEED 0 - 1024", Count{ 1023, 0, "#" } },
    { 101, "Pan Law: 3,4.5,pow,lin", List{ panLaws } },
    { 102, "VOLUME FINE DB 0 to 36", Count{ 35, 0, "", "dB" } },
    { 103, "RATE BAR x16", List{ longBarRates } },
    { 104, "LOOPDELAY MODE", List{ loopDelayModes } },
    { 105, "OSC TYPE SELECT", List{ notAvailable } },
    { 106, "OSC TYPE SIN", Count{ 38, 1, "Sin " } },
    { 107, "OSC TYPE SAW", Count{ 38, 1, "Saw " } },
    { 108, "OSC TYPE SQU", Count{ 38, 1, "Squ " } },
    { 109, "OSC TYPE DBS", Count{ 38, 1, "Dbs " } },
    { 110, "OSC TYPE EBS", Count{ 38, 1, "Ebs " } },
    { 111, "OSC TYPE BIT", Count{ 38, 1, "Bit " } },
    { 112, "OSC TYPE VOC", Count{ 38, 1, "Voc " } },
    { 113, "PH SHIFT", Number{ [] (float x) { return 1000 * x * 0.1f; }, 2, " ms" } },
    { 114, "OSC PHASE", Number{ [] (float x) { return 360 * x; }, 1, "°" } },
    { 115, "OF2 PB RANGE 0-48", Count{ 48 } },
    { 116, "LOW END 40-5000Hz", Number{ [] (float x) { return 390 * (x * x) + 10; }, 1, " Hz" } },
    { 117, "55 UNISON", Count{ 53, 2 } },
    { 118, "GAIN -24/+24", Number{ [] (float x) { return 48 * x - 24; }, 1, " dB" } },
    { 119, "HARD CLIP 0 /-36 dB", Number{ [] (float x) { return -36 * x; }, 1, " dB" } },
    { 120, "Generic Pitch Fine (-2 to +2)", Number{ [] (float x) { return (x - 0.5f) * 4; }, 2, " semi" } },
    { 121, "RINGMOD Modulation NO OFF", List{ modulationSources, modulationSourcesShort } },
    { 122, "DIODE SHAPE TYPE", List{ diodeShapes } },
    { 123, "ENV ADSR TIME", Formatted{ seconds32 } },
    { 124, "MOOG Variant", List{ moogVariants } },
    { 125, "OSTRAV OSC FX Type", List{ oscillatorEffects } },
    { 126, "SCALVON GAIN 17.5", Number{ [] (float x) { return 17.5f * x; }, 1, " dB" } },
};

// find checks an id against numUnits and not against the table, so a shorter table would let it
// return a pointer past the end. A new row therefore goes at the end, together with a higher
// numUnits in UnitText.h.
static_assert (std::size (rows) == numUnits);
// Since find uses the id as an index, two swapped rows would give each unit the other's texts;
// this stops the build instead. The lambda has to take the row by reference: &row - rows is its
// index only for the element itself, not for a copy. The test for a name keeps UNIT_getString_UNIT
// from appending nothing for a valid id.
static_assert (std::ranges::all_of (rows, [] (const Row& row) { return &row - rows == row.id && ! row.name.empty(); }),
               "a unit's id is its place in the table");
} // namespace

// The pointer leads into the constant table, so it stays valid for good and nobody has to free it.
// 126 gives the last row; -1, 127 and the effect parameter ids from 10000 up give null.
const Row* find (int unit) { return unit >= 0 && unit < numUnits ? rows + unit : nullptr; }
} // namespace unitText
