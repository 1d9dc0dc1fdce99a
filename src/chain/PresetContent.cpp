/*
 * Writes a copied chain into a preset's XML, one "PR" child for each node and numbered from 1; an
 * empty chain writes nothing.
 */
#include "chain/PresetContent.h"

#include "modulation/GridSession.h"

void PresetContent::fill_XML_PAXE_PRESET (juce::XmlElement& root, int editorHeight, bool stateForm) const
{
    if (nodes.empty())
        return;

    auto* data = root.createNewChildElement ("Preset_Data");
    data->setAttribute ("SHO", 1);
    if (editorHeight > 0)
        data->setAttribute ("GUIH", editorHeight);
    if (stateForm)
    {
        // With `star` false and the name "*Bass", LP reads "*Bass", just as it does for a starred
        // "Bass"; LPN is what tells the two apart.
        data->setAttribute ("LP", (star ? "*" : "") + name);
        if (! star && name.startsWithChar ('*'))
            data->setAttribute ("LPN", 1); // the name alone, without a mark
        data->setAttribute ("FV", favourite ? 1 : 0);
        data->setAttribute ("MSHCD", grid_value);
    }

    SG node;
    for (const auto& content : nodes)
    {
        node.SG_PROPS = content.props;
        node.SG_LFO_SHAPE = content.shapes;
        completeGridShapes (node.SG_LFO_SHAPE);
        node.store_XML_this_PRESET (*data->createNewChildElement ("PR" + juce::String (content.slot + 1)),
                                    content.hasShape);
    }
}
