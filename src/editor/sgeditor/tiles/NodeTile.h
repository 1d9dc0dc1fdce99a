#pragma once

#include "editor/sgeditor/tiles/PAXE_SHAPE_PREVIEW_CONTAINER.h"
#include "editor/sgeditor/tiles/PAXE_SHAPE_PREVIEW_CONTAINER_RATE.h"

#include <functional>

/** One shape of the open node, with a cross to delete it and its speed. The tile itself takes no clicks: its column
    does, which also moves it. Owned by the column; message thread. */
class NodeTile final : public PAXE_SHAPE_PREVIEW_CONTAINER
{
public:
    NodeTile();

    std::function<void()> onDelete;
    std::function<void (float)> onSpeed;

    void show (const PAXE_SHAPE_Store&);

    /** The pointer is over the tile, and the shape may be deleted. */
    void setCrossShown (bool);

    /** The speed can be changed; else it is only written, when there is one. */
    void setSpeedEditable (bool);

    PAXE_SHAPE_PREVIEW_CONTAINER_RATE rate_box;

    void paintOverChildren (juce::Graphics&) override;
    void resized() override;

private:
    IconButton delete_box;
};
