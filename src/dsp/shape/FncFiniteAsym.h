#pragma once

#include <algorithm>
#include <array>
#include <vector>

namespace afx::dsp::shape
{

/** A costly function over a finite range, read from a table of cubic segments. Constant beyond both ends. */
class FncFiniteAsym
{
public:
    using Function = double (*) (double);

    FncFiniteAsym (Function, int min, int max, int segmentsPerUnit);

    float operator() (float x) const
    {
        const float position = std::clamp ((x == x ? x - min : -min) * scale, 0.0f, top); // NaN counts as 0
        const auto segment = static_cast<int> (position);
        const float t = position - static_cast<float> (segment);
        const auto& c = segments[static_cast<std::size_t> (segment)];
        return ((c[3] * t + c[2]) * t + c[1]) * t + c[0];
    }

private:
    float min, scale;
    float top;                                  // number of segments; one more holds the value at the upper end
    std::vector<std::array<float, 4>> segments; // powers of the place within the segment, 0 to 1
};

} // namespace afx::dsp::shape
