/*
 * Writes one curve to a file as a binary XML document and reads it back; the clipboard is just
 * another such file in the shapes folder. A file that cannot be read, decoded or recognised by its
 * root tag gives an empty optional.
 */
#include "modulation/SG.h"
#include "tables/SafeFile.h"
#include "tables/SafeXml.h"
#include "tables/UserFolders.h"

#include <juce_audio_processors/juce_audio_processors.h>

bool SG::Save_Shape_to_Path (const juce::File& file, const PAXE_SHAPE_Store& shape)
{
    juce::XmlElement document ("OneShape");
    fill_XML_LFO_SHAPE (document, shape, "Shape");
    // Without a child there is no curve to store, so it stops before an existing file is touched.
    if (document.getFirstChildElement() == nullptr)
        return false;

    juce::MemoryBlock data;
    juce::AudioProcessor::copyXmlToBinary (document, data);
    return replaceFileSafely (file, data.getData(), data.getSize());
}

std::optional<PAXE_SHAPE_Store> SG::Load_Current_Shape_from_Path (const juce::File& file)
{
    const auto data = readFile (file, largestDocument);
    const auto document = data ? documentFromBinary (data->getData(), data->getSize()) : nullptr;
    if (document == nullptr || ! document->getTagName().equalsIgnoreCase ("OneShape"))
        return {};
    return load_XML_LFO_SHAPE (document->getFirstChildElement());
}

std::optional<PAXE_SHAPE_Store> SG::Load_Current_Shape_from_Clipboard()
{
    return Load_Current_Shape_from_Path (userFolders::_get_path_QOLT_SHAPES().getChildFile ("Clipboard.xml"));
}
