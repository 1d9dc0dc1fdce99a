#pragma once

#include "modulation/PAXE_SHAPE.h"

#include <array>
#include <optional>

/** What one click does to a shape, or to a part of it. The numbers are those of PAXE_SHAPE::applyFunction. */
enum class ShapeFunction
{
    smooth = 1,
    doubled = 2,
    normalise = 4,
    mirror = 5,
    flipTime = 6,
    flipHeight = 7,
    randomOrder = 8,
    randomFew = 9,
    randomMore = 10,
    randomFull = 11,
    rollLeft = 12,
    rollRight = 13,
    chopOnGrid = 14,
    simplify = 15
};

/** Runs these functions. It keeps the random generators: each press of a button gives the next shape of its kind. Owned
   by the shape editor; message thread. */
class ShapeFunctions
{
public:
    explicit ShapeFunctions (juce::Random& seeds = juce::Random::getSystemRandom());

    /** Steps with a flank, one in each cell of the grid. */
    struct Stamp
    {
        enum class Flank
        {
            attack,
            decay,
            either
        } flank = Flank::decay;
        juce::Point<float> curve{ 0.5f, 0.5f };
    };

    struct Settings
    {
        juce::Range<float> range{ 0.0f, 1.0f }; // of x; outside it nothing changes
        int gridX = 16, gridY = 16;
        bool snaps = false;           // random levels keep to the grid
        bool rollsOnGrid = false;     // by one step of it instead of one point
        int strength = 0;             // of smoothing and simplifying: grows with each press in a row
        float rate = 0.5f, sync = 0;  // of the node, 0 to 1: a fast shape gets fewer steps
        std::optional<Stamp> stamp{}; // random functions draw stamps instead
    };

    void Global_Functions (PAXE_SHAPE&, ShapeFunction, const Settings&);

    /** Rolls the shape by a part of its length, to the right above 0; what leaves on one side comes in on the other. */
    static void Global_Functions_Shift (PAXE_SHAPE&, float distance, int strength = 0);

private:
    struct Generator
    {
        juce::int64 seed = 0;
        juce::Random random{ 0 };

        float draw() { return juce::jmin (0.9999999f, random.nextFloat()); }
        bool chance (int of10) { return random.nextInt (10) >= 10 - of10; }
    };

    void Global_Functions_ONLY_01 (PAXE_SHAPE&, ShapeFunction, const Settings&);
    void Randomize (PAXE_SHAPE&, ShapeFunction, const Settings&);
    void reorder (PAXE_SHAPE&);
    void drawSequence (PAXE_SHAPE&, size_t generator, int steps, const Settings&);
    void melt (PAXE_SHAPE&);
    void stampSteps (PAXE_SHAPE&, ShapeFunction, const Settings&);

    juce::Random& seeds;
    std::array<Generator, 4> random_gen;
};
