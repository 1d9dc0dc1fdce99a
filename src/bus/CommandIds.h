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
    factoryInstalled = 508,   // the preset files changed: read them again; i5 how many could not be written
    presetSaved = 509,        // text: the display name of the saved preset
    presetPathSaved = 510,    // text: its path, for the preset cache
    inputLevel = 511,         // named
    outputLevel = 512,        // named
    presetIsOn = 513,         // text: its name; i5 edited; i6 favourite; i7 the last choice that the engine heard of
    elementList = 514,        // named
    elementValue = 516,       // named
    elementVisible = 517,     // named
    elementShape = 518,       // named
    visualiserData = 519,     // object WTS_Structure
    elementLabel = 527,       // named
    undoState = 528,          // named
    elementsHideOrShow = 529, // look again which elements are visible
    presetLoadFailed = 531,   // and up to 541: the number shown to the user is id - 530
    presetLoadFailedLast = 541,
    presetSaveFailed = 542, // text: its path; empty: it has no file, and is to be saved before the next one loads
    presetState = 544,      // text: the preset's name; i5 edited, i6 help and i7 settings shown, i8 favourite; f1 meter
                            // mode; f2 lock mode + 1; f3 1 while MIDI learn is on
    scaleNotice = 545,      // named

    // Engine to editor: the shape-generator editor.
    openNode = 546,          // named
    nodeShape = 552,         // named
    morphPreview = 554,      // named
    morphValues = 557,       // named
    gridChoice = 559,        // named
    gridNotice = 563,        // named
    midiMap = 564,           // object: a new MIDI map; i5 1 learning; i6, i7 its options
    midiActivity = 565,      // notes or controllers came in
    curveRange = 567,        // named
    nodeValues = 575,        // named
    infoLabel = 577,         // named
    closeNodeEditor = 578,   // node -1
    preferenceChanged = 579, // i5 preference; i6 its value, 0 or 1
    packImported = 580,      // object presetPacks::Import: what came of importPack

    // Editor to engine: nodes, preferences and presets.
    openNodeEditor = 1002,   // named
    setPreference = 1005,    // i5 preference; i6 1 on; text: for preference::exportFolder its folder
    requestNode = 1006,      // named
    leaveNodeEditor = 1007,  // named
    queuePresetLoad = 1010,  // text: path; i6 1: save the edited one first; i7 number of the choice
    loadPreset = 1011,       // text: path; object: prefix; lock rule 0
    loadPresetLocked = 1012, // text: path; object: prefix; lock rule 1
    setAutoSave = 1015,      // i5 1 on: an edited preset is saved before notes replace it
    savePreset = 1017,       // text: path; i5 1 the user's; i6 1 favourite; i7 1 a copy for elsewhere
    presetList = 1025,       // object: the browser's list, kept for the next editor
    setPresetName = 1036,    // text: where the current preset lies now, or its name when its file is gone
    setPresetEdited = 1040,  // i5 1 edited
    setFavourite = 1041,     // i5 1 favourite
    randomiseParameters = 1042,
    setLockMode = 1043, // i5: -1 none, 0 to 2 lock groups, 3 the user's

    // Editor to engine: shape lists from the main view's morph menus.
    insertShape = 1018,   // named
    removeShape = 1019,   // named
    replaceShapes = 1020, // named
    reverseShapes = 1021, // named
    scaleShapes = 1022,   // named
    stepTemplate = 1023,  // named
    curveTemplate = 1024, // named

    // Editor to engine: MIDI map and what the window remembers.
    midiLearn = 1026,       // i5 1 on; i6 1 send the map again
    editMidiMapping = 1027, // i2 level; i4 index; i5 entry; i6 1 delete; i7 1 arm
    clearMidiMappings = 1028,
    keepMidiLearn = 1029, // i5 1 on
    midiOption = 1031,    // i5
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
    importPack = 581, // text: path of a pack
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
