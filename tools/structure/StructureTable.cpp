/*
 * Turns a table's text into a StructureTable and answers look-ups in it. read() takes words one by
 * one from a Words object, picks a branch by an entry's first word and leaves the properties of
 * slots and nodes to the two readProperty functions. Groups are looked up while reading, so a
 * group has to stand above the path steps and nodes that name it. Nodes may be named before they
 * appear, since those references are checked after the last entry. Then the boxes are scaled, and
 * placePath() writes positions into switch labels, for which nodes and steps must be complete.
 */
#include "StructureTable.h"

#include "TableWords.h"
#include "modulation/SG.h"
#include "tables/UnitIds.h"

#include <algorithm>
#include <stdexcept>

namespace
{
using Node = StructureTable::Node;
using Kind = StructureTable::Kind;

// The words by which read() recognises a node. A new kind needs a row here, or its word is
// rejected as no kind of entry.
constexpr std::pair<const char*, Kind> kinds[]{ { "knob", Kind::knob },     { "centred", Kind::centred },
                                                { "switch", Kind::toggle }, { "grid", Kind::grid },
                                                { "shape", Kind::shape },   { "map", Kind::map },
                                                { "copy", Kind::copy },     { "ramp", Kind::ramp } };

// One byte is kept back for the terminating zero.
constexpr std::size_t longestLabel = sizeof (SG_Stored::SG_FINAL_LABEL) - 1;

int componentNamed (const std::string& name, const Words& words)
{
    for (std::size_t c = 0; c < sgc::count; ++c)
        if (juce::String (sgc::rows[c].name.data()).equalsIgnoreCase (name.c_str()))
            return static_cast<int> (c);

    words.fail ("a node has no component \"" + name + "\"");
}

// Gives the position in table.groups, which Node::group and Step::group hold, so the order of the
// groups must not change once something refers to them.
int groupNamed (const std::string& name, const Words& words, const StructureTable& table)
{
    const auto found =
        std::find_if (table.groups.begin(), table.groups.end(), [&] (auto& g) { return g.name == name; });
    if (found == table.groups.end())
        words.fail ("there is no group \"" + name + "\"");
    return static_cast<int> (found - table.groups.begin());
}

// The key is already consumed. A branch must take exactly the words that belong to its key,
// because the next word left over is read as a key itself.
void readProperty (Node& node, const std::string& key, Words& words, const StructureTable& table)
{
    if (key == "group")
        node.group = groupNamed (words.argument(), words, table);
    else if (key == "help")
    {
        // Label and help share one string, and caption() cuts it at the first colon: "Mix" with
        // the help "Wet part" becomes "Mix:Wet part". The limit counts bytes, not characters.
        node.label += ":" + words.argument();
        if (node.label.size() > longestLabel)
            words.fail ("a label and its help text hold " + std::to_string (longestLabel) + " bytes together");
    }
    else if (key == "host")
        node.host = words.integer();
    else if (key == "preset")
        node.preset = words.integer();
    else if (key == "unit")
        node.unit = words.integer();
    else if (key == "default")
        node.start = words.number();
    else if (key == "steps")
        node.steps = words.integer();
    else if (key == "slide")
        node.slide = words.number();
    else if (key == "proc")
        node.proc = words.integer();
    else if (key == "triggers")
        node.triggers = true;
    else if (key == "parent")
        node.parent = words.address();
    else if (key == "curve")
        node.curves.push_back (readCurve (words));
    else if (key == "box")
        for (auto* side : { &node.x, &node.y, &node.w, &node.h })
            *side = words.number();
    else if (key == "cells")
        for (auto* count : { &node.columns, &node.rows, &node.extra })
            *count = words.integer();
    else if (key == "drive")
    {
        // Read in a statement of its own, because C++ doesn't fix the order in which function
        // arguments are evaluated and the component stands before the index.
        const auto component = componentNamed (words.argument(), words);
        node.drives.emplace_back (component, words.integer());
    }
    else if (key == "sync")
    {
        if (words.argument() != "bar")
            words.fail ("a shape plays in step with the bar, or without \"sync\"");
        node.inBars = true;
    }
    else
        words.fail ("a node has no \"" + key + "\"");
}

void readProperty (StructureTable::Slot& slot, const std::string& key, Words& words)
{
    // Both keys begin with a parameter's name, so it is read before the key is looked at.
    auto parameter = words.argument();
    if (key == "follow")
        slot.follows.emplace_back (std::move (parameter), words.address());
    else if (key == "set")
        slot.sets.emplace_back (std::move (parameter), words.number());
    else
        words.fail ("a slot has no \"" + key + "\"");
}
} // namespace

