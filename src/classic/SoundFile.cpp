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
    const std::unique_ptr<juce::AudioFormatWriter> writer (kind.createWriterFor (
        stream.get(), format.sampleRate, static_cast<unsigned> (numChannels), format.bits, {}, 0));
    if (writer == nullptr)
        return false;
    stream.release(); // the writer owns it now

    return writer->writeFromFloatArrays (channels.data(), numChannels, static_cast<int> (length)) && writer->flush();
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
