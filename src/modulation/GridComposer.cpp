/*
 * Turns the cells chosen on up to three levels into one curve by rewriting parameter records and
 * then having them drawn. The entry functions decide which levels count and which cells act as
 * seeds; compose then works in a fixed order: the style takes its category's settings, the
 * variation is locked to the style, a morph loosens part of that, and the pulses are settled
 * before the step values are made. The generators start from cell numbers, except that the kind of
 * an unlocked morph comes from morphStart, so changing the order of draws changes the shapes.
 */
#include "modulation/GridComposer.h"

#include "modulation/GridMorph.h"

using Record = MSH_COMPOSER_SG_DATA;

namespace
{
// The values matter: composerCategory arrives at them by division, and the curve drawing compares
// the category with the same numbers in constants of its own.
enum Category
{
    diverse,
    stairs,
    mediumSmooth,
    simpleSmooth,
    irregular,
    experimental,
    rhythmical,
    gated // and what lies behind it
};

/** The last row of a hive counts as a category of its own here. */
int composerCategory (int style) { return std::max (0, grid::indexOf (style) / (grid::styleRows * grid::columns)); }

/** What the style's number decides besides the record. */
struct StyleDraws
{
    explicit StyleDraws (int style)
    {
        // The order of the draws is part of the result. Moving, adding or skipping one gives the
        // later fields other values for the same style, so all are drawn whatever the category.
        GridRandom random (style);
        smootherDiverse = random.below (2) == 1;
        smoothsStairs = random.below (4) == 1;
        stairSmoothing = random.below (1024);
        const auto medium = random.draw(), shift = random.draw(), simple = random.draw();
        mediumChop = medium.below (17) + 4;
        simpleChop = simple.below (2) + 3;
        shifts = shift.below (40);
    }

    // The curve reads the low byte only: 550 leaves 38, which makes 38 * 17 / 256 = 2 rounds of
    // smoothing, and 850 leaves 82, which makes 5.
    void imposeDiverse (Record& record) const { record.impose (Record::smoothing, smootherDiverse ? 550 : 850); }

    void imposeStairs (Record& record) const
    {
        record.impose (Record::accent, 255);
        record.impose (Record::smoothing, smoothsStairs ? stairSmoothing : 0);
        record.impose (Record::rise, 0);
        // A full plateau holds the level to the end of the pulse. Where jitter shortens it, rise
        // and fall of 0 keep the edges almost upright.
        record.impose (Record::plateau, 255);
        record.impose (Record::fall, 0);

        constexpr int fewestStairs = 3;

        if (record.pulseCount() < fewestStairs)
            record.impose (Record::pulses, fewestStairs);
    }

