/*
 * A command-line host that does its steps in one fixed order, whatever the order of the options.
 * The words are first turned into Options, so a mistyped one ends the program before the plug-in
 * is loaded. Then state, parameters, sound, saving, picture and printing follow, each working on
 * the plug-in as the steps before left it. Helpers report trouble by throwing Failure, which
 * toolMain catches, prints and turns into exit code 1.
 */
#include "../common/ToolMain.h"
#include "HostedPlugin.h"
#include "WindowManagerAtoms.h"
#include <juce_audio_formats/juce_audio_formats.h>
#include <juce_gui_basics/juce_gui_basics.h>

namespace
{
constexpr auto usage = R"(usage: calyth_host PLUGIN [OPTION...]

Loads a VST3 bundle or a VST2 library from disk and, in this order:
  --state FILE          restores a saved state
  --set NAME=VALUE      moves a parameter, 0 to 1; may be repeated
  --in FILE --out FILE  plays a sound file through it, as fast as it goes, with a moving transport
    --tempo 120 --signature 4/4 --start 0 (seconds)
    --block 512 --rate HZ (default: the file's) --tail 0 (seconds of silence after the file)
    --mono              one output channel
    --notes NOTE@SECONDS+LENGTH,...  MIDI notes on channel 1 with velocity 100
  --save FILE           saves the state
  --picture FILE.png    shows the window and takes a picture of it; needs a display
    --wait 2000         milliseconds before the picture
  --info                name, maker, format, programs
  --list                the parameters: index, name, value, text
)";

/** A mistake of the caller's, told in one line. */
struct Failure : std::runtime_error
{
    explicit Failure (const juce::String& text)
        : std::runtime_error (text.toStdString())
    {
    }
};

// Relative paths start at the working directory; an absolute one is taken as it is.
juce::File fileNamed (const juce::String& path) { return juce::File::getCurrentWorkingDirectory().getChildFile (path); }

juce::AudioBuffer<float> readSound (const juce::File& file, double& rate)
{
    juce::AudioFormatManager formats;
    formats.registerBasicFormats();
    const std::unique_ptr<juce::AudioFormatReader> reader (formats.createReaderFor (file));
    if (reader == nullptr)
        throw Failure{ "Can't read " + file.getFullPathName() + " as a sound file." };

    // Of a file with more than two channels, two are kept.
    juce::AudioBuffer<float> sound (juce::jmin (2, static_cast<int> (reader->numChannels)),
                                    static_cast<int> (reader->lengthInSamples));
    reader->read (&sound, 0, sound.getNumSamples(), 0, true, true);
    // `rate` goes both ways: 0 or less asks for the file's own rate and brings it back to the
    // caller, while a rate above 0 is the one to convert to.
    if (rate <= 0.0)
        rate = reader->sampleRate;
    if (std::abs (rate - reader->sampleRate) < 1e-6)
        return sound;

    // Input samples for one output sample. From 44100 to 48000 Hz this is 0.91875, so 44100
    // samples become 48000 and the sound keeps its length in seconds.
    const auto ratio = reader->sampleRate / rate;
    juce::AudioBuffer<float> resampled (sound.getNumChannels(), static_cast<int> (sound.getNumSamples() / ratio));
    // An interpolator remembers the samples it has seen, so each channel gets a new one. The last
    // argument, 0, means that silence follows the end of the input rather than a jump back into
    // it.
    for (int channel = 0; channel < sound.getNumChannels(); ++channel)
        juce::WindowedSincInterpolator().process (ratio, sound.getReadPointer (channel),
                                                  resampled.getWritePointer (channel), resampled.getNumSamples(),
                                                  sound.getNumSamples(), 0);
    return resampled;
}

/** A file for new content. One that is there stays the same: /dev/null would else be replaced for all programs. */
std::unique_ptr<juce::FileOutputStream> openAnew (const juce::File& file)
{
    auto stream = file.createOutputStream();
    if (stream == nullptr)
        throw Failure{ "Can't write " + file.getFullPathName() };
    if (stream->getPosition() > 0) // it begins at the end of what is there; a device has none and can't be cut
    {
        // Truncation cuts at the current position, so going back to the start has to come first.
        stream->setPosition (0);
        stream->truncate();
    }
    return stream;
}

/** 32-bit floating point, so that nothing clips on the way to the file. */
void writeSound (const juce::File& file, const juce::AudioBuffer<float>& sound, double rate)
{
    auto stream = openAnew (file);
    const std::unique_ptr<juce::AudioFormatWriter> writer (juce::WavAudioFormat().createWriterFor (
        stream.get(), rate, static_cast<unsigned int> (sound.getNumChannels()), 32, {}, 0));
    if (writer == nullptr)
        throw Failure{ "Can't write a WAV file at " + juce::String (rate) + " Hz." };
    // Not before the check above: when no writer is made, the stream is still ours and must be
    // freed here. Once there is one, keeping it as well would free it twice.
    stream.release(); // the writer owns it now
    if (! writer->writeFromAudioSampleBuffer (sound, 0, sound.getNumSamples()))
        throw Failure{ "Can't write " + file.getFullPathName() };
}

juce::MidiBuffer notesIn (const juce::String& text, double rate)
{
    juce::MidiBuffer notes;
    for (const auto& note : juce::StringArray::fromTokens (text, ",", {}))
    {
        const auto key = note.getIntValue();
        const auto start = note.fromFirstOccurrenceOf ("@", false, false).getDoubleValue();
        const auto length = note.fromFirstOccurrenceOf ("+", false, false).getDoubleValue();
        notes.addEvent (juce::MidiMessage::noteOn (1, key, juce::uint8{ 100 }), juce::roundToInt (start * rate));
        notes.addEvent (juce::MidiMessage::noteOff (1, key), juce::roundToInt ((start + length) * rate));
    }
    return notes;
}

/** The command line after the plug-in: options, each with the word that follows it unless it is a flag. */
class Options
{
public:
    explicit Options (const juce::StringArray& words)
    {
        const juce::StringArray flags{ "--info", "--list", "--mono" };
        const juce::StringArray valued{
            "--state", "--set",  "--in",   "--out",  "--tempo",   "--signature", "--start",
            "--block", "--rate", "--tail", "--save", "--picture", "--wait",      "--notes"
        };
        for (int i = 0; i < words.size(); ++i)
        {
            const auto name = words[i];
            // Checked before anything is taken as a value. The word after an option with a value
            // is not checked, so it may begin with a dash, as a negative number does.
            if (! flags.contains (name) && ! valued.contains (name))
                throw Failure{ "Unknown option " + name + "\n" + usage };
            if (valued.contains (name) && i + 1 == words.size())
                throw Failure{ name + " needs a value." };
            // Pairs stay in the order given, repeated ones included, which lets several --set act
            // one after another. A flag is kept with an empty value, so that has() finds it. The
            // increment skips the word used as a value.
            given.emplace_back (name, flags.contains (name) ? juce::String() : words[++i]);
        }
    }

