#include "modulation/FactoryShapes.h"
#include "tests/modulation/SgRig.h"
#include "tools/common/FrameTime.h"

/** What the shapes that move the controls cost: 56 master nodes, each followed by one parameter, in slices as the
    engine plays them. */
namespace
{
constexpr int numNodes = 56;

enum class Load
{
    resting,
    playing,  // a third of the nodes plays a drawn shape in bars
    morphing, // and moves between two of them
    combined  // the third that plays also crossfades with one that rests
};

void play (benchmark::State& state, Load load)
{
    SgRig rig;
    rig.context.sampleRate = 48000.0;
    auto& knob = rig.add (sgMode::follow);
    knob.SG_PROPS.SG_GUI_POS_CURRENT_IN = 0.5f;
    SG* sweep = nullptr;

    while (rig.nodes.size() < numNodes)
    {
        const auto i = static_cast<int> (rig.nodes.size());
        const auto plays = load != Load::resting && i % 3 == 0;
        auto& node = rig.add (plays ? sgMode::play : sgMode::follow);
        rig.addParameterOf (node);
        if (! plays)
            continue;

        node.SG_PROPS.setComponent (sgc::sync, static_cast<float> (syncStep::bar) / syncStep::last);
        node.SG_PROPS.setComponent (sgc::rate, static_cast<float> (i % 25) / 24.0f);
        node.SG_LFO_SHAPE.front().segments.clear();
        _fill_factory_shape (node.SG_LFO_SHAPE.front(), i / 3 % factoryShapeCount);
        if (load == Load::morphing)
        {
            node.SG_LFO_SHAPE.push_back (PAXE_SHAPE_Store::ramp());
            if (sweep != nullptr)
                node.SG_PROPS.SGC_P[sgc::morph] = sweep->SG_PROPS.ID_SG;
            else
                sweep = &node;
        }
        if (load == Load::combined)
        {
            node.SG_PROPS.SGC_P[sgc::other] = knob.SG_PROPS.ID_SG;
            node.SG_PROPS.setComponent (sgc::proc, static_cast<float> (procStep::crossFade) / procStep::last);
        }
        node.Update_Morph();
    }

    for (int i = 0; i < 100; ++i)
        rig.play();
    rig.plan(); // what came to rest sleeps from now on

    for (auto _ : state)
        rig.play();
    showFrameTime (state, sliceSamples);
}

BENCHMARK_CAPTURE (play, resting, Load::resting);
BENCHMARK_CAPTURE (play, playing, Load::playing);
BENCHMARK_CAPTURE (play, morphing, Load::morphing);
BENCHMARK_CAPTURE (play, combined, Load::combined);
} // namespace

BENCHMARK_MAIN();
