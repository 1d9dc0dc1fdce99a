/*
 * Models the circuit of a wah pedal in two stages: an inverting high-pass that amplifies, then a
 * resonance whose frequency the pedal lowers and whose output is softly limited. A change of type
 * turns a row of `specs` into coefficients for the first stage and a stored circuit for the
 * second; each update then applies the pedal position to that circuit. The second stage isn't
 * linear, so the gain before it decides how hard it limits.
 */
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/LaneEffect.h"
#include "dsp/iir/OnePole.h"

namespace afx::pi::wah2
{
namespace
{

using core::Vf32;

enum Param
{
    positionParam,
    modelParam
};

// Bits of the mask that `update_param` gets, so that moving the pedal needn't rebuild the circuit.
enum Group : unsigned
{
    positionGroup = 1,
    modelGroup = 2
};

constexpr param::ParamDesc params[]{
    param::amount ("Position\nPos", 0.5).ramped().in (positionGroup),
    param::choice ("Type", "GCB-95\nV-847\nOriginal\nBrenk\nVocal\nExtreme").in (modelGroup),
};

/** The parts of a pedal, in ohms, farads and henries. */
struct Spec
{
    enum class Damping
    {
        resistor,
        withInput,     // the input resistor lies parallel to it
        withTransistor // the input of the first transistor does
    };

    double r_e; // emitter of the first transistor
    // Times the emitter resistance, it gives the input resistance of the first transistor.
    double beta;
    double r_q; // damps the resonance
    Damping q_mode;
    // From here on the defaults hold unless a row of `specs` names its own value.
    double l = 0.5;
    double r_ind = 1500;
    double c_res = 1e-8;
    double c_in = 1e-8;
    double r_in = 68000;
    double r_c = 22000; // collector
    double r_l1 = 100000, r_l2 = 470000;
};

// In the order of the types.
constexpr Spec specs[]{
    { .r_e = 390, .beta = 250, .r_q = 33000, .q_mode = Spec::Damping::withTransistor },
    { .r_e = 510, .beta = 650, .r_q = 33000, .q_mode = Spec::Damping::withInput },
    { .r_e = 470, .beta = 250, .r_q = 33000, .q_mode = Spec::Damping::withTransistor, .l = 0.66 },
    { .r_e = 470, .beta = 250, .r_q = 100000, .q_mode = Spec::Damping::withTransistor },
    { .r_e = 510,
      .beta = 250,
      .r_q = 47000,
      .q_mode = Spec::Damping::withTransistor,
      .r_ind = 800,
      .c_res = 1.5e-8,
      .c_in = 8e-9 },
    { .r_e = 150,
      .beta = 1200,
      .r_q = 150000,
      .q_mode = Spec::Damping::resistor,
      .r_ind = 100,
      .c_in = 4.7e-8,
      .r_in = 220000 },
};

// Resistance of two resistors side by side: 22000 and 100000 give about 18033.
constexpr double parallel (double a, double b) { return a * b / (a + b); }

/** The resonance of coil and capacitor, which the pedal pulls down, and the soft limits of the second transistor. */
class Resonator
{
public:
    using Polynomial = std::array<double, 3>; // in z, the newest sample first

    struct Circuit
    {
        Polynomial numerator, denominator;
        Polynomial pedal; // joins the denominator as far as the pedal is up
    };

    void set_circuit (const Circuit& newCircuit) { circuit = newCircuit; }

    /** 1 is toe down. */
    void set_position (double position)
    {
        const double up = 1 - position;
        // 0 at toe down, about 0.51 halfway and 0.92 at heel down.
        const double taper = ((0.0342 * up - 0.261) * up + 1.15) * up;
        const auto a = [&] (std::size_t i) { return circuit.denominator[i] + taper * circuit.pedal[i]; };

        // Needs a circuit first: in the default one a (0) is 0. After `build` it is above 1, as
        // the pedal's share isn't negative for positions from 0 to 1.
        const auto normal = [scale = 1 / a (0)] (double x) { return static_cast<float> (x * scale); };
        b0 = normal (circuit.numerator[0]), b1 = normal (circuit.numerator[1]), b2 = normal (circuit.numerator[2]);
        a1 = normal (a (1)), a2 = normal (a (2));
    }

