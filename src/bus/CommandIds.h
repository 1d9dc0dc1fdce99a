#pragma once

/** Every message of the bus: its id and what it carries. "node" means that i1 to i4 name a shape generator (rack,
    level, slot, index). Ids are never renumbered. */
namespace command
{
enum Id : int
{
    first = 502,

    // Engine to editor: thumbnails of the open shape-generator editor. i5 is the thumbnail, 0 to 9.
    previewFlash = 502,    // node; i5; i6 1 for the brighter flash: the shape changed
    previewPicked = 503,   // node; i5: the grid switched to this shape
    previewMarked = 504,   // node; i5: the third glow
    previewsCleared = 505, // node: all thumbnails go, new ones follow
    previewShape = 506,    // node; i5; object PAXE_SHAPE_Store: a thumbnail's shape

    // Engine to editor: window, browser and meters.
    viewProportion = 507,   // f1 proportion of the main view; i5 2: it shows controls; i6 its lock
    factoryInstalled = 508, // the preset files changed: read them again; i5 how many could not be written
    presetSaved = 509,      // text: the display name of the saved preset
    presetPathSaved = 510,  // text: its path, for the preset cache
    inputLevel = 511,       // f1, f2 peaks left and right; i5 1 while the host is stopped; i6 1 following the host
    outputLevel = 512,      // f1, f2 peaks left and right; i5 1
    presetIsOn = 513,       // text: its name; i5 edited; i6 favourite; i7 the last choice that the engine heard of
    elementList = 514,      // object: the main view's elements; i7 1
    elementValue = 516,     // f1 to f4, i5 element, i6 to i8: a moving knob; object PAXE_SHAPE_Store; object2 its trail
    elementVisible = 517,   // node; i5 element; i6 1 visible
    elementShape = 518,     // i5 element; object PAXE_SHAPE_Store
    visualiserData = 519,   // object WTS_Structure
    visualiserSelection = 521, // object: the reply to reportElements
    layoutEditor = 522,        // the shape-generator editor lays itself out
    redrawAll = 523,
    gridLeft = 524, // grid mode ended: flash the curve, restore the panel's buttons
    redrawCurve = 525,
    redrawCurveAndReport = 526, // the same, then the curve's parent hears of it; arrives after earlier replies
    elementLabel = 527,         // node; i5 element; i6 flag; text: a knob's value
    undoState = 528,            // i5 element to set or -1; i6, i7 undo and redo counts; f1 its value
    elementsHideOrShow = 529,   // look again which elements are visible
    elementHighlight = 530,     // i5 element; i6 1 on
    presetLoadFailed = 531,     // and up to 541: the number shown to the user is id - 530
    presetLoadFailedLast = 541,
    presetSaveFailed = 542, // text: its path; empty: it has no file, and is to be saved before the next one loads
    presetState = 544,      // text: the preset's name; i5 edited, i6 help and i7 settings shown, i8 favourite; f1 meter
                            // mode; f2 lock mode + 1; f3 1 while MIDI learn is on
    scaleNotice = 545,      // i5 scale; i6 root note

    // Engine to editor: the shape-generator editor.
    openNode = 546, // object: a copy of the SG to edit; i5, i6, f1, f2
    clearCurveUndo = 547,
    nodeChanged = 548, // node; object: a copy of the SG, which replaces the edited one and shows the editor
    nodeCopy = 549,    // node; object: a copy of the SG: the reply to requestNode
    relayoutWindow = 551,
    nodeShape = 552, // node; i5 shape; object PAXE_SHAPE_Store, copied into the edited SG
    endMorphPreview = 553,
    morphPreview = 554, // node; f1 1 when the value sits on a shape; object PAXE_SHAPE_Store: the morphed shape
    endMorphPreviewToo = 555,
    morphValue = 556,     // f1: the first value of MORPH
    morphValues = 557,    // node; f1: all three values of MORPH
    shapeUndoState = 558, // node or -1; i5 1 when shapes can be restored
    gridChoice = 559,     // node; i5 to i7 cells; i8 level
    gridBusy = 561,
    gridIdle = 562,
    gridNotice = 563,    // node; i5: rate or repeat state
    midiMap = 564,       // object: a new MIDI map; i5 1 learning; i6, i7 its options
    midiActivity = 565,  // notes or controllers came in
    panelCommand = 566,  // the side panel opens with the pencil
    curveRange = 567,    // f1, f2 displayed range of x; f3 1 to follow
    nodeMode = 571,      // i5 SG_MODE
    shapeSpeed = 572,    // node; i5 shape; f1 speed
    composedShape = 573, // node; i5 shape; object PAXE_SHAPE_Store, which the edited SG takes
    highlightSegments = 574,
    nodeValues = 575,        // node; object: the live values of the open node
    infoLabel = 577,         // text: shown in the side panel
    closeNodeEditor = 578,   // node -1
    preferenceChanged = 579, // i5 preference; i6 its value, 0 or 1
    packImported = 580,      // object presetPacks::Import: what came of importPack

