#pragma once

#include "dsp/afx/pi/param/HelperDispNum.h"
#include "dsp/afx/pi/param/Maps.h"

#include <string>
#include <string_view>

namespace afx::pi::param
{

/** One parameter of an effect: a row of the effect's table, immutable. Any thread; only the texts allocate. */
struct ParamDesc
{
    std::string_view names; // variants of different length, separated by line breaks
    Map map;
    std::string_view unit = {};
    HelperDispNum show = {}; // enumerations and pans show themselves
    double start = 0;        // natural value of a new effect
    double rampTime = 0;     // seconds that a change takes; 0 applies it at once
    unsigned groups = 1;     // bits that update_param gets when the value changes
    int number = 0;          // stands for each "%d" of the names

    /** The same row with a ramp, in other groups or with another number. */
    constexpr ParamDesc ramped (double seconds = 0.01) const
    {
        auto row = *this;
        row.rampTime = seconds;
        return row;
    }
    constexpr ParamDesc in (unsigned bits) const
    {
        auto row = *this;
        row.groups = bits;
        return row;
    }
    constexpr ParamDesc numbered (int index) const
    {
        auto row = *this;
        row.number = index;
        return row;
    }

    double conv_nrm_to_nat (double nrm) const;
    double conv_nat_to_nrm (double nat) const;

    /** The longest variant of at most `max_len` characters; if none fits, the shortest one, cut. */
    std::string get_name (int max_len) const;
    std::string get_unit (int max_len) const;
    std::string conv_nat_to_str (double nat, int max_len) const;

    /** A natural value within the range, or nothing when the text isn't understood. */
    std::optional<double> conv_str_to_nat (std::string_view text) const;
};

/** See get_name. */
std::string print_name_bestfit (int max_len, std::string_view variants);

} // namespace afx::pi::param