    Vf32 process_sample (Vf32 x)
    {
        const Vf32 y = b0 * x + (b1 * x1 + b2 * x2 - a2 * y2) - a1 * y1;
        const Vf32 limited = core::clamp (y, -1.12f, 1.2f);
        // Beyond 0.8 and -0.72 a parabola bends the curve until it is flat at the clamps, so
        // clamping adds no corner: 1.2 comes out as 1.2 - 1.25 * 0.16 = 1, and -1.12 as -0.92.
        const Vf32 over = core::max (limited - 0.8f, Vf32{}), under = core::max (-0.72f - limited, Vf32{});
        const Vf32 out = limited - 1.25f * (over * over - under * under);

        constexpr float feedback = 0.05f; // of what the limits took away
        x2 = x1, x1 = x;
        // The recursion keeps nearly the unlimited value: for y = 3, `out` is 1 and 2.9 is stored.
        y2 = y1, y1 = y + feedback * (out - y);
        return out;
    }

    void clear_buffers() { x1 = x2 = y1 = y2 = Vf32{}; }

private:
    Circuit circuit{};
    float b0 = 0, b1 = 0, b2 = 0, a1 = 0, a2 = 0;
    Vf32 x1{}, x2{}, y1{}, y2{};
};

/** The circuit of a classic pedal: an inverting stage, then the resonance that the pedal moves. */
class Wah2 final : public piapi::LaneEffect
{
public:
    using LaneEffect::LaneEffect;

private:
    void update_param (unsigned groups) override
    {
        if (groups & modelGroup)
            build (specs[value<int> (modelParam)]);
        // Has to follow `build`, which only stores the new circuit: the resonator runs on its old
        // coefficients until this call.
        resonator.set_position (value<double> (positionParam));
    }

    void build (const Spec& s)
    {
        constexpr double pi = std::numbers::pi;
        constexpr double thermalVoltage = 0.025, collectorVoltage = 3.7;

        // The transistor's own emitter resistance adds to the part: 3.7 V across 22000 ohms is
        // 0.168 mA, and 0.025 V over that gives 149 ohms. With 390 ohms the sum is 539, and the
        // gain below about -32.
        const double emitter = thermalVoltage * s.r_c / collectorVoltage + s.r_e;
        const double gain = -parallel (parallel (s.r_c, s.r_l1), s.r_l2) / emitter;
        // Input resistor and capacitor form the high-pass: 68000 ohms and 10 nF put its corner at
        // 234 Hz.
        const double cutoffHz = 1 / (2 * pi * s.r_in * s.c_in);
        const auto k = dsp::iir::k_prewarp (cutoffHz, rate);
        input.set_z_eq (dsp::iir::bilinear1<float> ({ 0, static_cast<float> (gain) }, { 1, 1 }, k));

        const double damping = s.q_mode == Spec::Damping::resistor    ? s.r_q
                               : s.q_mode == Spec::Damping::withInput ? parallel (s.r_q, s.r_in)
                                                                      : parallel (s.r_q, s.beta * emitter);
        // The resonance at toe down: 0.5 H and 10 nF give 2251 Hz.
        const double resonanceHz = 1 / (2 * pi * std::sqrt (s.l * s.c_res));
        const double q = std::sqrt (s.c_res / s.l) * parallel (damping, s.r_in);
        const double direct = s.r_ind / (s.r_in + s.r_ind);
        const double resonant = 1 / (2 * pi * resonanceHz * s.r_in * s.c_res);

        // The limit keeps the angle below half a turn, so the sine, and with it `alpha`, stays
        // above zero and the filter stable even at low sample rates.
        const double angle = 2 * pi * std::min (resonanceHz / rate, 0.49);
        const double c = std::cos (angle), alpha = std::sin (angle) / (2 * q);
        const double band = q * alpha * resonant;
        // Raises the weight of s squared in the denominator, which divides the resonance by about
        // sqrt (1 - gain * taper). For the first type at heel down that is sqrt (1 + 32.2 * 0.92)
        // = 5.5, so 2251 Hz falls to roughly 400 Hz.
        const double pedal = -gain * 0.5 * (1 + c);
        // The numerator is `direct` times the toe-down denominator plus a band-pass with peak q *
        // resonant; the pedal doesn't change it.
        resonator.set_circuit (
            { .numerator = { direct * (1 + alpha) + band, -2 * direct * c, direct * (1 - alpha) - band },
              .denominator = { 1 + alpha, -2 * c, 1 - alpha },
              .pedal = { pedal, -2 * pedal, pedal } });
    }

    void clear_buffers() override
    {
        input.clear_buffers();
        resonator.clear_buffers();
    }

    void processLanes (Vf32 signal[], int n) override
    {
        input.process_block (signal, signal, n);
        core::eachSample (resonator, signal, signal, n);
    }

    dsp::iir::OnePole<Vf32> input;
    Resonator resonator;
};

} // namespace

extern const piapi::PluginDesc desc{ "wah2", "Wah-wah (CryBaby)", params, piapi::create<Wah2> };

} // namespace afx::pi::wah2
