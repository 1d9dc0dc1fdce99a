/*
 * Checks the parameters that the chain offers to a host: their names, list entries and texts, and
 * how the host and MIDI move them. A value set on a parameter reaches its control only with
 * HOST_PARAM_update_from_host, so the tests set or send first, update, then look at the control.
 * The last test stores a MIDI map in a file and reads it back, also from damaged content.
 */
#include "tests/chain/ChainRunner.h"

#include <gtest/gtest.h>
#include <set>

namespace
{
/** What the host gets of a control with this label, unit and default. */
std::unique_ptr<PAXE_HOST_PARAM> recordOf (Engine_FX_Chain& chain, const char* label, int unit = 7, float start = 0.0f)
{
    // Lives only during this call, so use just the record's own name and list afterwards, not its
    // link to the control. The record is not added to the chain's parameters either.
    SG control;
    control.SG_PROPS.SG_FINAL_LABEL = label;
    control.SG_PROPS.SG_VPG[PAXE_VPG_VST] = 0;
    control.SG_PROPS.SG_UNIT = unit;
    control.SG_PROPS.SG_GUI_POS_DEFAULT = start;
    return chain.HOST_PARAM_get_HOST_PARAM_from_MASTER_SG (control);
}

// The fixture is itself a runner, so each test starts with its own chain and built-in structure.
struct HostParameters : testing::Test, ChainRunner
{
    PAXE_HOST_PARAM& param (const juce::String& name)
    {
        for (auto& record : chain.host_params)
            if (record->name == name)
                return *record;
        // Ends the test with the missing name in the message, as there is no record to refer to.
        throw std::runtime_error (name.toStdString());
    }

    /** A message that reaches the chain with its next slice. */
    void send (const juce::MidiMessage& message)
    {
        // The event sits at the first sample of 64 silent ones. Clearing the buffer again keeps
        // the message out of whatever is played next.
        midi.clear();
        midi.addEvent (message, 0);
        Stereo silence{ std::vector<float> (64), std::vector<float> (64) };
        play (silence);
        midi.clear();
        chain.HOST_PARAM_update_from_host (false, true);
    }
};
} // namespace

TEST_F (HostParameters, AreNamedAfterTheirLabels)
{
    struct Case
    {
        const char *label, *name;
    };
    // The caption ends at the colon, but a NAME_ mark in either case replaces it. Semicolons
    // become one space. Leading plus signs go, or a single leading star; in +*MIX the star stays
    // and the m after it is small. Only the first minus after a semicolon is dropped, hence X Y
    // -z.
    constexpr Case cases[]{ { "+LFO;-RATE:A", "Lfo Rate" }, { "*MIX:NAME_dry/WET:X", "Dry/wet" },
                            { "BAND;;GAIN", "Band Gain" },  { "++MIX:A", "Mix" },
                            { "+*MIX:A", "*mix" },          { "X;-Y;-Z", "X Y -z" },
                            { "ALL OF IT", "All Of It" },   { "A:name_b c:D", "B C" } };
    Engine_FX_Chain empty;
    for (const auto& [label, name] : cases)
        EXPECT_EQ (recordOf (empty, label)->name, name) << label;

    // The name is what projects find a parameter by: never empty, never twice.
    EXPECT_TRUE (recordOf (empty, ":MARKS").get()->name.isNotEmpty());
    // Names are compared with those in host_params, so the first Mix has to be put there before
    // the second one gets a number.
    empty.host_params.push_back (recordOf (empty, "MIX"));
    EXPECT_EQ (recordOf (empty, "MIX")->name, "Mix 2");
}

TEST_F (HostParameters, ListsOfferWhatTheirUnitNames)
{
    struct Case
    {
        int unit, count;
        float start;
        int item;
    };
    // The default picks the entry nearest to start * (count - 1): 0.5 * 1 rounds up to 1, 0.49 to
    // 0, and 0.3 * 10 is 3. Units with a count of 0 get no list parameter.
    constexpr Case cases[]{ { 11, 2, 0.5f, 1 },  { 11, 2, 0.49f, 0 }, { 25, 11, 0.3f, 3 }, { 50, 38, 1.0f, 37 },
                            { 105, 0, 0.0f, 0 }, { 51, 0, 0.0f, 0 },  { 0, 0, 0.0f, 0 },   { 10105, 0, 0.0f, 0 } };
    for (const auto& [unit, count, start, item] : cases)
    {
        const auto record = recordOf (chain, "X", unit, start);
        EXPECT_EQ (record->choice_count, count) << unit;
        ASSERT_EQ (record->choice_param != nullptr, count > 0) << unit;
        if (count > 0)
        {
            EXPECT_EQ (record->choice_param->getIndex(), item) << unit;
        }
    }
}

