/*
 * Makes the background picture at a requested width from one of two built-in images. Large
 * reductions are halved step by step before a last smooth rescale, and the caller gets an RGB copy
 * of its own.
 */
#include "editor/mainview/BackgroundPicture.h"

#include "chain/StructureData.h"

namespace
{
/** Half the size: each pixel is the mean of four, so that no thin line is lost. */
juce::Image halved (const juce::Image& image)
{
    juce::Image half (image.getFormat(), image.getWidth() / 2, image.getHeight() / 2, false);
    const juce::Image::BitmapData from (image, juce::Image::BitmapData::readOnly);
    juce::Image::BitmapData to (half, juce::Image::BitmapData::writeOnly);
    const auto stride = from.pixelStride;
    for (int y = 0; y < to.height; ++y)
    {
        const auto* upper = from.getLinePointer (2 * y);
        const auto* lower = from.getLinePointer (2 * y + 1);
        auto* out = to.getLinePointer (y);
        // Adding 2 before dividing by 4 rounds to the nearest: 10, 10, 10 and 12 give 11.
        for (int x = 0; x < to.width; ++x, upper += 2 * stride, lower += 2 * stride, out += stride)
            for (int c = 0; c < stride; ++c)
                out[c] = (juce::uint8) ((upper[c] + upper[c + stride] + lower[c] + lower[c + stride] + 2) / 4);
    }
    return half;
}
} // namespace

juce::Image backgroundPicture (int width)
{
    constexpr int smallWidth = 2000;
    const auto& data = width <= smallWidth ? structureData::smallPicture : structureData::picture;
    auto image = juce::ImageCache::getFromMemory (data.data(), (int) data.size());
    if (! image.isValid() || width <= 0)
        return {};

    // Stops below twice the target: 5000 wide for a width of 1100 becomes 2500, then 1250.
    while (image.getWidth() >= 2 * width && image.getHeight() >= 2)
        image = halved (image);
    const auto height = juce::roundToInt ((float) image.getHeight() * (float) width / (float) image.getWidth());
    return image.rescaled (width, juce::jmax (1, height), juce::Graphics::highResamplingQuality)
        .convertedToFormat (juce::Image::RGB)
        .createCopy();
}
