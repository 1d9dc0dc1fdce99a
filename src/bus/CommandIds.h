#pragma once

/** Every message of the bus. Most are structs that have the id: search for it to see what they carry. The others say
    all by their name. Ids are never renumbered. */
namespace command
{
enum Id : int
{
    first = 502,

    // Engine to editor: the shapes beside the curve.
    previewFlash = 502,

    // Engine to editor: window, browser and meters.
    viewProportion = 507,
    factoryInstalled = 508,
    presetSaved = 509,
    inputLevel = 511,
    outputLevel = 512,
    presetIsOn = 513,
    elementList = 514,
    elementValue = 516,
    elementVisible = 517,
    elementShape = 518,
    visualiserData = 519,
    elementLabel = 527,
    undoState = 528,
    elementsHideOrShow = 529,
    presetLoadFailed = 531,
    presetSaveFailed = 542,
    presetHasNoFile = 543, // it must be saved by hand before the next one loads
    browserState = 544,
    scaleNotice = 545,

    // Engine to editor: the shape-generator editor.
    openNode = 546,
    nodeShape = 552,
    morphPreview = 554,
    morphValues = 557,
    gridChoice = 559,
    gridFull = 560,
    gridNotice = 563,
    midiMap = 564,
    midiActivity = 565,
    curveRange = 567,
    nodeValues = 575,
    infoLabel = 577,
    closeNodeEditor = 578,
    preferenceChanged = 579,
    packImported = 580,

    // Editor to engine: nodes, preferences and presets.
    openNodeEditor = 1002,
    setPreference = 1005,
    requestNode = 1006,
    leaveNodeEditor = 1007,
    queuePreset = 1010,
    loadPresetPart = 1011,
    setAutoSaveSession = 1015,
    savePreset = 1017,
    keepPresetList = 1025,
    presetFileMoved = 1036,
    setPresetEdited = 1040,
    setFavourite = 1041,
    setLockMode = 1043,
    installFactory = 1087,
    importPack = 581,

    // Editor to engine: shape lists from the main view's morph menus.
    insertShape = 1018,
    removeShape = 1019,
    replaceShapes = 1020,
    reverseShapes = 1021,
    scaleShapes = 1022,
    stepTemplate = 1023,
    curveTemplate = 1024,

    // Editor to engine: MIDI map and what the window remembers.
    setMidiLearn = 1026,
    editMidiBinding = 1027,
    clearMidiMappings = 1028,
    keepMidiBindings = 1029,
    forgetLearnedMidi = 1031, // the user doesn't want to keep it
    refreshMidiDefault = 1032,
    configureVisualiser = 1033,
    setHelpShown = 1037,
    setSettingsShown = 1038,
    setMeterMode = 1039,
    setEditorHeight = 1044,

    // Editor to engine: the shapes of the open node.
    updateShape = 1046,
    resendShape = 1047,
    updateShapeChopped = 1048,
    chopShapes = 1049,
    optimiseShapes = 1050,
    replaceAllShapes = 1051,
    addShape = 1053,
    appendShape = 1055,
    deleteShape = 1056,
    restoreShapes = 1057,
    reorderShapes = 1059,
    selectShape = 1060,

    // Editor to engine: the grid.
    flashPendingPreview = 1063,
    gridMode = 1071,
    pickCell = 1072,
    gridRate = 1073,
    recallCells = 1074,
    addGridShape = 1075,
    hoverCell = 1076,
    gridBack = 1077,
    hiveStep = 1078,
    setMorphMode = 1081,

    // Editor to engine: knobs and their undo.
    requestLabel = 1064,
    recordValue = 1065,
    undoParameter = 1068,
    redoParameter = 1069,
    requestElements = 1088,
    resetChainStates = 1093,
    refreshActiveSlots = 1094,

    // Editor to engine: properties of the open node.
    setPencilMode = 1082,
    setGridX = 1083,
    setGridY = 1084,
    setGridLink = 1085,
    setGridSnap = 1086,
    setComponentLabelled = 1089,
    setModulator = 1090,
    setComponent = 1091,
    setShapeSpeed = 1092,

    last = 1094
};

constexpr bool isKnown (int id) { return id >= first && id <= last; }
} // namespace command
