#pragma once

#include "dsp/core/Vf32.h"

#include <numbers>

namespace afx::pi::smood
{

/** First-order section with coefficients of its own in each lane. */
class Section
{
public:
    /** (n0 + n1 s) / (d0 + d1 s), where s is 1 at a quarter of the sample rate. */
    void set (core::Vf32 n0, core::Vf32 n1, core::Vf32 d0, core::Vf32 d1)
    {
        const core::Vf32 scale = 1 / (d0 + d1);
        b0 = (n0 + n1) * scale, b1 = (n0 - n1) * scale;
        a1 = (d0 - d1) * scale;
    }

    core::Vf32 process_sample (core::Vf32 x)
    {
        y1 = b0 * x + (b1 * x1 - a1 * y1);
        x1 = x;
        return y1;
    }

    void clear_buffers() { x1 = y1 = core::Vf32{}; }

private:
    core::Vf32 b0{}, b1{}, a1{};
    core::Vf32 x1{}, y1{};
};

/** A phase shifter around one transistor. A capacitor sets its range, a light-dependent resistor its place there. The
    lanes are channels. */
class PhaseStage
{
public:
    explicit PhaseStage (float faradsToUse)
        : farads (faradsToUse)
    {
    }

    void set_sample_freq (float sample_freq) { rate = sample_freq; }

    /** Takes the resistance of the cell in ohms. */
    void set_resistance (core::Vf32 cell)
    {
        constexpr float fixed = 4700;              // ohms, at the collector and at the emitter
        constexpr float coupling = 1e-6f;          // farads
        constexpr float transistor = 150 / 151.0f; // part of the emitter's current that reaches the collector

        const float c = 2 * rate;
        const core::Vf32 path = cell + fixed;
        const core::Vf32 charge = c * farads * (path + fixed);

        // Without an end to its memory, a sound in step with the light would charge the coupling for good.
        constexpr float lowestHz = 0.5f;
        const core::Vf32 slow = core::min (charge * (c * coupling / (farads + coupling)),
                                           core::Vf32{} + rate / (std::numbers::pi_v<float> * lowestHz));

        const float ratio = farads / coupling + 1;

        inverted.set (core::Vf32{} - transistor * ratio, -transistor * c * farads * path, core::Vf32{} + ratio, charge);
        direct.set (core::Vf32{} + 1, core::Vf32{} + c * farads * fixed, core::Vf32{} + ratio, charge);
        bypassed.set (core::Vf32{}, -transistor * fixed / path * slow, core::Vf32{} + 1, slow);
        const core::Vf32 coupled = c * coupling * path;
        output.set (core::Vf32{} + 1, coupled, core::Vf32{} + (coupling / farads + 1), coupled);
    }

    /** `loss` is how much of the last output leaks back through the cell. */
    core::Vf32 process_sample (core::Vf32 x, core::Vf32 loss)
    {
        shifted = output.process_sample (inverted.process_sample (x + loss * shifted) + bypassed.process_sample (x));
        return direct.process_sample (x) + shifted;
    }

    core::Vf32 get_shifted() const { return shifted; }

    void clear_buffers()
    {
        for (auto* section : { &inverted, &direct, &bypassed, &output })
            section->clear_buffers();
        shifted = core::Vf32{};
    }

private:
    float farads, rate = 44100;
    Section inverted, direct, bypassed, output;
    core::Vf32 shifted{};
};

} // namespace afx::pi::smood
