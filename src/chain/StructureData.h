#pragma once

#include <span>
#include <string_view>

/** What the build makes of data/structure.txt. */
namespace structureData
{
/** The structure document: Base64 of the framework's binary XML. */
extern const std::string_view document;

/** "PLUGIN_IMAGE_PNG", the picture behind the main view. */
extern const std::span<const unsigned char> picture;

/** The same, half as wide: enough for most windows, and decoded in a quarter of the time. */
extern const std::span<const unsigned char> smallPicture;
} // namespace structureData
