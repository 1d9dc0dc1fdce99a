/*
 * Runs the shape editor on the test's thread while a second thread processes blocks as a host
 * would, and checks what becomes of a point that the mouse holds when the sound, the window or
 * MORPH changes underneath it. The two threads pace each other through the processor's block
 * count: the host waits for a window that lags, and the tests wait for blocks to pass. Shapes are
 * compared at both ends, those in the engine's node and those the window holds. Each test builds
 * its sounds first and only then starts the host, after which the engine's shapes are read under
 * the callback lock.
 */
#include "tests/editor/ShapeEditorWindow.h"

#include <thread>

namespace
{
using Point = juce::Point<float>;
using Shapes = std::vector<std::vector<PAXE_SHAPE_SEGMENT_Store>>;

/** The shape editor while a host plays on a thread of its own, and a hand that holds a point. */
struct HeldPoint : ShapeEditorWindow
{
    ~HeldPoint() override
    {
        // The flag falls before the join, since both loops of the host thread run until it does.
        // The join has to be over before the members that the thread uses are destroyed.
        isPlaying = false;
        if (host.joinable())
            host.join();
    }

    /** Blocks one after the other, twice as fast as they sound, but never far ahead of a window that sanitizers slow
        down: it would get more to draw than it can. Between two of them others get the lock. */
    void startHost()
    {
        // play() works without a clock, but from here on blocks come in real time. The count is
        // taken before the thread starts, so that blocks from play() don't pass for ones the
        // window has yet to see.
        processor.setNonRealtime (false);
        isPlaying = true;
        blocksSeen = processor.blockCount.load();
        host = std::thread (
            [this, morph = parameter ("Volume Morph")]
            {
                juce::AudioBuffer<float> block (2, 256);
                juce::MidiBuffer midi;
                while (isPlaying)
                {
                    // The exchange takes the value and leaves -1 in one step, so a value is set
                    // once and one that arrives meanwhile isn't lost. Zero is a valid place for
                    // MORPH, hence a negative number for "nothing to do".
                    if (const auto value = automation.exchange (-1.0f); value >= 0.0f)
                        morph->setValueNotifyingHost (value);
                    for (int channel = 0; channel < 2; ++channel)
                        juce::FloatVectorOperations::fill (block.getWritePointer (channel), 0.25f, 256);
                    {
                        const juce::ScopedLock lock (processor.getCallbackLock());
                        processor.processBlock (block, midi);
                    }
                    // 256 samples at 48 kHz last 5.3 ms, and this sleeps about half of that, at
                    // least once and without the lock. If the window last saw block 100, the host
                    // goes on up to block 109 and then waits for a tick. Testing isPlaying here
                    // lets the destructor end that wait.
                    do
                        std::this_thread::sleep_for (std::chrono::microseconds (2500));
                    while (isPlaying && processor.blockCount > blocksSeen + 8);
                }
            });
    }

    juce::RangedAudioParameter* parameter (const juce::String& name) const
    {
        // The name has to be one of the chain's parameters, for what the search finds is
        // dereferenced at once.
        return (*std::ranges::find_if (processor.chain.host_params, [&] (auto& p) { return p->name == name; }))->param;
    }

    /** Two shapes that begin at these heights and have a flat stretch in the middle, where the hand finds them. Only
        before the host plays. */
    Shapes makeSound (float first, float second)
    {
        // This writes to the engine's node without the lock. With 1 and 0, the first shape goes
        // from 1 to 0.5 in its first quarter and the second from 0 to 0.5; both then stay at 0.5.
        auto& shapes = engineNode().SG_LFO_SHAPE;
        shapes.assign (2, {});
        for (size_t i = 0; i < 2; ++i)
        {
            shapes[i].push_segment (segmentBetween ({ 0.0f, i == 0 ? first : second }, { 0.25f, 0.5f }));
            shapes[i].push_segment (segmentBetween ({ 0.25f, 0.5f }, { 1.0f, 0.5f }));
        }
        processor.chain.shapesChanged (engineNode());
        processor.chain.GUI_Update_ALL_Editor();
        // The return value is read from the window, so the new shapes have to get there first:
        // each of these blocks is followed by a tick.
        play (2);
        return shown();
    }

    juce::MemoryBlock project()
    {
        juce::MemoryBlock state;
        processor.getStateInformation (state);
        return state;
    }

    void restore (const juce::MemoryBlock& state)
    {
        processor.setStateInformation (state.getData(), static_cast<int> (state.getSize()));
    }

    // Takes the segments alone, so that comparing two results compares the curves and nothing else
    // in the stores.
    static Shapes curvesOf (const SG& node)
    {
        Shapes curves;
        for (const auto& shape : node.SG_LFO_SHAPE)
            curves.push_back (shape.segments);
        return curves;
    }

