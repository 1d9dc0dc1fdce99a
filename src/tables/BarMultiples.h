#pragma once

#include <array>

/** Lengths in bars that a synced rate can take, from four bars to a sixteenth: one for each step 0 to 24 of Rate. */
inline constexpr std::array<double, 25> mult_values{ 4.0,        3.0,        2.5,        2.0,        5.0 / 3.0,
                                                     1.5,        4.0 / 3.0,  1.0,        0.75,       2.0 / 3.0,
                                                     0.5,        1.0 / 3.0,  0.25,       0.2,        1.0 / 6.0,
                                                     1.0 / 7.0,  0.125,      1.0 / 9.0,  0.1,        1.0 / 11.0,
                                                     1.0 / 12.0, 1.0 / 13.0, 1.0 / 14.0, 1.0 / 15.0, 0.0625 };

/** The same as cycles in a bar. */
inline constexpr std::array<double, 25> mult_values_INV{ 0.25, 1.0 / 3.0, 0.4,  0.5, 0.6,  2.0 / 3.0, 0.75,
                                                         1.0,  4.0 / 3.0, 1.5,  2.0, 3.0,  4.0,       5.0,
                                                         6.0,  7.0,       8.0,  9.0, 10.0, 11.0,      12.0,
                                                         13.0, 14.0,      15.0, 16.0 };
