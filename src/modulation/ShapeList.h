#pragma once

#include "modulation/SG.h"

#include <span>
#include <vector>

/** What menus, shape editor and grid do to the shapes of a node as a whole. All of it works on a node alone, the
   engine's or a copy. The thread that owns the node; allocates. */
namespace shapeList
{
using Shapes = std::vector<PAXE_SHAPE_Store>;

/** The shape that a morph position shows, the nearest; 0 when there is none. And the position that shows a shape. */
int shapeAt (float position, int count) noexcept;
float positionOf (int shape, int count) noexcept;

/** The shape that the node's own morph position shows. */
int selected (const SG&) noexcept;

/** Puts a shape at a place, 0 to the number of shapes. False: the node holds as many as it can. */
bool insert (SG&, PAXE_SHAPE_Store, int place);

/** Takes a shape away. False: there is none at that place, or it is the last one. */
bool remove (SG&, int place);

/** Puts the shapes into a new order, given as their old places. The selected one stays selected. Anything but each
   place once changes nothing. */
bool reorder (SG&, std::span<const int> order);
void reverse (SG&);

/** Draws every shape together around a centre. */
void scale (SG&, float amount, float centre);

/** Ready sets for a morph that starts evenly; nothing for a number that there isn't. Waves rise from rest, times change
    how a parent's time passes. */
Shapes waveMorph (int number);
Shapes timeMorph (int number);

/** Gives all shapes their points at the same places, so that morphing between them is smooth. Steps become steps of
    equal width. `allPoints`: every shape gets the points of all, else those of its neighbours. `onlySteps`: curves keep
    their points. */
void MSH_CHOP_OPTIMIZE (Shapes&, bool allPoints, bool onlySteps);
} // namespace shapeList
