// calyth_picture OUT.png [WIDTH [WHAT...]]: takes a picture of the window while drums play through it. Needs no
// display. WHAT is done before, in order:
//     preset=Duck Offbeat Breather    loads a factory preset
//     Dirt=40%                    sets a parameter, in the host's words
//     hold=Filter Cutoff          takes a knob in the hand
//     shape=VOLUME                opens a shape in its editor
//     tool=4                      takes a pencil for it, or another tool
//     mouse=0.1,0.5 0.4,0.2       drags from place to place, in shares of the window's size; one place: clicks there
//     hover=0.1,0.5               goes there
//     stop                        stops the song; the host goes on sending sound

#include "editor/EditorSize.h"
#include "editor/PluginEditor.h"
#include "tables/UserFolders.h"
#include "tools/SongPlayHead.h"
#include "tools/audition/TestSounds.h"
#include "tools/common/TemporaryHome.h"
#include "tools/common/ToolMain.h"

namespace
{
// Plays a looping drum recording through the processor block by block and draws its editor into a
// PNG. The constructor readies processor and editor and plays two seconds; each command then acts
// on one of them and is followed by another second, so its effect has time to show before the next
// command or the picture. play() moves the drums, the song position and the window's animation on
// by the same block, so they stay in step. Commands run in the order given and may build on each
// other: a tool needs a shape that was opened before. A command that fails throws before the
// output file is touched.
constexpr int blockSize = 512;

/** A processor with its window, in a song. */
class Session
{
public:
    explicit Session (int width)
    {
        // The play head, the layout and the offline mode are set before prepareToPlay(), and the
        // editor is made after the preset files are done, so that it opens on a processor that is
        // ready.
        processor.setPlayHead (&song);
        processor.setPlayConfigDetails (2, 2, testRate, blockSize);
        processor.setNonRealtime (true); // its clock follows the samples
        processor.prepareToPlay (testRate, blockSize);
        processor.files.finishAll(); // the factory presets are there
        owner.reset (processor.createEditorIfNeeded());
        // The aspect is width over height, so the height follows from the width that was asked
        // for.
        editor().setSize (width, juce::roundToInt (width / editorSize::aspect (processor.chain.view.proportion)));
        play (2.0);
    }

    // Plays whole blocks, so the time is rounded up. Were the rate 48000, 0.8 seconds would be
    // exactly 75 blocks, while one second, 93.75 blocks, would take 94. Zero seconds play nothing.
    void play (double seconds)
    {
        juce::AudioBuffer<float> block (2, blockSize);
        juce::MidiBuffer midi;
        for (auto left = seconds * testRate; left > 0.0; left -= blockSize)
        {
            // The block is filled anew each time, because processBlock() leaves its output in the
            // same buffer. The drums start over at their end through the remainder.
            for (int channel = 0; channel < 2; ++channel)
                for (int i = 0; i < blockSize; ++i)
                    block.setSample (channel, i, 1.4f * drums.getSample (channel, (heard + i) % drums.getNumSamples()));
            // Counts on while the song is stopped, so the sound goes on without a jump.
            heard += blockSize;
            processor.processBlock (block, midi);
            if (song.playing)
                song.samples += blockSize;
            // The window is moved after the block was processed, so that it can show what this
            // block did. It gets the length of the block in seconds and not the time that really
            // passed.
            editor().tick();
            editor().getMainWindow().advance (static_cast<float> (blockSize / testRate));
            if (const auto* open = editor().getMainWindow().getShapeEditor(); open != nullptr && open->isVisible())
                curve().advance (static_cast<float> (blockSize / testRate));
        }
    }

    // Splits at the first equals sign, so a value may hold more of them. Without one, the key is
    // the whole text and the value is empty. What matches none of the words is taken for a
    // parameter's name: "Dirt=40%" ends in set ("Dirt", "40%").
    void execute (const juce::String& what)
    {
        const auto key = what.upToFirstOccurrenceOf ("=", false, false);
        const auto value = what.fromFirstOccurrenceOf ("=", false, false);
        if (what == "stop")
            song.playing = false;
        else if (key == "preset")
            load (value);
        else if (key == "hold")
            hold (value);
        else if (key == "shape")
            openShape (value);
        else if (key == "tool")
            shapeEditor().chooseTool (static_cast<ShapeTool> (value.getIntValue()));
        else if (key == "mouse" || key == "hover")
            useMouse (value, key == "mouse");
        else
            set (key, value);
        play (1.0);
    }

