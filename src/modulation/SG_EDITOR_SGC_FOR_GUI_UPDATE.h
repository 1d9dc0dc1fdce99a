#pragma once

/** What the shape editor is told of the node that it shows. Owned by the chain, filled in by the node's processor.
    Audio thread. */
struct SG_EDITOR_SGC_FOR_GUI_UPDATE
{
    bool updated = false; // the values below changed; whoever reads them clears it
    float in = 0.0f;
    float out = 0.0f;
};