TEST_F (HostParameters, WhatTheyShowCanBeTyped)
{
    ASSERT_EQ (chain.host_params.size(), 37u);
    std::set<juce::String> names;
    for (const auto& record : chain.host_params)
    {
        EXPECT_TRUE (names.insert (record->name).second) << record->name;
        if (record->is_choice)
        {
            // A set drops doubles, so equal sizes mean distinct entries. Two equal ones couldn't
            // be told apart when typed.
            EXPECT_EQ (
                std::set<juce::String> (record->choice_param->choices.begin(), record->choice_param->choices.end())
                    .size(),
                static_cast<size_t> (record->choice_count))
                << record->name << " has an entry twice";
        }
        for (int i = 0; i <= 500; ++i)
        {
            const auto shown = record->param->getText (static_cast<float> (i) / 500.0f, 1024);
            ASSERT_TRUE (shown.isNotEmpty()) << record->name;
            // Compares texts, not values: several positions may show the same text, and typing it
            // can lead back to just one of them.
            ASSERT_EQ (record->param->getText (record->param->getValueForText (shown), 1024), shown) << record->name;
        }
    }
    for (const auto* name : { "Dirt", "Scale" })
    {
        auto& parameter = *param (name).param;
        // Set away from zero, so that a fallback to 0 would be noticed.
        parameter.setValue (1.0f);
        EXPECT_EQ (parameter.getValueForText ("no number"), 1.0f) << "nonsense moves nothing";
    }
}

TEST_F (HostParameters, MoveTheirControls)
{
    for (auto& record : chain.host_params)
        record->param->setValue (1.0f);
    chain.HOST_PARAM_update_from_host (false, true);
    for (const auto& record : chain.host_params)
        EXPECT_EQ (control (record->name.toStdString())->SG_PROPS.SG_GUI_POS_CURRENT_IN, 1.0f) << record->name;
    EXPECT_EQ (chain.get_CALYTH_Scale(), 0x1fff);
    EXPECT_EQ (chain.getRootNote(), 127);

    // 38 entries lie at steps of 1/37, so this is the entry with index 21.
    param ("Scale").param->setValue (21.0f / 37.0f);
    chain.HOST_PARAM_update_from_host (false, true);
    EXPECT_EQ (chain.get_CALYTH_Scale(), 0x1ab5);
}

//======================================================================================================================