    bool smootherDiverse, smoothsStairs;
    int stairSmoothing, mediumChop, simpleChop, shifts;
};

void imposeCategory (Record& record, int category, const StyleDraws& draws)
{
    // Read before the switch, so that the cases below choose by the number from before the
    // category's own settings.
    const int pulses = record.pulseCount();

    switch (category)
    {
        case diverse: draws.imposeDiverse (record); break;
        case stairs: draws.imposeStairs (record); break;
        case mediumSmooth:
        case simpleSmooth: break;
        case irregular:
        case experimental: record.impose (Record::smoothing, 0); break;

        case rhythmical:
            record.impose (Record::smoothing, 0);
            // 7 pulses leave a remainder of 1 and so choose 12.
            record.impose (Record::stepTable, std::array{ 16, 12, 8 }[static_cast<size_t> (pulses % 3)]);
            break;

        default:
            record.impose (Record::smoothing, 0);
            record.impose (Record::stepTable, 16);
            record.impose (Record::rise, 0);
            record.impose (Record::plateau, 0);
            record.impose (Record::fall, 165);
            record.impose (Record::mode, record.cell % 256);
            record.impose (Record::accent, 255);
            // Small numbers are raised: 0 and 1 become 15, 2 becomes 14, 3 and 4 become 8 and 9.
            // From 5 on the number stays.
            record.impose (Record::pulses, pulses < 2 ? 15 : pulses == 2 ? 14 : pulses < 5 ? pulses + 5 : pulses);
            break;
    }
}

/** Makes the variation sound like the style: all that the style decides is imposed. */
void lock (Record& record, const Record& style)
{
    for (int i = 0; i < Record::parameterCount; ++i)
    {
        const auto p = static_cast<Record::Parameter> (i);
        record.impose (p, style.effective (p) & 255);
    }

    // Comes after the loop, so that the count in use replaces the low byte written there for the
    // pulses.
    record.impose (Record::pulses, style.pulseCount());
}

// One coin for each parameter from rise to jitterStart decides whether the value imposed by lock
// stays in force or the variation's own returns. The generator starts from the morph's cell, so
// the same morph frees the same parameters. The loop relies on the order of Record::Parameter.
void releaseForMorph (Record& record, int morph)
{
    GridRandom random (morph);

    for (int i = Record::rise; i <= Record::jitterStart; ++i)
        record.use_override[static_cast<size_t> (i)] = random.coin();
}

/** Imposes the number of pulses, from few in the top rows of the grid to many in the bottom ones. */
void imposePulsesOfRow (Record& record, int cell)
{
    const int steps = record.stepCount();
    const int share = steps * (grid::indexOf (cell) / grid::columns);
    // With 16 steps the top row has a share of 0 and gets 1 pulse, and a row exactly halfway down
    // gets 8 + 1 = 9. The cap keeps the pulses from outnumbering the steps.
    record.impose (Record::pulses, share < -24 ? 1 : std::min (share / grid::rows + 1, steps));
}

/** Three cells stand for a flat line, which the morph then works on. */
void flattenAtMarks (Record& record, int morphIndex)
{
    constexpr std::array<std::array<int, 2>, 3> marks{ { { 42, 255 }, { 1032, 128 }, { 1074, 0 } } };

    for (const auto& [index, level] : marks)
        if (morphIndex == index)
        {
            // With both ends equal, scaling the curve squeezes it to one height: 128 puts it at
            // 128 / 255, about 0.5.
            record.impose (Record::bottom, level);
            record.impose (Record::top, level);
        }
}

void changeRecord (int kind, Record& record, GridRandom& random)
{
    const auto draw = [&] (Record::Parameter p, int limit) { record.impose (p, random.below (limit)); };

    switch (kind)
    {
        case 0:
        {
            // The two draws are put in order because a bottom above the top would turn the curve
            // upside down.
            const int a = random.below (255), b = random.below (255);
            record.impose (Record::bottom, std::min (a, b));
            record.impose (Record::top, std::max (a, b));
            break;
        }
        case 1: draw (Record::rise, 255); break;
        case 2: draw (Record::plateau, 223); break;
        case 3:
            draw (Record::jitter, 255);
            draw (Record::jitterStart, 255);
            break;
        case 4: draw (Record::fall, 127); break;
        case 5: draw (Record::accent, 255); break;
        case 6:
            draw (Record::bend, 255);
            draw (Record::mode, 255);
            break;
        default: break;
    }
}

/** With a lock source the morph is the same each time, and `morphStart` counts for nothing. */
PAXE_SHAPE_Store compose (Record& style, Record* variation, int variationCell, int morph, std::optional<int> lockSource,
                          juce::int64 morphStart)
{
    const int category = composerCategory (style.cell);
    const StyleDraws draws (style.cell);

    // The defaults go first, so that the category's settings win over them.
    style.imposeDefaults();
    imposeCategory (style, category, draws);

    const bool isSmooth = category == mediumSmooth || category == simpleSmooth;
    GridCurveFinish finish{ category };

    if (isSmooth)
    {
        finish.chop = category == mediumSmooth ? draws.mediumChop : draws.simpleChop;
        finish.shifts = draws.shifts;
    }

    if (variation == nullptr)
    {
        style.init_Slot_Step_Value_ONE (style.cell);
        return MSH_create_curve_LOCKED_STAR (style, style.cell, finish);
    }

    auto& record = *variation;
    lock (record, style);

    if (morph > 0)
        releaseForMorph (record, morph);

    // These three go back to the variation's own values, or it would repeat the style's rhythm.
    // The stairs' minimum below is then tested against the variation's own count.
    record.use_override[Record::pulses] = record.use_override[Record::rotation] = record.use_override[Record::accent] =
        false;

    if (category == diverse)
        draws.imposeDiverse (record);

    // Stairs are imposed a second time because the coins of releaseForMorph may have freed their
    // rise.
    if (category == stairs)
        draws.imposeStairs (record);
    else
        imposePulsesOfRow (record, lockSource.value_or (variationCell));

    // Made once the pulses and the step table are settled; nothing further down changes either of
    // them.
    record.init_Slot_Step_Value_ONE (variationCell);
    finish.normalise = isSmooth;

    if (morph <= 0 || grid::indexOf (morph) == 0)
        return MSH_create_curve_LOCKED_STAR (record, variationCell, finish);

    flattenAtMarks (record, grid::indexOf (morph));

    grid::MorphRandom random{ GridRandom (morph) };
    GridRandom lockRandom;
    int kind = 0;

    if (lockSource)
    {
        // Kinds from here on are none of those that changeRecord handles, so a locked morph leaves
        // the record's parameters alone. Both generators start from cells, which makes the result
        // repeatable.
        constexpr int firstLockedKind = 34;
        lockRandom.restart (*lockSource);
        // The morph keeps a pointer to this local generator, which therefore has to live until
        // applyMorph is done.
        random.lock = &lockRandom;
        kind = firstLockedKind + random.random.below (grid::morphKinds - firstLockedKind);
    }
    else
    {
        kind = GridRandom (morphStart).below (grid::morphKinds);
    }

    // Has to come before the curve is drawn, since it works on the record. It can also replace the
    // flat levels set above, when kind 0 draws new ones.
    changeRecord (kind, record, random.random);

    if (isSmooth)
    {
        // The first cast makes the whole sum 64 bits wide, so that the multiplication below can't
        // overflow an int.
        const auto sum = static_cast<juce::int64> (grid::indexOf (variationCell)) + grid::indexOf (style.cell)
                         + record.cell + style.cell;
        finish.shifts = GridRandom (sum * 17 + 884).below (40);
    }

    const auto curve = MSH_create_curve_LOCKED_STAR (record, variationCell, finish);

    // Kinds below this limit have had their say through the record; the others reshape the
    // finished curve.
    if (kind < grid::firstPlaybackKind)
        return curve;

    PAXE_SHAPE shape (curve);
    grid::applyMorph (kind, shape, random);
    return PAXE_SHAPE_Store (shape);
}

/** Shows the first half over the whole cycle. */
void keepFirstHalf (PAXE_SHAPE& shape)
{
    // Chopping first puts a segment border at 0.5, so that the copied range ends on one.
    shape.Chop_Segment (0.5f, fast_Bezier::shared());

    if (const auto half = shape.copyOfRange (0.0f, 0.5f))
    {
        shape.insert_shape_STEP_no_repare (*half, 0.0f, 1.0f, false);
        shape.Repare_in_case_lot_of_point_mess();
    }
}
} // namespace

