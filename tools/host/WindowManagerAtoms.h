#pragma once

#include <juce_core/juce_core.h>

/** The framework expects some names to be known to the X server, which a window manager sees to, and ends the program
    when they are not. This registers them, so that windows open on a bare display such as Xvfb. Create it before the
    framework and keep it: a bare display forgets everything with its last client.

    It also bears the display's errors, as the framework's own applications do: the framework asks after the windows of
    others, which may be gone by then, and by default the answer ends the program. */
class WindowManagerAtoms
{
public:
    WindowManagerAtoms()
    {
#if JUCE_LINUX
        using Open = void* (*) (const char*);
        using Intern = unsigned long (*) (void*, const char*, int);
        using OnError = int (*) (void* display, void* event);
        using SetOnError = OnError (*) (OnError);
        const auto open = reinterpret_cast<Open> (x11.getFunction ("XOpenDisplay"));
        const auto intern = reinterpret_cast<Intern> (x11.getFunction ("XInternAtom"));
        const auto setOnError = reinterpret_cast<SetOnError> (x11.getFunction ("XSetErrorHandler"));
        if (open == nullptr || intern == nullptr || setOnError == nullptr)
            return;
        setOnError ([] (void*, void*) { return 0; });
        display = open (nullptr);
        if (display == nullptr)
            return;
        for (const auto* name :
             { "WM_PROTOCOLS", "WM_TAKE_FOCUS", "WM_DELETE_WINDOW", "_NET_WM_PING", "WM_CHANGE_STATE", "WM_STATE" })
            intern (display, name, 0);
#endif
    }

    ~WindowManagerAtoms()
    {
        using Close = int (*) (void*);
        if (display != nullptr)
            reinterpret_cast<Close> (x11.getFunction ("XCloseDisplay")) (display);
    }

    bool hasDisplay() const { return display != nullptr; }

private:
    juce::DynamicLibrary x11{ "libX11.so.6" };
    void* display = nullptr;
    JUCE_DECLARE_NON_COPYABLE (WindowManagerAtoms)
};
