// Asks the framework first and then, on Linux, the X server whether the window that holds a
// component can be seen.
#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include "editor/widgets/OnScreen.h"

bool isOnScreen (const juce::Component& component)
{
    if (! component.isShowing())
        return false;
#if JUCE_LINUX
    const auto* peer = component.getPeer();
    auto* x = juce::X11Symbols::getInstance();
    auto* display = juce::XWindowSystem::getInstance()->getDisplay();
    if (peer == nullptr || display == nullptr)
        return false;
    const juce::XWindowSystemUtilities::ScopedXLock lock;
    XWindowAttributes window{};
    // IsViewable needs every ancestor to be mapped too, so a hidden host window gives false.
    return x->xGetWindowAttributes (display, (::Window) peer->getNativeHandle(), &window) != 0
           && window.map_state == IsViewable;
#else
    return true;
#endif
}
