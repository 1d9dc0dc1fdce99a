#include "editor/sgeditor/EditedNode.h"

#include "editor/sgeditor/LevelColour.h"

const PAXE_SHAPE_Store& EditedNode::shape (int index) const
{
    static const auto none = PAXE_SHAPE_Store::ramp();
    return juce::isPositiveAndBelow (index, count()) ? sg.SG_LFO_SHAPE[static_cast<size_t> (index)] : none;
}

juce::String EditedNode::name() const
{
    return juce::String::fromUTF8 (sg.SG_PROPS.SG_FINAL_LABEL.c_str())
        .trimCharactersAtStart ("+*")
        .upToFirstOccurrenceOf (":", false, false);
}

juce::Colour EditedNode::accent() const
{
    const juce::Colour line (sg.SG_PROPS.SG_COLOR_[4]);
    return line.isTransparent() ? juce::Colour (_get_Level_Color (sg.SG_PROPS.SG_COLOR_DEFAULT))
                                : line.withAlpha (1.0f);
}

bool EditedNode::hasMark (const char* mark) const { return sg.SG_PROPS.SG_FINAL_LABEL.contains (mark); }

EditedNode::Stand EditedNode::stand() const { return { address.level, address.index, sound, count() }; }

EditedNode::News EditedNode::take (shapeMessage::NodeOpened& m)
{
    const auto isNew = ! isOpen() || m.sound != sound;
    if (! isNew && m.lastEdit != edits)
    {
        behind = true;
        return News::nothing;
    }
    sg = std::move (m.node);
    const auto& props = sg.SG_PROPS;
    if (isNew)
        resumed = ! isOpen() && left.level >= 0 && left.names (sg);
    address = { props.ID_RK, props.ID_LV, props.ID_SG };
    sound = m.sound;
    scale = m.scale;
    rootNote = m.rootNote;
    split = m.split;
    canRestore = m.canRestore;
    behind = false;
    return isNew ? News::opened : News::changed;
}

bool EditedNode::take (shapeMessage::ShapeChanged& m)
{
    if (! isOpen() || ! m.node.names (sg) || ! juce::isPositiveAndBelow (m.shape, count()) || m.lastEdit != edits)
        return false;
    sg.SG_LFO_SHAPE[static_cast<size_t> (m.shape)] = std::move (m.content);
    return true;
}

void EditedNode::askAgain()
{
    behind = false;
    send (shapeMessage::RequestNode{});
}
