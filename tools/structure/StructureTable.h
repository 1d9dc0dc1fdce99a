#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <utility>
#include <vector>

/** data/structure.txt, read. Its own comments say what it holds. Used at build time only. */
struct StructureTable
{
    /** Throws std::runtime_error with file and line when something is wrong. */
    static StructureTable read (const std::string& path);

    struct Address
    {
        int level = -1;
        int index = -1;
        bool operator== (const Address&) const = default;
    };

    struct Group
    {
        std::string name;
        std::uint32_t accent = 0; // RGB
        int lock = 6;
    };

    struct Point
    {
        float x = 0.0f, y = 0.0f;
        float bendX = 0.5f, bendY = 0.5f; // of the way here; equal: a straight line
    };
    using Curve = std::vector<Point>; // two points of the same x are a jump

    enum class Kind
    {
        knob,
        centred,
        toggle,
        grid,
        shape,
        map,
        copy,
        ramp
    };

    struct Node
    {
        Kind kind = Kind::map;
        Address address;
        std::string label;

        // Controls only.
        int group = -1;
        int host = -1;
        int preset = -1;
        float x = -1.0f, y = 0.0f, w = 0.1f, h = 0.1f; // fractions of the view
        int unit = 0;
        float start = 0.0f;
        int steps = 0;                        // a knob that moves in steps
        int columns = 1, rows = 1, extra = 0; // cells of a grid; the extra ones stand in a row of their own

        Address parent;
        std::vector<std::pair<int, int>> drives; // component, and index of the node that drives it
        std::vector<Curve> curves;
        float slide = 0.0f; // up and down
        int proc = 0;
        bool inBars = false;
        bool triggers = false;

        bool isControl() const { return group >= 0; }
        float cellHeight() const { return h / static_cast<float> (extra > 0 ? rows + 1 : rows); }
        std::string caption() const;  // what the view writes
        std::string hostName() const; // what the host calls it; the caption where no name is given
    };

    struct Slot
    {
        int type = 0;
        std::vector<std::pair<std::string, Address>> follows;
        std::vector<std::pair<std::string, float>> sets;
    };

    /** What the sound passes, as the view's left edge tells it. */
    struct Step
    {
        int group = -1;
        std::string caption;
        int middle = 0; // of its name, from the view's top in the table's pixels
    };

    float width = 1000.0f, height = 400.0f; // of the view that the boxes are given for
    float proportion() const { return width / height; }
    std::string device;
    std::vector<Group> groups;
    std::vector<Step> path;  // in the sound's order
    std::vector<Node> nodes; // in the table's order
    std::vector<Slot> slots;

    const Group& groupOf (const Node& node) const { return groups[static_cast<std::size_t> (node.group)]; }
    const Node* find (Address) const;

    /** The switch of this name, null where the sound always passes. */
    const Node* switchOf (const Step&) const;

private:
    void placePath();
};
