// Hands the keyboard from the plugin's window back to the host's under X11; on other platforms the
// function does nothing. It climbs from the plugin's window through the parents to the first one
// with WM_STATE, the mark that a window manager puts on windows it manages, and sends that one
// WM_TAKE_FOCUS if it has listed the message.
#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include "editor/HostKeyboard.h"

#include <algorithm>
#include <span>

#if JUCE_LINUX
namespace
{
/** Whether a window has listed the message that offers it the keyboard. Some hosts take any message of that kind for
    the one that closes the window. */
bool takesFocusMessages (::Display* display, ::Window window)
{
    using namespace juce::XWindowSystemUtilities;
    constexpr long longestList = 64;
    const GetXProperty known (display, window, Atoms::getCreating (display, "WM_PROTOCOLS"), 0, longestList, false,
                              XA_ATOM);
    if (! known.success || known.actualFormat != 32)
        return false;
    // Xlib hands out items of format 32 as an array of long, even where long has 64 bits, so they
    // can be read as Atoms.
    const std::span list (reinterpret_cast<const Atom*> (known.data), known.numItems);
    return std::ranges::find (list, Atoms::getCreating (display, "WM_TAKE_FOCUS")) != list.end();
}
} // namespace
#endif

void returnKeyboardToHost (juce::Component& component)
{
#if JUCE_LINUX
    auto* peer = component.getPeer();
    auto* x = juce::X11Symbols::getInstance();
    auto* display = juce::XWindowSystem::getInstance()->getDisplay();
    if (peer == nullptr || display == nullptr || ! peer->isFocused())
        return;
    const juce::XWindowSystemUtilities::ScopedXLock lock;
    const auto state = x->xInternAtom (display, "WM_STATE", True);
    auto window = (::Window) peer->getNativeHandle();
    for (auto isOwn = true;; isOwn = false)
    {
        Atom type = None;
        int format = 0;
        unsigned long items = 0, left = 0;
        unsigned char* data = nullptr;
        // A length of 0 asks for the type alone, and None means that the window lacks the
        // property. Xlib may allocate data even so, hence the xFree.
        x->xGetWindowProperty (display, window, state, 0, 0, False, AnyPropertyType, &type, &format, &items, &left,
                               &data);
        if (data != nullptr)
            x->xFree (data);
        if (type != None)
        {
            // If the plugin's own window has the mark, it is a top-level window itself and has no
            // host window above it to turn to.
            if (isOwn || ! takesFocusMessages (display, window))
                return;
            // As a window manager does it: the host gives the keyboard to the right one of its windows.
            XEvent event{};
            event.xclient.type = ClientMessage;
            event.xclient.window = window;
            event.xclient.message_type = x->xInternAtom (display, "WM_PROTOCOLS", False);
            event.xclient.format = 32;
            event.xclient.data.l[0] = (long) x->xInternAtom (display, "WM_TAKE_FOCUS", False);
            event.xclient.data.l[1] = CurrentTime;
            // With an empty event mask the message goes to the client that created the window.
            x->xSendEvent (display, window, False, NoEventMask, &event);
            x->xFlush (display);
            return;
        }
        ::Window root = 0, parent = 0, *children = nullptr;
        unsigned int count = 0;
        if (x->xQueryTree (display, window, &root, &parent, &children, &count) == 0)
            return;
        if (children != nullptr)
            x->xFree (children);
        // The climb ended at the root without a managed window, so the keyboard stays where it is.
        if (parent == 0 || parent == root)
            return;
        window = parent;
    }
#endif
}
