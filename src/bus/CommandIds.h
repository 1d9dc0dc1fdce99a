#pragma once

/** Every message of the bus: its id and what it carries. "node" means that i1 to i4 name a shape generator (rack,
    level, slot, index); "named" that its fields have names, in a struct that carries the id: see bus/NamedMessage.h.
   Ids are never renumbered. */
namespace command
{
enum Id : int
{
    first = 502,

    // Engine to editor: the shapes beside the curve.
    previewFlash = 502, // named

    // Engine to editor: window, browser and meters.
    viewProportion = 507,     // named
    factoryInstalled = 508,   // named
    presetSaved = 509,        // named
    inputLevel = 511,         // named
    outputLevel = 512,        // named
    presetIsOn = 513,         // named
    elementList = 514,        // named
    elementValue = 516,       // named
    elementVisible = 517,     // named
    elementShape = 518,       // named
    visualiserData = 519,     // object WTS_Structure
    elementLabel = 527,       // named
    undoState = 528,          // named
    elementsHideOrShow = 529, // look again which elements are visible
    presetLoadFailed = 531,   // named
    presetSaveFailed = 542,   // named
    presetHasNoFile = 543,    // and must be saved by hand before the next one loads
    browserState = 544,       // named
    scaleNotice = 545,        // named

    // Engine to editor: the shape-generator editor.
    openNode = 546,          // named
    nodeShape = 552,         // named
    morphPreview = 554,      // named
    morphValues = 557,       // named
    gridChoice = 559,        // named
    gridFull = 560,          // named
    gridNotice = 563,        // named
    midiMap = 564,           // named
    midiActivity = 565,      // notes or controllers came in
    curveRange = 567,        // named
    nodeValues = 575,        // named
    infoLabel = 577,         // named
    closeNodeEditor = 578,   // node -1
    preferenceChanged = 579, // i5 preference; i6 its value, 0 or 1
    packImported = 580,      // named

    // Editor to engine: nodes, preferences and presets.
    openNodeEditor = 1002,     // named
    setPreference = 1005,      // i5 preference; i6 1 on; text: for preference::exportFolder its folder
    requestNode = 1006,        // named
    leaveNodeEditor = 1007,    // named
    queuePreset = 1010,        // named
    loadPresetPart = 1011,     // named
    setAutoSaveSession = 1015, // named
    savePreset = 1017,         // named
    keepPresetList = 1025,     // named
    presetFileMoved = 1036,    // named
    setPresetEdited = 1040,    // named
    setFavourite = 1041,       // named
    randomiseParameters = 1042,
    setLockMode = 1043, // named

    // Editor to engine: shape lists from the main view's morph menus.
    insertShape = 1018,   // named
    removeShape = 1019,   // named
    replaceShapes = 1020, // named
    reverseShapes = 1021, // named
    scaleShapes = 1022,   // named
    stepTemplate = 1023,  // named
    curveTemplate = 1024, // named

    // Editor to engine: MIDI map and what the window remembers.
    setMidiLearn = 1026,    // named
    editMidiBinding = 1027, // named
    clearMidiMappings = 1028,
    keepMidiBindings = 1029,  // named
    forgetLearnedMidi = 1031, // the user doesn't want to keep it
    refreshMidiDefault = 1032,
    configureVisualiser = 1033, // named
    setHelpShown = 1037,        // i5 1 shown
    setSettingsShown = 1038,    // i5 1 shown
    setMeterMode = 1039,        // i5
    setEditorHeight = 1044,     // i5

    // Editor to engine: the shapes of the open node.
    updateShape = 1046,        // named
    resendShape = 1047,        // named
    updateShapeChopped = 1048, // named
    chopShapes = 1049,         // named
    optimiseShapes = 1050,     // named
    replaceAllShapes = 1051,   // named
    addShape = 1053,           // named
    appendShape = 1055,        // named
    deleteShape = 1056,        // named
    restoreShapes = 1057,      // named
    reorderShapes = 1059,      // named
    selectShape = 1060,        // named

    // Editor to engine: the grid.
    flashPendingPreview = 1063, // named
    gridMode = 1071,            // named
    pickCell = 1072,            // named
    gridRate = 1073,            // named
    recallCells = 1074,         // named
    addGridShape = 1075,        // named
    hoverCell = 1076,           // named
    gridBack = 1077,            // named
    hiveStep = 1078,            // named
    setCells = 1079,            // named
    setCellsAndLevel = 1080,    // named
    setMorphMode = 1081,        // named

    // Editor to engine: knobs and their undo.
    requestLabel = 1064, // named
    recordValue = 1065,  // named
    undoParameter = 1068,
    redoParameter = 1069,
    installFactory = 1087,
    importPack = 581, // named
    requestElements = 1088,
    resetChainStates = 1093,
    refreshActiveSlots = 1094,

    // Editor to engine: properties of the open node.
    setPencilMode = 1082,        // named
    setGridX = 1083,             // named
    setGridY = 1084,             // named
    setGridLink = 1085,          // named
    setGridSnap = 1086,          // named
    setComponentLabelled = 1089, // named
    setModulator = 1090,         // named
    setComponent = 1091,         // named
    setShapeSpeed = 1092,        // named

    last = 1094
};

constexpr bool isKnown (int id) { return id >= first && id <= last; }
} // namespace command
