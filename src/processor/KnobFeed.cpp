/*
 * Tells the open window what moved, in passes at least 66 ms apart, or 6 ms with fastAnimation. A
 * pass updates either the editor of the opened node or all nodes of the main view. Each node
 * carries flags for what is new and the values sent last; feedNode posts the differences,
 * remembers them and clears the flags. For some passes after the window opened, resendNodes voids
 * the remembered values, so that the next pass sends everything again.
 */
#include "processor/PluginProcessor.h"

namespace
{
constexpr double calmPeriodMs = 66.0;
constexpr double fastPeriodMs = 6.0;
constexpr int fullFeeds = 9;                      // after the window opened, besides the first two
constexpr int inputElement = 4, shapeElement = 5; // of SG_GUI_SHOWS_AS

/** The node whose value the view shows in place of this one's, or null. */
const SG* followedBy (const Engine_FX_Chain& chain, const SG_Record& props)
{
    // Only these kinds can follow another node, and a negative index in either link means that
    // there is none.
    const auto kind = props.SG_GUI_SHOWS_AS;
    if ((kind != 0 && kind != 1 && kind != shapeElement) || props.CONNECTED_TO_CHILD_GUI_FOLLOW_LV < 0
        || props.CONNECTED_TO_CHILD_GUI_FOLLOW_SG < 0)
        return nullptr;
    return chain.get_SG (0, props.CONNECTED_TO_CHILD_GUI_FOLLOW_LV, 0, props.CONNECTED_TO_CHILD_GUI_FOLLOW_SG);
}

/** Sends the shape that the view draws, when it changed. */
bool sendShape (Engine_FX_Chain& chain, const SG& node, int element)
{
    constexpr size_t usualSegments = 64;
    const auto kind = node.SG_PROPS.SG_GUI_SHOWS_AS;
    if (! node.SG_PROPS.SG_MORPH_REBUILD || (kind != shapeElement && kind != inputElement))
        return false;

    auto sent = chain.sparePayload<viewMessage::ElementShape>();
    sent->value.element = element;
    sent->value.shape.segments.reserve (usualSegments);
    sent->value.shape = node.currentMix();
    chain.post (named (std::move (sent)));
    return true;
}

// Empty unless the trail was updated and one of its ends is above 0.001. Glow alone doesn't count.
std::optional<FFX_TRAIL_Struct> trailOf (const SG_Record& props)
{
    const auto isBright = [] (float value) { return value > 0.001f; };
    if (! props.SG_TRAIL_UPDATED
        || (std::none_of (props.SG_TRAIL_IN.begin(), props.SG_TRAIL_IN.end(), isBright)
            && std::none_of (props.SG_TRAIL_OUT.begin(), props.SG_TRAIL_OUT.end(), isBright)))
        return {};
    return FFX_TRAIL_Struct{ props.SG_TRAIL_IN[0], props.SG_TRAIL_OUT[0], props.SG_TRAIL_GLOW[0],
                             props.SG_TRAIL_IN[1], props.SG_TRAIL_OUT[1], props.SG_TRAIL_GLOW[1],
                             props.SG_TRAIL_INDEX, props.trailOn };
}
} // namespace

void PAXEAudioProcessor::Update_Knobs_in_SG_CHAIN()
{
    if (clock.now() - lastKnobFeed < (fastAnimation ? fastPeriodMs : calmPeriodMs))
        return;
    lastKnobFeed = clock.now();

    const auto isOpen = editorOpen.load (std::memory_order_acquire);
    // The exchange stands first so that the mark is cleared with the window closed too. Otherwise
    // old MIDI activity would show up when it opens.
    if (std::exchange (chain.midi.seen, false) && isOpen)
        post ({ .id = command::midiActivity });

    // Nodes that aren't fed keep their flags, so what changed under the opened node goes out when
    // the main view is fed again.
    if (isOpen && chain.openNode.isOpen)
        chain.SG_EDITOR_SGC_Global_Update_to_GUI (false); // it covers the main view
    else if (isOpen)
        for (auto& node : chain.sg_list)
            feedNode (*node);

    // The pass that sees the window open sets the count to 9 and resends. The next ten take it
    // from 9 to -1 and resend too, eleven in all. Nodes were already fed above, so each resend
    // takes effect in the following pass.
    if (isOpen != feedSawEditor)
    {
        feedSawEditor = isOpen;
        fullFeedsLeft = isOpen ? fullFeeds : fullFeedsLeft - 1;
    }
    else if (fullFeedsLeft < 0)
        return;
    else
        --fullFeedsLeft;
    if (isOpen)
        resendNodes();
}

