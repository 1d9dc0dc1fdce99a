#pragma once

#include "tables/Preferences.h"

/** What the user has chosen, by preference::Index. */
using Preferences = std::array<bool, preference::count>;

/** What the host does, as far as the main view shows it. */
struct Transport
{
    bool isProcessing = false; // it runs the plug-in
    bool isPlaying = true;
    bool isFollowed = false; // the engine plays with the host, not by itself

    bool isMoving() const { return isPlaying || ! isFollowed; }
    bool operator== (const Transport&) const = default;
};
