#pragma once

/** Frequency of a place between two notes in hertz: on a straight line from one to the next. Notes end at 0 and 127. */
double noteFrequency (double note) noexcept;

/** How fast a channel runs that is tuned apart from the note: 0.5 is the note's own speed, 0 and 1 are an eighth slower
    and faster. */
double speedRatio (float control) noexcept;
