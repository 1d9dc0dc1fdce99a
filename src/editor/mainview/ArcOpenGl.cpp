/*
 * Draws the background picture and the electric arc beneath a component's own painting, through an
 * OpenGL context attached to that component. The message thread hands over settings with publish,
 * which copies them under a lock and asks for a new frame; renderOpenGL takes one copy of them
 * with read and works from that alone. Shader, scaled picture and random numbers belong to the
 * OpenGL thread, so they need no lock. The constructor attaches the context and the destructor
 * detaches it, which bounds the time in which callbacks can come.
 */
#include "editor/mainview/Arc.h"
#include "editor/mainview/BackgroundPicture.h"

#include <juce_opengl/juce_opengl.h>

namespace
{
/** The same arc as Arc::draw's, worked out for each pixel. Lengths are in units of ArcPlace. */
constexpr auto arcShader = R"(
uniform float unit;
uniform vec2 location;
uniform float zoom;
uniform float note;
uniform float volume;
uniform float lightning;
uniform float maximize;
uniform vec2 ellipsesize;
uniform float colorred;
uniform float colorblue;

float hash (vec3 p)
{
    p = fract (p * vec3 (0.1317, 0.1173, 0.0919));
    p += dot (p, p.zyx + 27.13);
    return 2.0 * fract ((p.x + p.y) * p.z) - 1.0;
}

float smoothNoise (vec3 p)
{
    vec3 cell = floor (p);
    vec3 t = p - cell;
    t = t * t * (3.0 - 2.0 * t);
    vec2 step = vec2 (0.0, 1.0);
    return mix (mix (mix (hash (cell), hash (cell + step.yxx), t.x),
                     mix (hash (cell + step.xyx), hash (cell + step.yyx), t.x), t.y),
                mix (mix (hash (cell + step.xxy), hash (cell + step.yxy), t.x),
                     mix (hash (cell + step.xyy), hash (cell + step.yyy), t.x), t.y), t.z);
}

float fractalNoise (vec3 p)
{
    return 0.5333333 * smoothNoise (p) + 0.2666667 * smoothNoise (2.0 * p)
         + 0.1333333 * smoothNoise (4.0 * p) + 0.0666667 * smoothNoise (8.0 * p);
}

float roundedBox (vec2 p, vec2 halfSize, float radius)
{
    vec2 d = abs (p) - halfSize + radius;
    return min (max (d.x, d.y), 0.0) + length (max (d, 0.0)) - radius;
}

void main()
{
    vec2 p = (pixelPos - location) / unit;
    float edge = roundedBox (p, ellipsesize, 0.03);

    float frame = 1.0 - smoothstep (0.10, 0.11, edge);
    vec4 colour = vec4 (vec3 (0.1 * smoothstep (0.07, 0.08, edge)), frame);

    vec2 uv = p.yx * zoom;
    uv.y *= clamp (1.5 - 0.8 * volume, 0.0, 1.0);
    float along = 0.8 / ellipsesize.y * uv.x;
    float room = clamp (0.15 - 0.16 * along * along, 0.0, 1.0);
    float shift = room * volume * fractalNoise (vec3 (5.0 * p.yx * note, mod (4.0 * lightning, 4096.0)) + 12.0);
    float light = max (0.0, 1.6 * (1.0 - pow (abs (uv.y - shift) + 0.0001, maximize)));
    float h = light * light * light * light;
    vec4 strike = vec4 (h * colorblue, 0.7 * h, h * colorred, 1.0);

    colour = mix (strike, colour, smoothstep (-0.01, 0.02, edge));
    colour = clamp (colour, 0.0, 1.0) * pixelAlpha;
    gl_FragColor = vec4 (colour.rgb * colour.a, colour.a);
}
)";

// A fraction of the width: of a view 1500 pixels wide, the left 300 are drawn.
constexpr float stripWidth = 0.2f; // part of the background that shows left of the controls

// Both the handle that the message thread holds and the renderer that the context calls back on
// its own thread.
struct Renderer final : ArcOpenGl, juce::OpenGLRenderer
{
    explicit Renderer (juce::Component& view)
    {
        // The renderer has to be set before attaching: JUCE doesn't accept another one once the
        // context is attached.
        context.setRenderer (this);
        context.attachTo (view);
    }
    // Detaching ends the rendering and lets openGLContextClosing run while all members still
    // exist.
    ~Renderer() override { context.detach(); }