StructureTable StructureTable::read (const std::string& path)
{
    StructureTable table;
    Words words (path);

    while (const auto entry = words.next())
    {
        // Also catches a surplus word, such as a fourth value after a group's name, accent and
        // lock.
        if (! words.beganEntry())
            words.fail ("an entry begins at the margin");

        if (*entry == "view")
        {
            readProperties (words,
                            [&] (const std::string& key)
                            {
                                if (key == "size")
                                    for (auto* side : { &table.width, &table.height })
                                        *side = words.number();
                                else if (key == "device")
                                    table.device = words.argument();
                                else
                                    words.fail ("the view has no \"" + key + "\"");
                            });
        }
        else if (*entry == "group")
        {
            Group group;
            group.name = words.argument();
            // Hexadecimal: "ff8000" is red 255, green 128, blue 0.
            group.accent = static_cast<std::uint32_t> (std::stoul (words.argument(), nullptr, 16));
            group.lock = words.integer();
            table.groups.push_back (group);
        }
        else if (*entry == "path")
        {
            readProperties (words,
                            [&] (const std::string& group) {
                                // Here the key is itself the group's name and its value the
                                // caption. The middle stays 0 until placePath().
                                table.path.push_back ({ groupNamed (group, words, table), words.argument() });
                            });
        }
        else if (*entry == "slot")
        {
            Slot slot;
            slot.type = words.integer();
            readProperties (words, [&] (const std::string& key) { readProperty (slot, key, words); });
            table.slots.push_back (std::move (slot));
        }
        else
        {
            const auto kind =
                std::find_if (std::begin (kinds), std::end (kinds), [&] (auto& k) { return *entry == k.first; });
            if (kind == std::end (kinds))
                words.fail ("\"" + *entry + "\" is no kind of entry");

            Node node;
            node.kind = kind->second;
            node.address = words.address();
            node.label = words.argument();
            // These defaults depend on the kind and must be set before the properties are read, so
            // that "default" and "unit" can still replace them.
            if (node.kind == Kind::centred)
                node.start = 0.5f;
            if (node.kind == Kind::toggle)
                node.unit = unit::onOff;

            readProperties (words, [&] (const std::string& key) { readProperty (node, key, words, table); });
            // The node isn't in the table yet, so a hit is an earlier one. Unique addresses let
            // find() stop at its first match.
            if (table.find (node.address) != nullptr)
                words.fail ("two nodes have this address");
            table.nodes.push_back (std::move (node));
        }
    }

    // Runs after the last entry, so that a slot or a node can name a node further down. The
    // message spells out the address because the reader has moved past the place that used it.
    const auto mustBeThere = [&] (const Address& address)
    {
        if (table.find (address) == nullptr)
            words.fail ("there is no node " + std::to_string (address.level) + "." + std::to_string (address.index));
    };
    for (const auto& slot : table.slots)
        for (const auto& [parameter, node] : slot.follows)
            mustBeThere (node);
    // A default Address, -1 in both parts, means that there is no parent.
    for (const auto& node : table.nodes)
        if (node.parent != Address())
            mustBeThere (node.parent);

    // From the table's pixels to fractions of the view: with a width of 1000, x 250 becomes 0.25.
    // It waits until here because "view" may stand below the nodes, and it must happen once only.
    // Nodes without a group keep their values.
    for (auto& node : table.nodes)
        if (node.isControl())
        {
            node.x /= table.width;
            node.w /= table.width;
            node.y /= table.height;
            node.h /= table.height;
        }
    table.placePath();
    return table;
}

/** Spreads the names over the view's height, and tells each switch where its own stands. */
void StructureTable::placePath()
{
    // With a height of 400 and three names, 372 pixels remain between the margins, 124 for each
    // name, and the middles are 76, 200 and 324. With an empty path the loop doesn't run and the
    // quotient is never used.
    constexpr float margin = 14.0f;
    const auto room = (height - 2.0f * margin) / static_cast<float> (path.size());
    for (std::size_t i = 0; i < path.size(); ++i)
    {
        path[i].middle = juce::roundToInt (margin + (static_cast<float> (i) + 0.5f) * room);
        for (auto& node : nodes)
        {
            // switchOf() gives a pointer to const, so the loop finds the same node again by its
            // address to change it.
            if (&node != switchOf (path[i]))
                continue;
            // With a middle of 76, "Sub:Adds depth" becomes "Sub:W(76):Adds depth". The caption
            // before the colon stays as it was, so later calls of switchOf() still match it.
            node.label.insert (node.label.find (':') + 1, "W(" + std::to_string (path[i].middle) + "):");
            // The check made at "help" came before this insertion, so the length is tested again.
            if (node.label.size() > longestLabel)
                throw std::runtime_error (path[i].caption + ": label and help text are too long together");
        }
    }
}

// Compares captions, not whole labels, and skips other kinds, so a knob may share the name. The
// first match in table order wins. The pointer goes into nodes and is invalid once that vector
// reallocates.
const StructureTable::Node* StructureTable::switchOf (const Step& step) const
{
    const auto found = std::find_if (nodes.begin(), nodes.end(),
                                     [&] (auto& n) { return n.kind == Kind::toggle && n.caption() == step.caption; });
    return found == nodes.end() ? nullptr : &*found;
}

const StructureTable::Node* StructureTable::find (Address address) const
{
    const auto found = std::find_if (nodes.begin(), nodes.end(), [&] (auto& n) { return n.address == address; });
    return found == nodes.end() ? nullptr : &*found;
}

// Drops leading "+" and "*" and stops at the first colon: "+Mix:Wet part" gives "Mix". Without a
// colon, substr() cuts the huge length down to the rest of the label. A label of nothing but marks
// gives an empty string.
std::string StructureTable::Node::caption() const
{
    const auto first = label.find_first_not_of ("+*");
    return first == std::string::npos ? std::string() : label.substr (first, label.find (':', first) - first);
}

// "Mix:NAME_Wet:More" gives "Wet". The mark includes its colon, so it is still found after
// placePath() has put "W(76):" in front of it.
std::string StructureTable::Node::hostName() const
{
    constexpr std::string_view mark = ":NAME_";
    const auto found = label.find (mark);
    if (found == std::string::npos)
        return caption();

    const auto name = found + mark.size();
    return label.substr (name, label.find (':', name) - name);
}
