// calyth_structure TABLE FONT SOURCE PICTURE: makes the structure document and the main view's background, as a source
// file that defines what chain/StructureData.h declares. The picture is written to a file of its own, too.

#include "../common/ToolMain.h"
#include "BackgroundPicture.h"
#include "StructureDocument.h"

namespace
{
// Of the full picture, in pixels; run() halves it for the small one.
constexpr int pictureWidth = 4000;

juce::Typeface::Ptr loadTypeface (const juce::File& file)
{
    juce::MemoryBlock data;
    if (! file.loadFileAsData (data))
        throw std::runtime_error (file.getFullPathName().toStdString() + ": can't be read");
    return juce::Typeface::createSystemTypefaceFor (data.getData(), data.getSize());
}

// Encodes in memory, so that the same bytes can go into the source and into the picture's own
// file.
juce::MemoryBlock toPng (const juce::Image& picture)
{
    juce::MemoryOutputStream stream;
    juce::PNGImageFormat().writeImageToStream (picture, stream);
    return stream.getMemoryBlock();
}

// Writes the bytes as decimal numbers, 32 to a line: "80,78,". The comma after the last one is
// allowed in C++. The declaration brings type and name, and the compiler counts the elements.
void appendBytes (juce::MemoryOutputStream& source, const char* declaration, const void* data, size_t size)
{
    const auto* bytes = static_cast<const unsigned char*> (data);
    source << "constexpr " << declaration << "[] {";
    for (size_t i = 0; i < size; ++i)
        source << (i % 32 == 0 ? "\n" : "") << static_cast<int> (bytes[i]) << ',';
    source << "\n};\n";
}

/** Leaves an equal file as it is, so that nothing is compiled again for it. */
void write (const juce::File& file, const juce::MemoryBlock& content)
{
    // A file that doesn't exist yet can't be loaded, and so goes on to be written.
    if (juce::MemoryBlock present; file.loadFileAsData (present) && present == content)
        return;

    if (! file.replaceWithData (content.getData(), content.getSize()))
        throw std::runtime_error (file.getFullPathName().toStdString() + ": can't be written");
}

// Everything is made before the first write, so a table or font that can't be read leaves both
// results untouched.
void run (const juce::StringArray& arguments)
{
    if (arguments.size() != 4)
        throw std::runtime_error ("usage: calyth_structure TABLE FONT SOURCE PICTURE");

    const auto file = [&] (int i) { return juce::File::getCurrentWorkingDirectory().getChildFile (arguments[i]); };
    const auto table = StructureTable::read (arguments[0].toStdString());
    const auto typeface = loadTypeface (file (1));
    const auto document = toEmbeddedText (*makeStructureDocument (table));
    const auto picture = toPng (makeBackgroundPicture (table, pictureWidth, typeface));
    // Drawn anew at 2000 pixels instead of being scaled down from the large picture.
    const auto smallPicture = toPng (makeBackgroundPicture (table, pictureWidth / 2, typeface));

    juce::MemoryOutputStream source;
    source << "#include \"chain/StructureData.h\"\n\nnamespace\n{\n";
    // The size leaves out the terminating zero, so sizeof (text) below is the exact length of the
    // document. Base64 is plain ASCII, so every value fits a char.
    appendBytes (source, "char text", document.toRawUTF8(), document.getNumBytesAsUTF8());
    appendBytes (source, "unsigned char png", picture.getData(), picture.getSize());
    appendBytes (source, "unsigned char smallPng", smallPicture.getData(), smallPicture.getSize());
    // The spans and the view follow the arrays in the same source because they take their sizes
    // from them.
    source << "}\n\nconst std::span<const unsigned char> structureData::picture { png };\n"
           << "const std::span<const unsigned char> structureData::smallPicture { smallPng };\n"
           << "const std::string_view structureData::document { text, sizeof (text) };\n";

    write (file (2), source.getMemoryBlock());
    write (file (3), picture);
}
} // namespace

int main (int count, char** values) { return toolMain (count, values, run); }