    // Without an open shape editor the snapshot is taken at once, since play() has already moved
    // everything else on.
    juce::Image picture()
    {
        if (const auto* open = editor().getMainWindow().getShapeEditor(); open != nullptr && open->isVisible())
        {
            constexpr int settledMs = 2000; // what fades there goes by timers
            // The end is scheduled before the loop starts, because runDispatchLoop() blocks until
            // something stops it.
            juce::Timer::callAfterDelay (settledMs, [] { juce::MessageManager::getInstance()->stopDispatchLoop(); });
            juce::MessageManager::getInstance()->runDispatchLoop();
        }
        return editor().createComponentSnapshot (editor().getLocalBounds());
    }

private:
    PAXEAudioProcessorEditor& editor() const { return dynamic_cast<PAXEAudioProcessorEditor&> (*owner); }

    // Looks through all subfolders for the preset's file and takes the first match. The name is
    // part of a search pattern, so an asterisk in it works as a wild card.
    void load (const juce::String& preset)
    {
        const auto found = userFolders::_get_path_QOLT_CURRENT_PLUGIN_Presets().findChildFiles (juce::File::findFiles,
                                                                                                true, preset + ".txt");
        if (found.isEmpty())
            throw std::runtime_error ("there is no preset " + preset.toStdString());
        processor.queuePreset (found[0]);
        processor.files.finishAll();
    }

    // The name must match exactly, upper and lower case included. The parameter itself turns the
    // text into its range of 0 to 1, and the first match ends the search.
    void set (const juce::String& name, const juce::String& value)
    {
        for (auto* parameter : processor.getParameters())
            if (parameter->getName (100) == name)
                return parameter->setValueNotifyingHost (parameter->getValueForText (value));
        throw std::runtime_error ("there is no parameter " + name.toStdString());
    }

    void hold (const juce::String& name)
    {
        auto& view = editor().getMainWindow().getView();
        for (const auto& e : view.getElements())
        {
            // The colons on both sides demand the whole name: "Cutoff" doesn't find "Filter
            // Cutoff".
            if (e == nullptr || e->finalLabel.find (":NAME_" + name.toStdString() + ":") == std::string::npos)
                continue;
            // Boxes are stored in shares of the view. With x 0.2 and w 0.1 in a view 1000 wide,
            // the middle lies at 250.
            const juce::Point at ((e->x + 0.5f * e->w) * static_cast<float> (view.getWidth()),
                                  (e->y + 0.5f * e->h) * static_cast<float> (view.getHeight()));
            const auto now = juce::Time::getCurrentTime();
            // No release follows, so the knob is still held when the picture is taken.
            return view.mouseDown ({ juce::Desktop::getInstance().getMainMouseSource(), at,
                                     juce::ModifierKeys::leftButtonModifier, 0.0f, 0.0f, 0.0f, 0.0f, 0.0f, &view, &view,
                                     now, at, now, 1, false });
        }
        throw std::runtime_error ("there is no control " + name.toStdString());
    }

    // The label must begin with the name and a colon. The position in the full list is counted
    // because onEditShape() takes that index, not the element.
    void openShape (const juce::String& name)
    {
        const auto& view = editor().getMainWindow().getView();
        const auto& elements = view.getElements();
        for (int i = 0; i < static_cast<int> (elements.size()); ++i)
            if (const auto* e = elements[static_cast<size_t> (i)].get();
                e != nullptr && isShape (e->kind) && e->finalLabel.starts_with (name.toStdString() + ":"))
                return view.onEditShape (i, 0.0f, 1.0f);
        throw std::runtime_error ("there is no shape " + name.toStdString());
    }

    // Throws when no shape was opened before, which is how tool= without shape= is refused.
    PAXE_SG_EDITOR_COMMON& shapeEditor() const
    {
        if (auto* found = editor().getMainWindow().getShapeEditor())
            return *found;
        throw std::runtime_error ("no shape is open");
    }

    PAXE_SG_EDITOR_CURVE_GL& curve() const
    {
        auto& parts = shapeEditor().getChildren();
        const auto isCurve = [] (auto* part) { return dynamic_cast<PAXE_SG_EDITOR_CURVE_GL*> (part) != nullptr; };
        return dynamic_cast<PAXE_SG_EDITOR_CURVE_GL&> (**std::find_if (parts.begin(), parts.end(), isCurve));
    }