PAXE_SHAPE_Store MSH_create_curve_ORIG_and_STAR (Record& style, Record* variation, int morph, juce::int64 morphStart)
{
    if (composerCategory (style.cell) != experimental)
        return compose (style, variation, variation != nullptr ? variation->cell : 0, morph, {}, morphStart);

    // An experimental style is already a morph: of itself and the cell that lies so much further.
    constexpr int partnerDistance = 17;
    const int partner = style.cell + partnerDistance;

    if (variation == nullptr)
    {
        // The partner supplies the missing record, and the style's own cell serves as morph and as
        // lock source. A style at cell 900 is combined with cell 917.
        Record own (partner);
        return compose (style, &own, partner, style.cell, style.cell, 0);
    }

    // A chosen morph is its own lock source. Without one the style acts as the morph and the
    // variation's cell as the lock, so that the variation still has a say. The start value of 0
    // has no effect in a locked morph.
    return morph != 0 ? compose (style, variation, partner, morph, morph, 0)
                      : compose (style, variation, partner, style.cell, variation->cell, 0);
}

std::optional<PAXE_SHAPE_Store> composeGridShape (const GridRequest& request, juce::int64 morphStart)
{
    const bool hasVariation = grid::indexOf (request.variation) != 0;
    const bool hasMorph = grid::indexOf (request.morph) != 0;

    if (request.level < 0 && hasVariation && hasMorph)
        return std::nullopt;

    const bool isMorph = request.level >= 2 && hasMorph;

    Record style (std::min (request.style, grid::cells - 1)); // a stored number can lie behind the grid
    std::optional<Record> variation;

    // A morph needs a record to work on, so one is made even if the variation stands at the start
    // of its hive. Level 0 shows the style alone.
    if (isMorph || (request.level != 0 && hasVariation))
        variation.emplace (request.variation);

    const int morph = isMorph ? request.morph : 0;
    auto curve = MSH_create_curve_ORIG_and_STAR (style, variation ? &*variation : nullptr, morph, morphStart);

    if (request.repeats <= 0)
        return curve;

    PAXE_SHAPE shape (curve);

    // Each round halves what is left: one shows the first half, two the first quarter, and higher
    // numbers count as two.
    for (int i = 0; i < std::min (request.repeats, 2); ++i)
        keepFirstHalf (shape);

    curve.update_from_SHAPE (shape);
    return curve;
}
