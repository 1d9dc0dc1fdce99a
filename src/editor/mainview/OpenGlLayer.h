#pragma once

#include "editor/mainview/ArcPicture.h"

namespace juce
{
class Component;
}

/** Draws background and arc below the view's own painting. Its OpenGL thread reads nothing but its own copy of the
    settings. Construct and destroy on the message thread, before the component goes. */
class OpenGlLayer
{
public:
    explicit OpenGlLayer (juce::Component&);
    ~OpenGlLayer();

    void publish (const ArcSettings&);

private:
    struct Renderer;
    std::unique_ptr<Renderer> renderer;
};