    /** The framework itself looks only within windows on a display. */
    static juce::Component& deepest (juce::Component& from, juce::Point<float> p)
    {
        // Goes from the last child to the first, because later children lie in front. The
        // recursion carries the point on in the child's own coordinates.
        for (int i = from.getNumChildComponents(); --i >= 0;)
            if (auto* child = from.getChildComponent (i);
                child->isVisible() && child->getBoundsInParent().toFloat().contains (p))
                if (const auto inside = child->getLocalPoint (&from, p);
                    child->hitTest ((int) inside.x, (int) inside.y))
                    return deepest (*child, inside);
        return from;
    }

    // Sends a component the events of a real mouse in their usual order. "0.1,0.5 0.4,0.2" in a
    // window of 1000 by 500 presses at (100, 250) and drags to (400, 100).
    void useMouse (const juce::String& way, bool isPressed)
    {
        std::vector<juce::Point<float>> places;
        for (const auto& place : juce::StringArray::fromTokens (way, " ", {}))
            places.emplace_back (place.upToFirstOccurrenceOf (",", false, false).getFloatValue()
                                     * static_cast<float> (editor().getWidth()),
                                 place.fromFirstOccurrenceOf (",", false, false).getFloatValue()
                                     * static_cast<float> (editor().getHeight()));
        if (places.empty())
            return;
        // The target is chosen once, at the first place, and gets the whole drag even where the
        // way leads out of it.
        const juce::Component::SafePointer target (&deepest (editor(), places.front())); // a press may take it away
        const auto first = target->getLocalPoint (&editor(), places.front());
        // Places are turned into the target's coordinates. The last argument marks the event as a
        // drag as soon as there is more than one place.
        const auto at = [&] (juce::Point<float> p, int keys)
        {
            const auto now = juce::Time::getCurrentTime();
            return juce::MouseEvent (juce::Desktop::getInstance().getMainMouseSource(),
                                     target->getLocalPoint (&editor(), p), juce::ModifierKeys (keys), 0.0f, 0.0f, 0.0f,
                                     0.0f, 0.0f, target, target, now, first, now, 1, places.size() > 1);
        };
        target->mouseEnter (at (places.front(), 0));
        target->mouseMove (at (places.front(), 0));
        // Hovering ends without a mouseExit(), so the target stays lit for the picture. Further
        // places are ignored.
        if (! isPressed)
            return;
        constexpr int left = juce::ModifierKeys::leftButtonModifier;
        target->mouseDown (at (places.front(), left));
        // Place 0 was the press itself. With one place the loop is skipped, and press and release
        // make a click.
        for (size_t i = 1; i < places.size() && target != nullptr; ++i)
            target->mouseDrag (at (places[i], left));
        if (target != nullptr)
            target->mouseUp (at (places.back(), left));
    }

    const juce::AudioBuffer<float> drums = makeTestSounds()[0].audio;
    int heard = 0;
    SongPlayHead song{ testRate };
    PAXEAudioProcessor processor;
    // Members go in reverse order: the editor before its processor, and the processor before the
    // play head it points to.
    std::unique_ptr<juce::AudioProcessorEditor> owner;
};

void run (const juce::StringArray& arguments)
{
    if (arguments.isEmpty())
        throw std::runtime_error (
            "usage: calyth_picture OUT.png [WIDTH [preset=NAME | PARAMETER=VALUE | hold=PARAMETER | "
            "shape=NAME | tool=NUMBER | mouse=PLACES | hover=PLACE | stop ...]]");
    const auto file = juce::File::getCurrentWorkingDirectory().getChildFile (arguments[0]);
    // Commands start at the third argument, so the width can't be left out when there are any.
    const auto session = std::make_unique<Session> (arguments.size() > 1 ? arguments[1].getIntValue() : 1056);
    for (int i = 2; i < arguments.size(); ++i)
        session->execute (arguments[i]);
    session->play (0.8); // not just where a bar begins

    // A FileOutputStream appends to a file that exists, so an old picture has to go first.
    file.deleteFile();
    juce::FileOutputStream out (file);
    if (! out.openedOk() || ! juce::PNGImageFormat().writeImageToStream (session->picture(), out))
        throw std::runtime_error (file.getFullPathName().toStdString() + ": can't be written");
}
} // namespace

int main (int count, char** values)
{
    // Made before the session and gone after it, as toolMain() returns in between.
    const TemporaryHome home;
    return toolMain (count, values, run);
}