    void newOpenGLContextCreated() override
    {
        // This only stores the source; the program is compiled when it is first used. A context
        // that is made anew comes through here again and gets a new shader.
        shader = std::make_unique<juce::OpenGLGraphicsContextCustomShader> (arcShader);
    }

    void openGLContextClosing() override
    {
        // The shader's destructor takes its compiled program out of the current context, so it has
        // to run while there still is one.
        shader.reset();
        background = {};
    }

    void renderOpenGL() override
    {
        // One copy for the whole frame, so that a publish in between can't mix old and new
        // settings.
        const auto shown = read();
        // Clearing comes before the checks, so each early return below leaves a black view and not
        // the remains of an older frame.
        juce::OpenGLHelpers::clear (juce::Colours::black);
        const auto* target = context.getTargetComponent();
        const auto scale = (float) context.getRenderingScale();
        if (shown.covered || ! shown.hasElements || shader == nullptr || target == nullptr || scale < 0.5f)
            return;

        // From here on everything counts in physical pixels: a component 800 wide at a scale of
        // 1.5 gives 1200.
        const auto width = juce::roundToInt (scale * (float) target->getWidth());
        const auto height = juce::roundToInt (scale * (float) target->getHeight());
        if (width < 2 || height < 2)
            return;
        const auto graphics = juce::createOpenGLGraphicsContext (context, width, height);
        if (graphics == nullptr)
            return;

        // Scaling the picture is slow, so it is kept until the width changes. Its height follows
        // from its width and needs no check. An empty image has width 0, so the first frame in a
        // context gets here too.
        if (background.getWidth() != width)
            background = backgroundPicture (width);
        const auto strip = shown.about > 0.0f ? width : juce::roundToInt (stripWidth * (float) width);
        {
            juce::Graphics g (*graphics);
            // Source and target have the same size, so the picture is copied from its top left
            // corner without stretching. Where it is lower than the view, the black stays.
            g.drawImage (background, 0, 0, strip, height, 0, 0, strip, height);
        }
        // The arc is gone as soon as the about screen starts to come in.
        if (shown.animated && shown.about <= 0.0f)
            drawArc (*graphics, shown, ArcPlace ({ (float) width, (float) height }));
    }

    void drawArc (juce::LowLevelGraphicsContext& graphics, const ArcSettings& shown, const ArcPlace& place)
    {
        const ArcUniforms u (shown, random);
        // The uniforms can only be set while the program is active, which happens inside fillRect.
        // That is why they wait in a callback.
        shader->onShaderActivated = [&] (juce::OpenGLShaderProgram& program)
        {
            program.setUniform ("unit", place.unit);
            program.setUniform ("location", place.centre.x, place.centre.y);
            program.setUniform ("zoom", u.zoom);
            program.setUniform ("note", u.note);
            program.setUniform ("volume", u.volume);
            program.setUniform ("lightning", u.lightning);
            program.setUniform ("maximize", u.maximize);
            program.setUniform ("ellipsesize", place.halfWidth, place.halfHeight);
            program.setUniform ("colorred", u.colorred);
            program.setUniform ("colorblue", u.colorblue);
        };
        // The shader's alpha falls to 0 at 0.11 units outside the box, so the extra pixels stay
        // clear and leave room for the frame's soft edge.
        shader->fillRect (graphics, place.area().expanded (2));
        // The callback refers to locals of this call, so it must not outlive it.
        shader->onShaderActivated = nullptr;
    }

    void publish (const ArcSettings& next) override
    {
        {
            // The inner block frees the lock before the repaint is asked for, so the OpenGL thread
            // needn't wait for it.
            const juce::SpinLock::ScopedLockType guard (lock);
            settings = next;
        }
        context.triggerRepaint();
    }
    ArcSettings read()
    {
        const juce::SpinLock::ScopedLockType guard (lock);
        return settings;
    }

    juce::SpinLock lock;
    // Shared by both threads: touch it only under the lock, as publish and read do.
    ArcSettings settings;

    // The OpenGL thread's own.
    std::unique_ptr<juce::OpenGLGraphicsContextCustomShader> shader;
    juce::Image background;
    juce::Random random;

    // Declared last, so that it is destroyed before the members that its callbacks use.
    juce::OpenGLContext context;
};
} // namespace

std::unique_ptr<ArcOpenGl> ArcOpenGl::attachTo (juce::Component& view) { return std::make_unique<Renderer> (view); }