    Shapes shown() const { return curvesOf (frame->getNode().sg); }
    // The host thread may be inside processBlock, so the copy is made under the lock and compared
    // after it is released. shown() needs none, as it reads the window's node on the window's own
    // thread.
    Shapes played()
    {
        const juce::ScopedLock lock (processor.getCallbackLock());
        return curvesOf (engineNode());
    }

    /** MORPH stands where the project put it, and the window knows. */
    bool isAtRest()
    {
        const juce::ScopedLock lock (processor.getCallbackLock());
        return processor.chain.openNode.settling == 0;
    }

    //==================================================================================================================

    PAXE_SG_EDITOR_CURVE_GL& curve() const { return *find<PAXE_SG_EDITOR_CURVE_GL>(); }
    // Turns shares of the canvas into its pixels, so the tests don't depend on its size.
    Point onCanvas (float x, float y) const
    {
        return { x * (float) curve().getWidth(), y * (float) curve().getHeight() };
    }

    void press()
    {
        // This lies on the flat stretch from 0.25 to 1, which both shapes have at half height, so
        // the hand finds a line whichever is selected.
        const auto at = onCanvas (0.4f, 0.5f);
        curve().mouseMove (mouseEventOn (curve(), at, at, 0));
        curve().mouseDown (mouseEventOn (curve(), at, at, juce::ModifierKeys::leftButtonModifier));
    }

    /** The hand is never still. */
    void drag()
    {
        // Runs through 0.05, 0.1, 0.15, 0.2 and 0, so two drags in a row never end at the same
        // place. The first goes to (0.45, 0.25), the fifth to (0.4, 0.3).
        const auto way = 0.05f * (float) (++steps % 5);
        curve().mouseDrag (mouseEventOn (curve(), onCanvas (0.4f + way, 0.3f - way), onCanvas (0.4f, 0.5f),
                                         juce::ModifierKeys::leftButtonModifier));
    }

    void release()
    {
        curve().mouseUp (mouseEventOn (curve(), onCanvas (0.45f, 0.2f), onCanvas (0.4f, 0.5f),
                                       juce::ModifierKeys::leftButtonModifier));
    }

    /** The window ticks, and a hand that is down drags, until it has come to this. */
    template <typename Condition>
    bool until (Condition isSo, bool isDown = true)
    {
        // A condition that already holds returns true without a tick or a drag. One that never
        // comes true makes the test fail after 20 seconds instead of hanging; the unsigned
        // difference stays right even if the counter wraps.
        constexpr std::uint32_t patienceMs = 20000;
        const auto start = juce::Time::getMillisecondCounter();
        while (! isSo())
        {
            if (juce::Time::getMillisecondCounter() - start > patienceMs)
                return false;
            if (isDown)
                drag();
            tick();
            std::this_thread::sleep_for (std::chrono::milliseconds (1));
        }
        return true;
    }

    void tick()
    {
        // The window works first and reports the blocks afterwards, so the host gets room only
        // once the window has caught up.
        editor->tick();
        blocksSeen = processor.blockCount.load();
    }

    /** What was sent gets to the engine and its answer back, however seldom this thread has its turn. */
    bool exchangeMessages (bool isDown)
    {
        // The first tick comes before the count is taken, so four whole blocks follow it: from 100
        // this waits for 104. The last tick fetches what the engine answered in the latest of
        // them.
        tick();
        const auto from = processor.blockCount.load();
        const auto isDone = until ([&] { return processor.blockCount >= from + 4; }, isDown);
        tick();
        return isDone;
    }

    std::thread host;
    std::atomic<bool> isPlaying{ false };
    std::atomic<std::uint64_t> blocksSeen{ 0 }; // by the window
    std::atomic<float> automation{ -1.0f };     // what the host's track moves MORPH to, once
    int steps = 0;
};
} // namespace

