/*
 * Puts numbers on the message thread's share of the work: the main thread opens an editor and
 * dispatches its messages by hand, while a second thread feeds blocks into the same processor in
 * real time. Processor time is read from a per-thread clock, so rendering sound doesn't count. The
 * two threads share the processor, the play head and an atomic pointer to the parameter being
 * moved. The order is first opening, song stopped and playing, automation, an open shape, a run of
 * short openings, then the grid at two widths. Windows follow one another and don't overlap.
 */
#include "editor/EditorSize.h"
#include "editor/PluginEditor.h"
#include "tests/editor/MessagePump.h"
#include "tests/editor/MouseEvents.h"
#include "tools/SongPlayHead.h"
#include "tools/host/WindowManagerAtoms.h"

#include <cmath>
#include <ctime>
#include <iostream>
#include <thread>

/** What the window costs the message thread, at rest and while sound plays, and how long it takes to open. Needs a
    display. bench_window [SECONDS [OPENINGS]] */
namespace
{
constexpr int blockSize = 512;
constexpr double sampleRate = 48000.0;

/** The host's audio thread, in real time. */
class AudioThread
{
public:
    explicit AudioThread (PAXEAudioProcessor& p)
        : processor (p)
    {
        playHead.playing = false;
        processor.setPlayHead (&playHead);
    }
    ~AudioThread()
    {
        // The flag ends the loop after its current pass, so the join may wait out one sleep of
        // about 10.7 ms. The play head goes only after that, since the thread reads it until it
        // ends.
        running = false;
        thread.join();
        processor.setPlayHead (nullptr);
    }
    SongPlayHead playHead{ sampleRate };
    std::atomic<juce::AudioProcessorParameter*> automated{ nullptr }; // moved once a block

private:
    void run()
    {
        juce::AudioBuffer<float> block (2, blockSize);
        juce::MidiBuffer midi;
        auto next = std::chrono::steady_clock::now();
        while (running)
        {
            for (int i = 0; i < blockSize; ++i)
            {
                const auto time = (double) (playHead.samples + i) / sampleRate;
                // A decaying tone of 690 radians per second, about 110 Hz, struck anew every half
                // second: it starts at 0.3 and has fallen to 0.3 * exp (-1.5), about 0.07, when
                // the next begins. While the song stands still, so does the position, and the same
                // block is played again and again.
                const auto sample = (float) (0.3 * std::exp (-3.0 * std::fmod (time, 0.5)) * std::sin (690.0 * time));
                block.setSample (0, i, sample);
                block.setSample (1, i, sample);
            }
            // Swings between 0.05 and 0.95 about once in 2.1 seconds of song. It follows the
            // song's position, so the value rests when the song does. Null means that no parameter
            // moves.
            if (auto* parameter = automated.load())
                parameter->setValue ((float) (0.5 + 0.45 * std::sin (3.0 * (double) playHead.samples / sampleRate)));
            {
                // Code on the message thread that takes this lock waits until the block is done,
                // and that wait is part of what the window goes through in a host.
                const juce::ScopedLock lock (processor.getCallbackLock());
                processor.processBlock (block, midi);
            }
            if (playHead.playing)
                playHead.samples += blockSize;
            // Counted from the last deadline, not from now, so the time a block takes doesn't add
            // up to a drift; after a late block the sleeps are shorter until the thread has caught
            // up. 512 samples make 10666 microseconds, the fraction cut off.
            next += std::chrono::microseconds ((int) (1e6 * blockSize / sampleRate));
            std::this_thread::sleep_until (next);
        }
    }

