/*
 * Writes float channels as a WAV or AIFF file through a JUCE writer, and deletes the file if that
 * fails.
 */
#include "classic/SoundFile.h"

namespace
{
bool write (const juce::File& file, std::span<const float* const> channels, std::int64_t length,
            const SoundFormat& format)
{
    auto stream = std::make_unique<juce::FileOutputStream> (file, 16384);
    if (stream->failedToOpen())
        return false;

    juce::WavAudioFormat wav;
    juce::AiffAudioFormat aiff;
    auto& kind = format.isAiff ? static_cast<juce::AudioFormat&> (aiff) : wav;
    const auto numChannels = static_cast<int> (channels.size());
    std::unique_ptr<juce::AudioFormatWriter> writer (kind.createWriterFor (
        stream.get(), format.sampleRate, static_cast<unsigned> (numChannels), format.bits, {}, 0));
    // Without a writer the stream still belongs to this function, which frees it on return.
    if (writer == nullptr)
        return false;
    stream.release(); // the writer owns it now

    const auto isTaken = writer->writeFromFloatArrays (channels.data(), numChannels, static_cast<int> (length));
    writer.reset(); // writes the rest, and doesn't tell whether there was room for it
    // A complete file has a header too, so it is larger than its samples: 1000 frames of 2
    // channels at 24 bits are 6000 bytes. The size counts only after the writer is gone.
    return isTaken && file.getSize() > length * numChannels * format.bits / 8;
}
} // namespace

bool writeSoundFile (const juce::File& file, std::span<const float* const> channels, std::int64_t length,
                     const SoundFormat& format)
{
    if (write (file, channels, length, format))
        return true;
    file.deleteFile();
    return false;
}
