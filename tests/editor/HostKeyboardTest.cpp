#include <gtest/gtest.h> // before the X headers, whose macros it doesn't bear

#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include "editor/HostKeyboard.h"

#if JUCE_LINUX
namespace
{
/** A host's window as a window manager shows it. It belongs to the host, so the framework knows nothing of it. */
struct HostWindow
{
    explicit HostWindow (std::vector<const char*> protocols)
    {
        const juce::XWindowSystemUtilities::ScopedXLock lock;
        XSetWindowAttributes attributes{};
        attributes.override_redirect = True; // else a window manager shows it whenever it likes
        window = x->xCreateWindow (display, DefaultRootWindow (display), 0, 0, 300, 200, 0, CopyFromParent, InputOutput,
                                   nullptr, CWOverrideRedirect, &attributes);
        set ("WM_STATE", atom ("WM_STATE"), { NormalState, None });
        std::vector<unsigned long> known;
        for (const auto* protocol : protocols)
            known.push_back (atom (protocol));
        set ("WM_PROTOCOLS", XA_ATOM, known);
        x->xMapWindow (display, window);
        x->xSync (display, False);
    }

    ~HostWindow() { x->xDestroyWindow (display, window); }

    Atom atom (const char* name) const { return x->xInternAtom (display, name, False); }

    void set (const char* name, Atom type, const std::vector<unsigned long>& values) const
    {
        x->xChangeProperty (display, window, atom (name), type, 32, PropModeReplace,
                            reinterpret_cast<const unsigned char*> (values.data()), (int) values.size());
    }

    bool hasMessage() const
    {
        XEvent event;
        x->xSync (display, False);
        return x->xCheckTypedWindowEvent (display, window, ClientMessage, &event) != 0;
    }

    juce::X11Symbols* x = juce::X11Symbols::getInstance();
    ::Display* display = juce::XWindowSystem::getInstance()->getDisplay();
    ::Window window = 0;
};
} // namespace

/** Some hosts take any message that they didn't ask for as the one that closes the window. */
TEST (HostKeyboard, IsOfferedOnlyToAHostThatAsksForIt)
{
    if (juce::Desktop::getInstance().getDisplays().displays.isEmpty())
        GTEST_SKIP() << "no display";
    for (const auto asks : { false, true })
    {
        const HostWindow host (asks ? std::vector{ "WM_DELETE_WINDOW", "WM_TAKE_FOCUS" }
                                    : std::vector{ "WM_DELETE_WINDOW" });
        juce::Component editor;
        editor.setSize (200, 100);
        editor.addToDesktop (0, (void*) host.window);
        editor.setVisible (true);
        host.x->xSetInputFocus (host.display, (::Window) editor.getWindowHandle(), RevertToParent, CurrentTime);
        ASSERT_TRUE (editor.getPeer()->isFocused());

        returnKeyboardToHost (editor);
        EXPECT_EQ (host.hasMessage(), asks);
    }
}
#endif
