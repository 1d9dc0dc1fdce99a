#include "chain/PresetContent.h"

namespace
{
/** A shape of the grid that the user only looks at is stored like any other. */
void dropGridMarks (std::vector<PAXE_SHAPE_Store>& shapes)
{
    constexpr size_t madeByGrid = 20;
    for (auto& shape : shapes)
        if (shape.eS[madeByGrid] == 1)
            shape.eS[madeByGrid] = 0;
}
} // namespace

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
        data->setAttribute ("LP", (star ? "*" : "") + name);
        data->setAttribute ("FV", favourite ? 1 : 0);
        data->setAttribute ("MSHCD", grid_value);
    }

    SG node;
    for (const auto& content : nodes)
    {
        node.SG_PROPS = content.props;
        node.SG_LFO_SHAPE = content.shapes;
        dropGridMarks (node.SG_LFO_SHAPE);
        node.store_XML_this_PRESET (*data->createNewChildElement ("PR" + juce::String (content.slot + 1)),
                                    content.hasShape);
    }
}
