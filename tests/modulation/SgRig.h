/*
 * Plays a small graph of nodes slice by slice. Nodes and parameters are added first; build() then
 * makes one root processor for each parameter and lets the roots construct the tree, and plan()
 * hands an emptied order to the roots. play() builds and plans when that is due, otherwise starts
 * the slice on the processors already in order, and then runs the roots. A parameter added after a
 * build has no root until the next build().
 */
#pragma once

#include "modulation/SG_Processor.h"
#include "modulation/SG_Sync.h"

/** Master nodes on two levels with effect parameters that follow them, played slice by slice as the chain does it. */
struct SgRig
{
    std::vector<std::unique_ptr<SG>> nodes;
    std::vector<std::unique_ptr<SG>> parameters;
    std::vector<std::unique_ptr<SG_Processor>> processors, roots;
    std::vector<SG_Processor*> order;
    std::vector<bool> activeEffects{ true };
    std::vector<int> colours = std::vector<int> (8, 0);
    SG_EDITOR_SGC_FOR_GUI_UPDATE update;
    SG_Address open;
    SliceContext::Triggers triggers;
    SliceContext context;
    std::array<float, sliceSamples> left{}, right{};
    bool dirty = true;
    bool tempoChanged = false;
    bool readAhead = false;
    std::uint32_t slices = 0;

    SG& add (int mode, int level = 0)
    {
        auto& record = nodes.emplace_back (std::make_unique<SG>())->SG_PROPS;
        record.SG_MODE = mode;
        record.ID_LV = level;
        /* The ID is the index in nodes, counted across the levels: after two nodes on level 0, the
           first on level 1 gets 2. */
        record.ID_SG = static_cast<int> (nodes.size()) - 1;
        return *nodes.back();
    }

    /** A node that stands at a value and drives a component of another. */
    SG& drive (SG& node, std::size_t component, float value)
    {
        /* add() may move the vector's storage, but the nodes sit behind pointers, so the reference
           to node stays valid. */
        auto& driver = add (sgMode::follow, node.SG_PROPS.ID_LV);
        driver.SG_PROPS.SG_GUI_POS_CURRENT_IN = value;
        node.SG_PROPS.SGC_P[component] = driver.SG_PROPS.ID_SG;
        return driver;
    }

    SG& addParameterOf (const SG& parent)
    {
        auto& parameter = *parameters.emplace_back (std::make_unique<SG>());
        parameter.SG_PROPS.SG_MODE = sgMode::follow;
        parameter.SG_PROPS.ID_LV = -1;
        follow (parameter, parent);
        return parameter;
    }

    static void follow (SG& node, const SG& parent)
    {
        node.SG_PROPS.CONNECTED_TO_PARENT_LV = parent.SG_PROPS.ID_LV;
        node.SG_PROPS.CONNECTED_TO_PARENT_SG = parent.SG_PROPS.ID_SG;
    }

    void build()
    {
        /* The order holds bare pointers to processors, so it has to be emptied together with them. */
        order.clear();
        processors.clear();
        roots.clear();
        SG_Build tree{ nodes, processors, colours };
        for (auto& p : parameters)
            roots.push_back (std::make_unique<SG_Processor> (*p));
        for (auto& root : roots)
            root->SG_Process_node_construct (tree);
        dirty = true;
    }

    SG_Processor& processorOf (const SG& node)
    {
        if (roots.empty())
            build();
        for (auto* list : { &roots, &processors })
            for (auto& p : *list)
                if (&p->node() == &node)
                    return *p;
        throw std::logic_error ("the node has no processor");
    }

    /** Returns whether any parameter has to run. */
    bool plan (bool forced = false)
    {
        order.clear();
        SG_Plan p{ order, context.sampleRate, context.barSeconds, dirty, tempoChanged, forced, activeEffects };
        bool anyRuns = false;
        /* The |= does not short-circuit, so the roots after the first one that runs are planned
           too. */
        for (auto& root : roots)
            anyRuns |= root->SG_Process_node_Pre_Process_Init (p);
        return anyRuns;
    }

    /** Plays a slice, then moves the song on. */
    void play (int count = sliceSamples)
    {
        if (roots.empty())
            build();

        context.count = count;
        context.triggers = &triggers;
        triggers.clear();
        if (dirty || tempoChanged)
            plan();
        else
            for (auto* p : order)
                p->startSlice();

        SG_Slice slice{ context, ++slices, left.data(), right.data(), update, open, dirty, tempoChanged, readAhead };
        for (auto& root : roots)
            root->SG_Process_node_Process (slice);
        /* The flags fall only after the roots have run, because the slice is made from them. */
        dirty = tempoChanged = false;
        /* The position counts quarter notes: 480 samples at 120 bpm and 48000 Hz move it by 480 *
           120 / 60 / 48000 = 0.02. */
        if (context.playing)
            context.ppqPosition += count * context.bpm / 60.0 / context.sampleRate;
    }

    void setTempo (double bpm, int numerator = 4)
    {
        context.bpm = bpm;
        context.numerator = numerator;
        /* Four beats at 120 bpm last 2 seconds, three last 1.5. */
        context.barSeconds = numerator * 60.0 / bpm;
        tempoChanged = true;
    }

    void jumpTo (double ppq)
    {
        context.ppqPosition = ppq;
        for (auto& node : nodes)
            node->SG_PROPS.SG_RESYNC = true;
    }
};