    PAXEAudioProcessor& processor;
    std::atomic<bool> running{ true };
    // Declared last because members are initialised in this order and the thread begins to read
    // the others at once.
    std::thread thread{ [this] { run(); } };
};

double cpuSeconds()
{
    timespec t{};
    // Counts what the calling thread has spent on a processor, not sleep or other threads, so both
    // readings of a difference must come from the same thread.
    clock_gettime (CLOCK_THREAD_CPUTIME_ID, &t);
    return (double) t.tv_sec + 1e-9 * (double) t.tv_nsec;
}

/** `hand` is called 60 times a second with the seconds since the start. */
void runMessages (double seconds, const std::function<void (double)>& hand = {})
{
    constexpr double periodMs = 1000.0 / 60.0;
    const auto start = juce::Time::getMillisecondCounterHiRes();
    auto next = start;
    for (auto now = start; now < start + 1000.0 * seconds; now = juce::Time::getMillisecondCounterHiRes())
    {
        if (hand != nullptr && now >= next)
        {
            hand (0.001 * (now - start));
            // Counted from this call, so a delay is not made up for by a burst of calls.
            next = now + periodMs;
        }
        dispatchNextMessageOnSystemQueue (false);
    }
}

/** Lies above the window and tells when it was painted. */
struct PaintProbe final : juce::Component
{
    PaintProbe() { setInterceptsMouseClicks (false, false); }
    void paint (juce::Graphics&) override { painted = true; }
    bool painted = false;
};

struct Window
{
    // Returns after the first paint, so timing the constructor times the whole opening. The
    // framework hands back an editor that is already open, and two of these on one processor would
    // both own it: let one go before the next.
    explicit Window (PAXEAudioProcessor& p, int width = 0)
        : editor (p.createEditorIfNeeded())
    {
        // The height follows from the width; 0 keeps the size the editor gave itself.
        if (width > 0)
            editor->setSize (width, (int) (width / editorSize::aspect (p.chain.view.proportion)));
        editor->addAndMakeVisible (probe);
        probe.setBounds (editor->getLocalBounds());
        editor->addToDesktop (0);
        editor->setVisible (true);
        while (! probe.painted)
            dispatchNextMessageOnSystemQueue (false);
    }
    PaintProbe probe;
    std::unique_ptr<juce::AudioProcessorEditor> editor;
};

// The first 1.5 seconds let the window settle and aren't counted. After that, 0.25 s of processor
// time in 5 s prints 5 %. The wall time is measured, as a long message can make the run longer
// than asked.
void measure (const juce::String& name, double seconds, const std::function<void (double)>& hand = {})
{
    runMessages (1.5, hand);
    const auto cpu = cpuSeconds();
    const auto start = juce::Time::getMillisecondCounterHiRes();
    runMessages (seconds, hand);
    const auto wall = 0.001 * (juce::Time::getMillisecondCounterHiRes() - start);
    std::cout << name << ": " << 100.0 * (cpuSeconds() - cpu) / wall << " % of the message thread\n";
}

/** VOLUME, with the sound behind it. */
PAXE_SG_EDITOR_COMMON& openShape (const Window& window)
{
    auto& main = dynamic_cast<PAXEAudioProcessorEditor&> (*window.editor).getMainWindow();
    const auto& elements = main.getView().getElements();
    const auto shape = std::ranges::find_if (elements, [] (const auto& e)
                                             { return e != nullptr && e->finalLabel.starts_with ("VOLUME:"); });
    main.getView().onEditShape ((int) (shape - elements.begin()), 0.0f, 1.0f);
    // The editor gets a second of messages to change views before the result is checked.
    runMessages (1.0);
    if (main.getView().isVisible() || main.getShapeEditor() == nullptr)
        throw std::runtime_error ("no shape opened");
    return *main.getShapeEditor();
}

template <typename Part>
Part& partOf (juce::Component& parent)
{
    for (auto* child : parent.getChildren())
        if (auto* part = dynamic_cast<Part*> (child))
            return *part;
    throw std::runtime_error ("the shape editor lacks a part");
}

/** The grid's chooser, and a hand that wanders over its cells. */
void measureGrid (PAXEAudioProcessor& processor, int width, double seconds)
{
    const Window window (processor, width);
    auto& shapeEditor = openShape (window);
    auto& chooser = partOf<PAXE_SG_EDITOR_MESHMOD_SCREEN> (shapeEditor);
    if (! chooser.isVisible()) // it outlives a window
    {
        auto& curve = partOf<PAXE_SG_EDITOR_CURVE_GL> (shapeEditor);
        // Has the curve's size and serves to ask where the button lies, so the click lands on it
        // at both widths.
        CurveWindow places;
        places.setSize (curve.getWidth(), curve.getHeight());
        const auto button = gridButton (places).getCentre();
        curve.mouseDown (mouseEventOn (curve, button, button, juce::ModifierKeys::leftButtonModifier));
        runMessages (2.0);
    }
    if (! chooser.isVisible())
        throw std::runtime_error ("no grid opened");

    const auto name = "grid open at " + juce::String (width) + " pixels, ";
    measure (name + "pointer at rest", seconds);
    measure (name + "pointer moving", seconds,
             [&] (double time)
             {
                 // Stays within 0.1 to 0.9 of the width and 0.2 to 0.8 of the height. The two
                 // speeds differ, so the path takes about 63 seconds to repeat.
                 const juce::Point at ((float) ((0.5 + 0.4 * std::sin (1.3 * time)) * chooser.getWidth()),
                                       (float) ((0.5 + 0.3 * std::sin (1.9 * time)) * chooser.getHeight()));
                 chooser.mouseMove (mouseEventOn (chooser, at, at, 0));
             });
}
} // namespace