TEST_F (HeldPoint, NothingOfTheOldSoundGetsIntoTheNewOne)
{
    const juce::TemporaryFile file (".txt");
    const auto ofPreset = makeSound (0.125f, 0.875f);
    // The save has to be through before the next makeSound replaces the shapes, or the file could
    // get those of the project.
    editor->getMainWindow().post (named (presetMessage::SavePreset{ .file = file.getFile(), .isCopy = true }));
    play (2);
    processor.files.finishAll();
    const auto ofProject = makeSound (0.75f, 0.25f);
    const auto other = project();
    const auto ofOld = makeSound (1.0f, 0.0f);
    const auto old = project();
    startHost();

    struct Case
    {
        const char* name;
        std::function<Shapes()> happens; // returns what is to be heard from then on
    };
    for (const auto& c :
         { Case{ "a preset",
                 [&]
                 {
                     editor->getMainWindow().post (named (presetMessage::QueuePreset{ file.getFile() }));
                     return ofPreset;
                 } },
           Case{ "a project",
                 [&]
                 {
                     restore (other);
                     return ofProject;
                 } },
           Case{ "another window", [&]
                 {
                     // Closing a window loads nothing, so what it showed last has to stay. The
                     // frame goes with the old window and is looked up again in the new one; until
                     // then there is no canvas to drag on.
                     const auto last = shown();
                     editor.reset();
                     open();
                     editor->setSize (1000, 470);
                     EXPECT_TRUE (until (
                         [&]
                         {
                             frame = find<PAXE_SG_EDITOR_COMMON>();
                             return frame != nullptr && frame->getNode().isOpen();
                         },
                         false));
                     return last;
                 } } })
    {
        SCOPED_TRACE (c.name);
        restore (old);
        ASSERT_TRUE (until ([&] { return isAtRest(); }, false));
        ASSERT_TRUE (exchangeMessages (false));
        ASSERT_EQ (shown(), ofOld);
        press();
        ASSERT_TRUE (exchangeMessages (true));
        ASSERT_TRUE (curve().isHeld());
        // The drag must have reached the engine, or the comparison at the end would prove nothing.
        ASSERT_NE (played(), ofOld);

        const auto expected = c.happens();
        // The hand goes on dragging while the curve lets go by itself. The drags and the release
        // that follow must leave the new sound as it is.
        ASSERT_TRUE (until ([&] { return ! curve().isHeld(); }));
        ASSERT_TRUE (exchangeMessages (true));
        release();
        ASSERT_TRUE (exchangeMessages (false));
        EXPECT_EQ (played(), expected);
        EXPECT_EQ (shown(), expected);
    }

    // Losing a hold must not block the next one: a fresh press, drag and release has to change the
    // sound again.
    restore (other);
    ASSERT_TRUE (exchangeMessages (false));
    ASSERT_EQ (shown(), ofProject);
    press();
    drag();
    release();
    ASSERT_TRUE (exchangeMessages (false));
    EXPECT_NE (played(), ofProject) << "one can still draw";
    EXPECT_EQ (played(), shown());
}

TEST_F (HeldPoint, StaysInItsShapeWhileTheHostMovesMorph)
{
    const auto before = makeSound (1.0f, 0.0f);
    startHost();
    ASSERT_TRUE (exchangeMessages (false));
    press();
    for (const auto morph : { 0.3f, 0.6f, 1.0f })
    {
        automation = morph;
        ASSERT_TRUE (exchangeMessages (true));
        ASSERT_TRUE (exchangeMessages (false)); // the hand pauses
        {
            const juce::ScopedLock lock (processor.getCallbackLock());
            processor.chain.GUI_Update_ALL_Editor(); // which the window may have asked for before the press
        }
        ASSERT_TRUE (exchangeMessages (false));
        ASSERT_TRUE (curve().isHeld());
    }
    release();
    ASSERT_TRUE (exchangeMessages (false));
    EXPECT_EQ (played(), shown());
    // The press adds one segment, and the drags none, however many there were. The second shape is
    // untouched although MORPH went as far as 1.
    EXPECT_EQ (played()[0].size(), before[0].size() + 1);
    EXPECT_EQ (played()[1], before[1]);

    automation = 0.9f;
    EXPECT_TRUE (until ([&] { return frame->getNode().selected() == 1; }, false)) << "then the window follows again";
}

TEST_F (HeldPoint, IsOneChangeForTheHostThatNeverWaitsForItsAudioThread)
{
    // Counts the notices of a changed state, apart by thread: those on the thread that made the
    // listener, which is the window's, and those from elsewhere. Both counts are atomic because
    // the host thread may call too.
    struct Host final : juce::AudioProcessorListener
    {
        void audioProcessorParameterChanged (juce::AudioProcessor*, int, float) override {}
        void audioProcessorChanged (juce::AudioProcessor*, const ChangeDetails& details) override
        {
            if (details.nonParameterStateChanged)
                ++(std::this_thread::get_id() == window ? told : toldElsewhere);
        }
        const std::thread::id window = std::this_thread::get_id();
        std::atomic<int> told{ 0 }, toldElsewhere{ 0 };
    } listener;
    makeSound (0.75f, 0.25f);
    startHost();
    ASSERT_TRUE (exchangeMessages (false));
    // Added only now, so that notices from building the sound aren't counted.
    processor.addListener (&listener);
    // These modifiers are global and the made-up mouse events don't set them, so the button is put
    // down here and lifted again after the release.
    juce::ModifierKeys::currentModifiers = juce::ModifierKeys::leftButtonModifier;
    press();
    // At least 80 blocks pass with the button down, and none of the drags may be told.
    for (int i = 0; i < 20; ++i)
        ASSERT_TRUE (exchangeMessages (true));
    EXPECT_EQ (listener.told, 0);
    release();
    juce::ModifierKeys::currentModifiers = {};
    ASSERT_TRUE (until ([&] { return listener.told > 0; }, false));
    // As many exchanges again after the first notice, in which a second one would show.
    for (int i = 0; i < 20; ++i)
        ASSERT_TRUE (exchangeMessages (false));
    processor.removeListener (&listener);
    EXPECT_EQ (listener.told, 1);
    EXPECT_EQ (listener.toldElsewhere, 0);
}
