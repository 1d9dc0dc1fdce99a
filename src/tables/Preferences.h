#pragma once

#include <array>
#include <juce_core/juce_core.h>
#include <string_view>

/** The on/off settings of the user, one small file each in the Preferences folder, shared by all instances on this
    machine. Messages name a preference by its index. */
namespace preference
{
enum Index : int
{
    escapeClosesEditor,
    fullFrameRate,
    midiToNote,
    showClicks,
    midiLoadsPresets,
    fullGraphics,
    openGl,
    wheelTurnsKnobs,
    latencyCompensation,
    waveforms,
    hideMouseOnDrag,
    exportFolder,
    glowingPoint,
    fastAnimation,
    halfGlow,
    optimizeOnGridExit,
    invertWheelZoom,
    showRouting,
    contrastLabels,
    rightClickKnobMenu,
    notesToHost,
    midiOut,
    wheelOpensEditor,
    revealRecording,
    count
};

struct Row
{
    Index index;
    std::string_view file;
    bool startsOn;          // without a file
    std::string_view label; // of its toggle on the settings page
    std::string_view help;  // for exportFolder the name of the folder follows
};

inline constexpr std::array<Row, count> rows{ {
    { escapeClosesEditor, "Allow_ESC_Key.txt", true, "ESC Exits Editor",
      "Enable this option to exit the editor using the ESCAPE key." },
    { fullFrameRate, "OpenGLFast.txt", false, "Fastest Anim.",
      "Enable this for maximum OpenGL speed. When off, FPS is capped at 35." },
    { midiToNote, "use_MIDIINNOTE.txt", true, "MIDI to Note", "Enable this to receive MIDI Note input from the host." },
    { showClicks, "show_clicksforOBS.txt", false, "OBS MouseClick",
      "Enable to show a circle when clicking in the editor (for video use)." },
    { midiLoadsPresets, "use_PRESETCH2.txt", false, "MIDI Preset Load",
      "Use '=C#4' in the preset name to load with C#4, or '=25' for program change (non-VST3). Uses MIDI channel 2." },
    { fullGraphics, "show_Animation.txt", true, "FULL OpenGL",
      "Enable full OpenGL graphics; disable for a faster interface." },
    { openGl, "openglactive.txt", false, "OpenGL Active", "Toggle OpenGL rendering on or off." },
    { wheelTurnsKnobs, "MouseWheel.txt", false, "MouseWheel (MW)", "Use the mouse wheel to control knobs." },
    { latencyCompensation, "Latency.txt", true, "Latency Compensate",
      "Toggle latency compensation for best Matrix Gate detection. Plugin restart required." },
    { waveforms, "Waveform.txt", true, "Waveform Graphic", "Enable or disable waveform graphic refresh." },
    { hideMouseOnDrag, "MouseHide.txt", false, "Mouse Hide",
      "Hide cursor while moving knobs (may not work on Windows)." },
    { exportFolder, "OSRexportpath.txt", false, "Custom Export Path", "Set custom export folder, current is: " },
    { glowingPoint, "Hideglow.txt", true, "Glowing Point", "Toggle glowing effect on waveform display." },
    { fastAnimation, "fastanimation.txt", true, "Fast Animation", "Enable or disable fast GUI animation." },
    { halfGlow, "Halfglow.txt", false, "Half Glowing", "Toggle half-point glow effect." },
    { optimizeOnGridExit, "AutoOpt.txt", true, "Auto Optimize", "Auto-optimize morph on MESHMOD exit." },
    { invertWheelZoom, "MWheelZoom.txt", false, "MW Invert Zoom", "Invert mouse wheel direction for zoom." },
    { showRouting, "of2routing.txt", true, "Show Routing", "Show routing when activating main modules." },
    { contrastLabels, "contrastedlabels.txt", false, "Contrast Labels", "Increase contrast of screen labels." },
    { rightClickKnobMenu, "rclickmenu.txt", true, "R.Click Knob Menu", "Right-click discrete knobs to open menu." },
    { notesToHost, "notetohost.txt", true, "NOTE to Host",
      "When MIDI to Note is enabled, turn this off to avoid host automation from notes." },
    { midiOut, "midiout777.txt", false, "MIDI Out(7/77)",
      "With MIDI OUT on, LFO sends CC77 on Ch.7 to MIDI Output (VST only)." },
    { wheelOpensEditor, "mwheelopen.txt", false, "MW Quick Zoom Edit", "Use mouse wheel to open/close zoomed Editor." },
    { revealRecording, "vfrevealrec.txt", false, "Reveal After Rec", "Show Record path when disabling Auto-Record." },
} };

constexpr bool rowsFollowTheirIndices()
{
    for (size_t i = 0; i < rows.size(); ++i)
        if (static_cast<size_t> (rows[i].index) != i || rows[i].file.empty() || rows[i].label.empty())
            return false;
    return true;
}
static_assert (rowsFollowTheirIndices());

/** Whether a preference is on. False for an index that is none. */
bool read (const juce::File& preferencesFolder, int index);

/** Writes a preference and returns the value now in force, also when the file could not be written. `folder` matters to
    exportFolder alone: it is on when that is the path of an existing folder, and falls back to the Desktop. */
bool write (const juce::File& preferencesFolder, int index, bool value, const juce::String& folder = {});
} // namespace preference

/** The text behind a preference: for preference::exportFolder the folder that recordings go to, always one that exists
    or the Desktop. Empty for all others. */
juce::String _get_QOLT_Preference_text (int index);