TEST_F (HostParameters, LearnFromControllersAndFollowThem)
{
    // The message elsewhere differs from the learnt one in its channel or, in the second case, in
    // its controller number; it must leave the parameter alone.
    struct Case
    {
        juce::MidiMessage learnt, sent, elsewhere;
        float value;
    };
    using M = juce::MidiMessage;
    // Controller value 64 has to give 0.5 and 127 has to give 1. A plain 64 / 127 would be 0.504,
    // outside the tolerance. The pitch wheel is divided by 16384.
    const Case cases[]{
        { M::controllerEvent (3, 21, 5), M::controllerEvent (3, 21, 64), M::controllerEvent (4, 21, 9), 0.5f },
        { M::controllerEvent (3, 22, 5), M::controllerEvent (3, 22, 127), M::controllerEvent (3, 21, 9), 1.0f },
        { M::pitchWheel (16, 0), M::pitchWheel (16, 4097), M::pitchWheel (1, 0), 4097.0f / 16384.0f },
        { M::channelPressureChange (1, 9), M::channelPressureChange (1, 127), M::channelPressureChange (2, 0), 1.0f }
    };
    auto& dirt = param ("Dirt");
    for (const auto& each : cases)
    {
        chain.midi.learn_host_param = control ("Dirt")->SG_PROPS.hostParamIndex;
        // In MIDI this is a controller message as well, number 123, so learning has to pass over
        // it and keep waiting.
        send (M::allNotesOff (3)); // as hosts do when the song stops
        EXPECT_NE (chain.midi.learn_host_param, -1);
        send (each.learnt);
        // Still one row in the later rounds: a newly learnt controller replaces the old one of the
        // same parameter.
        ASSERT_EQ (chain.midi.map.size(), 1u);
        EXPECT_EQ (chain.midi.learn_host_param, -1);

        send (each.sent);
        EXPECT_NEAR (dirt.param->getValue(), each.value, 1e-4f);
        EXPECT_NEAR (control ("Dirt")->SG_PROPS.SG_GUI_POS_CURRENT_IN, each.value, 1e-4f);
        EXPECT_EQ (dirt.last_host_change_ms, 0u) << "the next preset may move it again";
        send (each.elsewhere);
        EXPECT_NEAR (dirt.param->getValue(), each.value, 1e-4f) << "another channel";
    }

    // A list steps through its entries.
    auto& scale = param ("Scale");
    chain.setMidiBinding (control ("Scale")->SG_PROPS.hostParamIndex, 5, 7);
    send (M::controllerEvent (5, 7, 127));
    EXPECT_EQ (scale.choice_param->getIndex(), 37);
    // 73 lies at about 0.57 of the range, and 0.57 * 37 is about 21.
    send (M::controllerEvent (5, 7, 73));
    EXPECT_EQ (scale.choice_param->getIndex(), 21);
}

TEST_F (HostParameters, MidiMapSurvivesInAFile)
{
    const auto file = juce::File::getSpecialLocation (juce::File::userHomeDirectory).getChildFile ("map.dat");
    // Each row is channel, controller and parameter index. The channels 1 and 16 and the index 36,
    // the last of the 37 parameters, are the ends of what is allowed.
    const MidiMap map{ { 1, 7, 0 },
                       { 16, MIDIMAP_Structure::pitchBend, 5 },
                       { 2, MIDIMAP_Structure::channelPressure, 36 } };
    ASSERT_TRUE (Engine_FX_Chain::saveMIDIMappingToFile (map, file));
    // A count and three rows of three numbers, four bytes each: 4 + 3 * 12 = 40.
    EXPECT_EQ (file.getSize(), 40);

    chain.midi.user_default = Engine_FX_Chain::loadMIDIMappingFromFile (file);
    // Makes the user's default the map in use; until then the loaded rows have no effect on the
    // controls.
    chain.set_MIDIAUTO_ON (true, false);
    ASSERT_EQ (chain.midi.map.size(), 3u);
    EXPECT_EQ (chain.midi.map[1].controller, MIDIMAP_Structure::pitchBend);
    EXPECT_EQ (chain.host_params[5]->control->SG_PROPS.SG_MIDIMAP_CH, 16);

    // Whatever a file claims: only rows that are there and make sense.
    const auto load = [&] (std::initializer_list<int> numbers)
    {
        // The first number is the count that the file claims, the others are its rows.
        juce::MemoryOutputStream out;
        for (const auto number : numbers)
            out.writeInt (number);
        file.replaceWithData (out.getData(), out.getDataSize());
        return Engine_FX_Chain::loadMIDIMappingFromFile (file).size();
    };
    // The claimed count is far beyond the single row that follows, so reading has to stop at the
    // end of the data.
    EXPECT_EQ (load ({ 2'000'000'000, 1, 7, 0 }), 1u);
    // Four complete rows, each with one number out of range: channel 0, channel 17, controller 0
    // and parameter -1.
    EXPECT_EQ (load ({ 4, 0, 7, 0, 17, 7, 0, 1, 0, 0, 1, 7, -1 }), 0u);
    EXPECT_EQ (load ({ -5 }), 0u);
    // Two bytes are too short even for the count.
    file.replaceWithText ("ab");
    EXPECT_TRUE (Engine_FX_Chain::loadMIDIMappingFromFile (file).empty());
    file.deleteFile();
    EXPECT_TRUE (Engine_FX_Chain::loadMIDIMappingFromFile (file).empty());
}