int main (int argc, char** argv)
{
    const WindowManagerAtoms atoms;
    if (! atoms.hasDisplay())
    {
        std::cerr << "needs a display\n";
        return 2;
    }
    const auto seconds = argc > 1 ? std::atof (argv[1]) : 5.0;
    const auto openings = argc > 2 ? std::atoi (argv[2]) : 20;

    const juce::ScopedJuceInitialiser_GUI framework;
    PAXEAudioProcessor processor;
    processor.setPlayConfigDetails (2, 2, sampleRate, blockSize);
    processor.prepareToPlay (sampleRate, blockSize);
    // Comes after prepareToPlay because its thread plays blocks from the start.
    AudioThread audio (processor);

    {
        const auto start = juce::Time::getMillisecondCounterHiRes();
        const auto cpu = cpuSeconds();
        const Window window (processor, 1056);
        std::cout << "first opening: " << juce::Time::getMillisecondCounterHiRes() - start << " ms, of them "
                  << 1000.0 * (cpuSeconds() - cpu) << " ms of work\n";
        measure ("song stopped", seconds);
        audio.playHead.playing = true;
        measure ("song playing", seconds);
        for (auto* parameter : processor.getParameters())
            if (parameter->getName (100) == "Filter Cutoff")
                audio.automated = parameter;
        measure ("song playing, one knob automated", seconds);
        audio.automated = nullptr;

        openShape (window);
        measure ("shape open, song playing", seconds);
        audio.playHead.playing = false;
        measure ("shape open, song stopped", seconds);
    }

    auto longest = 0.0, total = 0.0;
    for (int i = 0; i < openings; ++i)
    {
        const auto start = juce::Time::getMillisecondCounterHiRes();
        const Window window (processor);
        const auto took = juce::Time::getMillisecondCounterHiRes() - start;
        longest = juce::jmax (longest, took);
        total += took;
        // Keeps the window for 0, 20, 40, 60 or 80 ms in turn, so that it closes at different
        // stages; this is not part of the time taken.
        runMessages (0.02 * (i % 5));
    }
    std::cout << openings << " more openings: " << total / openings << " ms each, " << longest << " ms at most\n";

    audio.playHead.playing = true;
    for (const auto width : { 1000, 2000 })
        measureGrid (processor, width, seconds);
    return 0;
}
