#pragma once

#include "modulation/PAXE_SHAPE_Store.h"

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

/** What the marks in a control's label say. Parsed once, by the engine, when it builds the element. */
struct FFX_Props
{
    bool trail = true;           // without ":NOTRAIL:"
    bool allowEdit = true;       // without ":NOEDIT:"
    bool bipolar = false;        // ":ISBIPOLAR:"
    bool response = false;       // ":ISRESPONS:"
    bool zoomable = false;       // ":ISZOOMABLE:"
    bool randomDbColour = false; // ":DBCLRAND:"
    bool noCurveDrawing = false; // ":NOCURVEDRAW:"
    bool updateAllProc = false;  // ":UPDATEALLPROC"
    bool resetOnRelease = false; // ":MOUSEUPDEFAULT"
    bool dynamics = false;       // ":ISDYNA:"
    bool note = false;           // caption with "NOTE:"
    bool globalPhase = false;    // ":NAME_OSC_PHASE_GLOBAL:"
    bool rate = false;           // caption with "RATE"
    bool lfe = false;            // caption with "+LFE:" or "+LFE*:"
    bool pitch24 = false;        // "PITCH24" behind the caption
    bool pitch1212 = false;      // the same with "PITCH1212"
    bool visual = false;         // ":VISUAL"
    bool invisible = false;      // ":INVISU"
    bool displayOnly = false;    // ":ISDISPLAY"
    bool outputVisual = false;   // ":OUTVISU1"

    // The written number less 1; -1: none.
    int visualDst = -1, visualRng = -1, visualOfs = -1, visualShp = -1;

    // The preset slots in ":H(n)" and ":S(n)", in order.
    std::vector<int> hides, shows;

    std::vector<int> amounts; // in ":A(n)": preset slots of what must not be at 0 for the switch to be heard
    int wayPlace = 0; // in ":W(n)": how far down the switch's name stands on the way of the sound, as soundWay tells it
};

/** Where a shape plays and how fast, drawn as dots on its curve. */
struct FFX_TRAIL_Struct
{
    float inX = 0.0f, inY = 0.0f, inLevel = 0.0f;
    float outX = 0.0f, outY = 0.0f, outLevel = 0.0f;
    int index = 0;
    bool on = false;
};

/** One control of the main view. Built by the chain from a master node, then handed over to the view with the whole
    list: the engine keeps nothing of it. */
struct FFX_Element
{
    enum Kind : int
    {
        nothing = 0,
        back = 1,
        superform1 = 2,
        superform2 = 3,
        superform3 = 4,
        superform4 = 5,
        superform5 = 6,
        plaque1 = 7,
        plaque2 = 8,
        followShape = 9,  // a shape that maps a value
        playedShape = 10, // a shape that plays
        otherShape = 11,
        knob = 17,   // 17 to 19
        button = 23, // a switch or a grid of choices
        front = 29,
        special = 35
    };

    // The node it stands for.
    int level = -1;
    int index = -1;
    int paramSlot = -1; // position in the list of host parameters, -1: none
    int kind = nothing;
    int vpgPreset = -1; // preset slot, by which ":H(n)" and ":S(n)" name elements
    int lockGroup = -1;
    int unit = 0;

    // Place and look. Fractions of the view.
    float x = 0.0f, y = 0.0f, w = 0.1f, h = 0.04f;
    int gridX = 16, gridY = 16;
    float labelPosX = 0.5f, labelPosY = 0.5f, labelSize = 0.0f;
    float valuePosX = 0.5f, valuePosY = 0.5f, valueSize = 0.0f;
    float proportion = 1.0f; // of the whole view, width / height
    bool visible = true;
    std::array<std::uint32_t, 13> colours{}; // ARGB, by controlColour
    std::array<float, 64> guiParams{};       // by controlSetting

    // Values, 0 to 1.
    float currentIn = 0.0f;
    float currentOut = 0.0f;
    float followOut = 0.0f;
    float defaultValue = 0.0f;
    int shapeCount = 1;

    // Texts, UTF-8.
    std::string finalLabel;               // caption, then marks after ":"
    std::optional<std::string> toldValue; // another node's value, which the engine tells; nothing: its own
    float labelHold = 0.0f;

    // What the view finds out from all the others.
    bool isActive = true; // no switch lets it sleep
    bool isHeard = false; // it is on, and not all of its amounts are at 0

    FFX_TRAIL_Struct trail;
    std::unique_ptr<PAXE_SHAPE_Store> shape; // only where a shape is drawn
    FFX_Props props;
};

/** The controls in master order. At most 255. */
using FFX_List = std::vector<std::unique_ptr<FFX_Element>>;
