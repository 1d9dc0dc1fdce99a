// calyth_structure TABLE FONT DOCUMENT PICTURE: makes the structure document and the main view's background.

#include "BackgroundPicture.h"
#include "StructureDocument.h"

#include <iostream>
#include <juce_events/juce_events.h>

namespace
{
constexpr int pictureWidth = 4000;

juce::Typeface::Ptr loadTypeface (const juce::File& file)
{
    juce::MemoryBlock data;
    if (! file.loadFileAsData (data))
        throw std::runtime_error (file.getFullPathName().toStdString() + ": can't be read");
    return juce::Typeface::createSystemTypefaceFor (data.getData(), data.getSize());
}

void writePicture (const juce::Image& picture, const juce::File& file)
{
    file.deleteFile();
    juce::FileOutputStream stream (file);
    if (! stream.openedOk() || ! juce::PNGImageFormat().writeImageToStream (picture, stream))
        throw std::runtime_error (file.getFullPathName().toStdString() + ": can't be written");
}

void run (const juce::StringArray& arguments)
{
    if (arguments.size() != 4)
        throw std::runtime_error ("usage: calyth_structure TABLE FONT DOCUMENT PICTURE");

    const auto file = [&] (int i) { return juce::File::getCurrentWorkingDirectory().getChildFile (arguments[i]); };
    const auto table = StructureTable::read (arguments[0].toStdString());

    if (! file (2).replaceWithText (toEmbeddedText (*makeStructureDocument (table))))
        throw std::runtime_error (arguments[2].toStdString() + ": can't be written");
    writePicture (makeBackgroundPicture (table, pictureWidth, loadTypeface (file (1))), file (3));
}
} // namespace

int main (int count, char** values)
{
    const juce::ScopedJuceInitialiser_GUI juceLibrary;
    try
    {
        run (juce::StringArray (values + 1, count - 1));
        return 0;
    }
    catch (const std::exception& error)
    {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