void PAXEAudioProcessor::resendNodes()
{
    for (auto& node : chain.sg_list)
    {
        auto& props = node->SG_PROPS;
        props.SG_ENGINE_UPDATED = true;
        // A rebuild that is already due must survive, as other kinds can have one too; only shape
        // elements get a new one here.
        props.SG_MORPH_REBUILD = props.SG_MORPH_REBUILD || props.SG_GUI_SHOWS_AS == shapeElement;
        // -1 means that nothing was sent yet; feedNode tests the follow value for it.
        props.sentCurrentIn = props.sentCurrentOut = props.sentFollowOut = -1.0f;
    }
}

void PAXEAudioProcessor::feedNode (SG& node)
{
    auto& props = node.SG_PROPS;
    if (std::exchange (props.visibilityChanged, false))
        chain.post (named (viewMessage::ElementVisible{ props.masterIndex, props.isVisible }));

    const auto* followed = followedBy (chain, props);
    // A follower goes on without a flag of its own, because the other node's movement doesn't mark
    // this one.
    if (! props.SG_ENGINE_UPDATED && ! props.SG_TRAIL_UPDATED && ! props.SG_MORPH_REBUILD && followed == nullptr)
        return;

    if (const auto place = props.masterIndex; place >= 0)
    {
        // After a resend the follow value starts again from the current output instead of an old
        // position.
        if (props.sentFollowOut < 0.0f)
            props.SG_GUI_POS_FOLLOW_OUT = props.SG_GUI_POS_CURRENT_OUT;
        // With a trail it's the entry that the index doesn't point at: index 0 reads entry 1,
        // index 1 reads entry 0.
        const auto ownFollow = props.trailOn ? props.SG_TRAIL_OUT[static_cast<size_t> (props.SG_TRAIL_INDEX + 1) % 2]
                                             : props.SG_GUI_POS_FOLLOW_OUT;
        const auto follow = followed != nullptr ? followed->SG_PROPS.SG_GUI_POS_FOLLOW_OUT : ownFollow;

        if (Engine_FX_Chain::tellsOtherValue (props) && props.SG_FINAL_LABEL.view().starts_with ('*'))
            chain.Send_Label_Value_for_this_sg (node, true);

        const auto isNewShape = sendShape (chain, node, place);
        const auto trail = trailOf (props);
        const std::array now{ props.SG_GUI_POS_CURRENT_IN, props.SG_GUI_POS_CURRENT_OUT, follow };
        const std::array sent{ props.sentCurrentIn, props.sentCurrentOut, props.sentFollowOut };
        // A new shape or a trail is reason enough to post, even when the three values stand still.
        // A follower whose values are the same as last time posts nothing.
        if (isNewShape || trail.has_value() || now != sent)
            chain.post (
                named (viewMessage::ElementMoved{ .element = place,
                                                  .gridX = props.SG_GRID_X,
                                                  .gridY = props.SG_GRID_Y,
                                                  .shapes = std::max (1, static_cast<int> (node.SG_LFO_SHAPE.size())),
                                                  .in = now[0],
                                                  .out = now[1],
                                                  .follow = now[2],
                                                  .trail = trail }));
        props.sentCurrentIn = now[0];
        props.sentCurrentOut = now[1];
        props.sentFollowOut = now[2];
    }
    // Also cleared for nodes without a place in the master list, for which nothing but visibility
    // is posted.
    props.SG_ENGINE_UPDATED = props.SG_MORPH_REBUILD = props.SG_TRAIL_UPDATED = false;
}