    juce::StringArray all (const juce::String& name) const
    {
        juce::StringArray values;
        for (const auto& [option, value] : given)
            if (option == name)
                values.add (value);
        return values;
    }

    bool has (const juce::String& name) const { return ! all (name).isEmpty(); }
    // The first one counts when an option is repeated; an option that wasn't given yields an empty
    // text.
    juce::String text (const juce::String& name) const { return all (name)[0]; }
    juce::File file (const juce::String& name) const { return fileNamed (text (name)); }
    double number (const juce::String& name, double standard) const
    {
        // The standard stands in for a missing option, not for a bad number: text that doesn't
        // begin with a number reads as 0.
        return has (name) ? text (name).getDoubleValue() : standard;
    }

private:
    std::vector<std::pair<juce::String, juce::String>> given;
};

// Sets channels, transport and block size before any sound is played. The plug-in was already
// prepared in run, but setChannels releases it, and the sound's rate may differ, so it is prepared
// once more here.
void render (HostedPlugin& plugin, const Options& options)
{
    auto rate = options.number ("--rate", 0.0);
    // From here on `rate` is the rate of the sound in memory, which the transport, the notes, the
    // tail and the written file all use.
    const auto sound = readSound (options.file ("--in"), rate);
    const auto inputs = sound.getNumChannels();
    const auto outputs = options.has ("--mono") ? 1 : 2;
    if (! plugin.setChannels (inputs, outputs))
        throw Failure{ "The plug-in refuses " + juce::String (inputs) + " channels in and " + juce::String (outputs)
                       + " out." };

    plugin.transport.bpm = options.number ("--tempo", 120.0);
    if (options.has ("--signature"))
    {
        const auto signature = options.text ("--signature");
        // "6/8" gives 6 and 8. A part that is missing or unreadable reads as 0 and is raised to 1,
        // because the transport divides by the denominator and by the length of a bar; "3" alone
        // becomes 3/1.
        plugin.transport.signature = { juce::jmax (1, signature.getIntValue()),
                                       juce::jmax (1,
                                                   signature.fromFirstOccurrenceOf ("/", false, false).getIntValue()) };
    }
    plugin.transport.sample = juce::roundToInt (options.number ("--start", 0.0) * rate);
    // At least 1, as process steps through the sound by this number.
    plugin.prepare (rate, juce::jmax (1, static_cast<int> (options.number ("--block", 512.0))));

    const auto length = sound.getNumSamples() + juce::roundToInt (options.number ("--tail", 0.0) * rate);
    // The plug-in writes its output over its input, so the buffer needs the larger of both counts:
    // a mono file played to stereo takes two channels. Clearing it gives silence to the second
    // channel and to the tail, which the copy below doesn't reach.
    juce::AudioBuffer<float> audio (juce::jmax (inputs, outputs), length);
    audio.clear();
    for (int channel = 0; channel < inputs; ++channel)
        audio.copyFrom (channel, 0, sound, channel, 0, sound.getNumSamples());

    auto midi = notesIn (options.text ("--notes"), rate);
    const auto begun = juce::Time::getMillisecondCounterHiRes();
    plugin.process (audio, midi);
    const auto took = (juce::Time::getMillisecondCounterHiRes() - begun) / 1000.0;

    // Points into `audio` without a copy and shows just the output channels. With --mono and a
    // stereo file, the second channel stays out of the file and of the peak.
    const juce::AudioBuffer<float> heard (audio.getArrayOfWritePointers(), outputs, length);
    writeSound (options.file ("--out"), heard, rate);
    const auto seconds = length / rate;
    std::cout << "rendered " << seconds << " s in " << took << " s ("
              << juce::roundToInt (seconds / juce::jmax (took, 1e-6)) << " times as fast as it plays), peak "
              << heard.getMagnitude (0, length) << "\n";
}

void setParameter (HostedPlugin& plugin, const juce::String& assignment)
{
    // Split at the last "=", so that a name may contain one: "A=B=0.5" sets "A=B" to 0.5.
    const auto name = assignment.upToLastOccurrenceOf ("=", false, false);
    auto* parameter = plugin.parameter (name);
    if (parameter == nullptr)
        throw Failure{ "There is no parameter \"" + name + "\"; --list shows all." };
    parameter->setValue (assignment.fromLastOccurrenceOf ("=", false, false).getFloatValue());
}

void savePicture (HostedPlugin& plugin, const juce::File& file, int wait)
{
    // Taken before the file is opened, so a failure here leaves an older picture as it was.
    const auto picture = plugin.pictureOfEditor (wait);
    if (picture.isNull())
        throw Failure{ "No picture: is there a display?" };
    if (! juce::PNGImageFormat().writeImageToStream (picture, *openAnew (file)))
        throw Failure{ "Can't write " + file.getFullPathName() };
}

void printInfo (juce::AudioPluginInstance& instance)
{
    const auto description = instance.getPluginDescription();
    std::cout << "name: " << description.descriptiveName << "\nmaker: " << description.manufacturerName
              << "\nformat: " << description.pluginFormatName << "\nversion: " << description.version
              << "\nid: " << juce::String::toHexString (description.uniqueId)
              << "\nprograms: " << instance.getNumPrograms() << "\nlatency: " << instance.getLatencySamples()
              << "\nMIDI:" << (instance.acceptsMidi() ? " in" : "") << (instance.producesMidi() ? " out" : "") << "\n";
}

void run (const juce::StringArray& words)
{
    // The plug-in must come first; an option in its place brings up the usage, as no words do.
    if (words.isEmpty() || words[0].startsWith ("-"))
        throw Failure{ usage };
    auto rest = words;
    rest.remove (0);
    const Options options (rest);
    // True when one is given without the other.
    if (options.has ("--in") != options.has ("--out"))
        throw Failure{ "--in and --out belong together." };

    juce::String error;
    const auto plugin = HostedPlugin::load (fileNamed (words[0]), error);
    if (plugin == nullptr)
        throw Failure{ error };
    // Makes the plug-in ready for runs without --in, where render doesn't prepare it; --picture
    // plays silence through it.
    plugin->prepare (48000.0, 512);

    if (options.has ("--state"))
    {
        juce::MemoryBlock state;
        if (! options.file ("--state").loadFileAsData (state))
            throw Failure{ "Can't read the state." };
        plugin->instance().setStateInformation (state.getData(), static_cast<int> (state.getSize()));
    }
    // After the state, so that these values win over the restored ones, and before the sound, so
    // that they are heard from its start.
    for (const auto& assignment : options.all ("--set"))
        setParameter (*plugin, assignment);

    if (options.has ("--in"))
        render (*plugin, options);

    // Comes after rendering, so changes that the plug-in made to its state while playing are saved
    // too.
    if (options.has ("--save"))
    {
        juce::MemoryBlock state;
        plugin->instance().getStateInformation (state);
        if (! openAnew (options.file ("--save"))->write (state.getData(), state.getSize()))
            throw Failure{ "Can't write the state." };
    }
    if (options.has ("--picture"))
        savePicture (*plugin, options.file ("--picture"), static_cast<int> (options.number ("--wait", 2000.0)));
    if (options.has ("--info"))
        printInfo (plugin->instance());
    if (options.has ("--list"))
    {
        int index = 0;
        // The index counts this filtered list, so it can differ from the plug-in's own numbering.
        for (auto* parameter : plugin->parameters())
            std::cout << index++ << "\t" << parameter->getName (1024) << "\t" << parameter->getValue() << "\t"
                      << parameter->getCurrentValueAsText() << "\n";
    }
}
} // namespace

int main (int count, char** values)
{
    // Made before toolMain starts the framework and destroyed after it has ended. The display
    // isn't checked here, since rendering and printing can do without one.
    const WindowManagerAtoms atoms;
    return toolMain (count, values, run);
}