    // Editor to engine: nodes, preferences and presets.
    openNodeEditor = 1002,       // node; f1, f2, f3 as curveRange
    openNodeEditorPencil = 1003, // the same with the pencil
    reopenNodeEditor = 1004,
    setPreference = 1005,   // i5 preference; i6 1 on; text: for preference::exportFolder its folder
    requestNode = 1006,     // node
    leaveNodeEditor = 1007, // node -1
    refreshHostParameters = 1009,
    queuePresetLoad = 1010,  // text: path; i6 1: save the edited one first; i7 number of the choice
    loadPreset = 1011,       // text: path; object: prefix; lock rule 0
    loadPresetLocked = 1012, // text: path; object: prefix; lock rule 1
    loadPresetAtOnce = 1013, // text: path; object: prefix
    replaceShapeList = 1014, // i2 level; i4 index; object: shapes
    randomiseAndRefresh = 1016,
    savePreset = 1017,      // text: path; i5 1 the user's; i6 1 favourite; i7 1 a copy for elsewhere
    presetList = 1025,      // object: the browser's list, kept for the next editor
    setPresetName = 1036,   // text: where the current preset lies now, or its name when its file is gone
    setPresetEdited = 1040, // i5 1 edited
    setFavourite = 1041,    // i5 1 favourite
    randomiseParameters = 1042,
    setLockMode = 1043, // i5: -1 none, 0 to 2 lock groups, 3 the user's

    // Editor to engine: shape lists from the main view's morph menus.
    insertShape = 1018,   // node; i5 after which; object PAXE_SHAPE_Store
    removeShape = 1019,   // node; i5
    replaceShapes = 1020, // node; object PAXE_SHAPE_Store or none
    reverseShapes = 1021, // node
    scaleShapes = 1022,   // node; f1 amount; f2 centre
    stepTemplate = 1023,  // node; i5 template
    curveTemplate = 1024, // node; i5 template

    // Editor to engine: MIDI map and what the window remembers.
    midiLearn = 1026,       // i5 1 on; i6 1 send the map again
    editMidiMapping = 1027, // i2 level; i4 index; i5 entry; i6 1 delete; i7 1 arm
    clearMidiMappings = 1028,
    keepMidiLearn = 1029,    // i5 1 on
    midiKeepQuestion = 1030, // i5 1 on
    midiOption = 1031,       // i5
    refreshMidiDefault = 1032,
    configureVisualiser = 1033, // f1 0 or -1 and further values
    reportElements = 1034,      // answered by visualiserSelection
    setDisplayOption = 1035,    // i5
    setHelpShown = 1037,        // i5 1 shown
    setSettingsShown = 1038,    // i5 1 shown
    setMeterMode = 1039,        // i5
    setEditorHeight = 1044,     // i5
    setManualState = 1045,      // i5 element; i6

    // Editor to engine: the shapes of the open node.
    updateShape = 1046,        // node; i5 shape; i6; object PAXE_SHAPE_Store
    resendShape = 1047,        // node; i5 shape
    updateShapeChopped = 1048, // node; i5 shape; i6 grid divisions; object PAXE_SHAPE_Store
    chopShapes = 1049,         // node
    optimiseShapes = 1050,     // node
    replaceAllShapes = 1051,   // node; object: an SG
    resendAllShapes = 1052,    // node
    addShape = 1053,           // node; i5 after which; f1 above 1: flat at f1 - 1
    insertShapeHere = 1054,    // node; i5; object PAXE_SHAPE_Store
    appendShape = 1055,        // node; object PAXE_SHAPE_Store
    deleteShape = 1056,        // node; i5 shape; i6 1 with undo
    restoreShapes = 1057,      // node
    forgetStoredShapes = 1058, // node
    reorderShapes = 1059,      // node; object std::vector<int>: the new order
    selectShape = 1060,        // node; i5 shape
    askRedrawCurve = 1061,
    askRedrawCurveAndReport = 1062,

    // Editor to engine: the grid.
    flashPendingPreview = 1063,
    gridMode = 1071,         // node; i5, i6, i7
    pickCell = 1072,         // node; i5, i6 cell
    gridRate = 1073,         // node; i5
    recallCells = 1074,      // node; i5 to i7 cells; i8 level; f1
    addGridShape = 1075,     // node; i5 level; i6 cell
    hoverCell = 1076,        // node; i5 level; i6 cell; i7
    gridBack = 1077,         // node
    hiveStep = 1078,         // node; i5 level; i6 step
    setCells = 1079,         // node; i5 to i7 cells
    setCellsAndLevel = 1080, // node; i5 to i7 cells; i8 level
    setMorphMode = 1081,     // node; i5 SG_SHAPE_MORPH_MODE

    // Editor to engine: knobs and their undo. i5 is the element.
    requestLabel = 1064,
    recordValue = 1065,      // i5
    recordGivenValue = 1066, // i5; f1
    setWorkingValue = 1067,  // i5; f1
    undoParameter = 1068,
    redoParameter = 1069,
    setUnit = 1070, // i2 level; i4 index; i6 unit
    installFactory = 1087,
    importPack = 581, // text: path of a pack
    requestElements = 1088,
    resetChainStates = 1093,
    refreshActiveSlots = 1094,

    // Editor to engine: properties of the open node.
    setPencilMode = 1082,        // node; i5
    setGridX = 1083,             // node; i5
    setGridY = 1084,             // node; i5
    setGridLink = 1085,          // node; i5
    setGridSnap = 1086,          // node; i5
    setComponentLabelled = 1089, // node; i5 component; f1 value
    setModulator = 1090,         // node; i5 component; i6 1 add, else remove
    setComponent = 1091,         // node; i5 component; f1 value
    setShapeSpeed = 1092,        // node; i5 shape; f1 speed

    last = 1094
};

constexpr bool isKnown (int id) { return id >= first && id <= last; }
} // namespace command
