#pragma once

#include "bus/POST_COMMAND.h"
#include "chain/MidiMessages.h"
#include "chain/NodeIndex.h"
#include "chain/OpenNode.h"
#include "chain/PAXE_HOST_PARAM.h"
#include "chain/PresetContent.h"
#include "chain/PresetFile.h"
#include "chain/PresetMessages.h"
#include "chain/ViewMessages.h"
#include "engine/ENGINE_FX.h"
#include "modulation/ShapeMessages.h"

#include <array>
#include <map>
#include <memory>
#include <string>
#include <vector>

class SG_Processor;

/** What the processor hands to the root chain for one slice. Valid only during the call. */
struct ChainSlice
{
    SliceContext& context;
    StereoSpan audio;       // processed in place
    StereoSpan third;       // the host's third and fourth channel, where there are any
    StereoSpan mainDry;     // the untouched input; none while the host is stopped
    juce::MidiBuffer& midi; // the whole block's; a slot may add events
    float& beatOffset;      // 0 to 1, 0.5: none; written by a Volume slot
};

/** The effect chain: eight effect slots, and the master nodes that move everything in them. One for each plug-in
    instance, owned by its processor.

    All of it belongs to the engine's thread: the audio thread, or the message thread while no audio arrives and the
    editor drives the engine. Functions that differ say so. The editor sends messages; all that it reads here itself is
    what stays as the structure document has it: host parameters, the view's proportion, the types of the slots.

    Each concern has its own source file:
        ENGINE_FX_CHAIN.cpp        life cycle, look-up, small services
        ChainSlice.cpp             one slice of sound, MIDI that moves parameters
        ChainDocument.cpp          building the chain from the structure document
        ChainTree.cpp              repair and order of the master nodes
        ChainHostParams.cpp        host parameters
        ChainMidiMap.cpp           MIDI learn, the MIDI map and its file
        ChainElements.cpp          the controls that the main view draws
        ChainValues.cpp            values and labels to and from the editor
        ChainOpenNode.cpp          the node in the shape editor
        ChainGrid.cpp              the grid that composes its shapes
        ChainPresets.cpp           presets and the host's state */
class Engine_FX_Chain : public POST_COMMAND
{
public:
    static constexpr int maxLevels = 512;
    static constexpr int maxMasterNodes = 256;
    static constexpr int numFixedNodes = 9;

    //==================================================================================================================
    // Life cycle

    Engine_FX_Chain();
    ~Engine_FX_Chain();

    void prepareToPlay (double sampleRate);

    //==================================================================================================================
    // Looking things up. Any address may be asked for; null: there is no such node.

    /** Level 0 and up: a master node. Level -1: parameter `index` of slot `slot`. */
    SG* get_SG (int rack, int level, int slot, int index) const;
    SG* get_SG (const SG_Address&) const;

    /** The first master node whose final label contains the text, case counts. */
    SG* Get_SG_containing (const juce::String& text) const;

    /** Null for a slot that doesn't exist. */
    Engine_FX* getSlot (int slot) const;

    //==================================================================================================================
    // One slice

    /** Moves every node, then runs the slots in place. `stopped`: the host doesn't play and the fade-out is over. Then
        the nodes still move, and the sound stays as it is. */
    void process_Stereo (ChainSlice&, bool stopped);

    /** Before the first slice of a song that begins out of silence: it sounds as in a new instance. */
    void beginSong();

    /** Before the first slice after a pause, under a sound that runs on. */
    void goOn();

    /** Once a block, before the first slice. `resync`: playing shapes take their place from the song again. */
    void update_Sync (bool resync, bool clearBuffers);

    void Clear_Buffer_After_Load_Preset();

    /** The next slices look anew at which slots are active and which nodes must run. */
    void rearmBurst();

    //==================================================================================================================
    // Structure document

    /** Builds slots and master nodes from the first child of "DFX". Rebuild_FX_and_send_to_GUI must follow. */
    void load_XML_PAXE_FX (const juce::XmlElement* top);

    /** Loads the built-in document and rebuilds. False: the document is damaged, and the chain has no slots. */
    bool loadBuiltInStructure();

    //==================================================================================================================
    // Tree

    /** After any change of the structure. `send`: the editor gets its settings and controls. Allocates. */
    void Rebuild_FX_and_send_to_GUI (bool send);

    void Check_and_Correct_Missing_Connection_In_SG_PARENT();
    void Down_SG_CHAIN_One_Level_Above_Level (int level);
    void Global_Reassign_FX_CHAIN (int oldLevel, int oldIndex, int newLevel, int newIndex);
    void MASTER_SG_CHAIN_Rebuild();
    void resend_MASTER_QOLT_LOCK_WH_INFO (bool send);

    enum class Relation
    {
        none,
        parent,
        modulator
    };

    /** How b depends on a. `component`: which of b's components a modulates, -1 for a parent. */
    static Relation are_they_parent_and_child (const SG& a, const SG& b, int* component = nullptr);

    /** The knob that moves a shape's morph menu, or null. */
    SG* get_PARENT_SG_move_this_one_auto (const SG& shape) const;

    //==================================================================================================================
    // Host parameters

    /** The processor registers its `unregistered`. */
    std::unique_ptr<PAXE_HOST_PARAM> HOST_PARAM_get_HOST_PARAM_from_MASTER_SG (SG& control);

    /** Once a block: takes what the host changed. `force`: the others as well. `stampTime`: the host is playing. */
    void HOST_PARAM_update_from_host (bool force, bool stampTime);
    void HOST_PARAM_init_all_values_before_preset_Load (bool initialLoad);

    /** Brings everything in line with new values, the host's parameters too. `fromHost`: the host itself restores its
        state, and hears of everything. The answer goes to tellHost: at once on the audio thread; any other thread lets
        go of the processor's callback lock first, because a host may wait for its own audio thread meanwhile. */
    [[nodiscard]] std::vector<juce::RangedAudioParameter*>
    HOST_PARAM_update_all_values_after_preset_Load (bool fromHost);

    /** Moves the host's parameters to where a preset has them, and nothing else. The answer as above. */
    [[nodiscard]] std::vector<juce::RangedAudioParameter*> moveHostParams (const juce::XmlElement& data);

    static void tellHost (const std::vector<juce::RangedAudioParameter*>& changed);

    int get_CALYTH_Scale() const; // a bit for each semitone of the chosen scale, 0: no scale
    int getRootNote() const;      // 0 to 127

    //==================================================================================================================
    // MIDI mapping

    /** The map says again what the controls have. After any change of theirs. */
    void MIDIMAP_CURRENT_VECTOR_RESET();
    void setMidiBinding (int hostParam, int channel, int controller); // 0, 0: none

    /** Whether presets without bindings get the user's default ones, which this does for the present one as well.
        `save`: the present map becomes the default. Touches no file. */
    void set_MIDIAUTO_ON (bool on, bool save);

    // The default's file. Not for the audio thread.
    static juce::File midiDefaultFile (const juce::File& preferencesFolder);
    static bool saveMIDIMappingToFile (const MidiMap&, const juce::File&);
    static MidiMap loadMIDIMappingFromFile (const juce::File&);

    //==================================================================================================================
    // The main view's controls

    /** Posts the whole list. */
    void OPENGL_Send_FFX_Data();

    //==================================================================================================================
    // Values and labels

    /** What a value means when the node's rate mode says so. */
    static int unitOf (const SG_Stored&);

    /** The text of its value is that of another node's. */
    static bool tellsOtherValue (const SG_Stored& node) { return node.CONNECTED_TO_CHILD_FX_LABEL_SG != -1; }

    /** The view writes the texts of the values that it has. It is told one when it asks, and where a text tells the
       value of another node. */
    void Send_Label_Value_for_this_sg (SG&, bool showsNow);

    /** The one way in for a control's value. The host's parameter isn't told. */
    void FX_SG_KNOB_SetValue (SG&, float value, bool showsNow);

    //==================================================================================================================
    // The node in the shape editor

    /** False: there is no such node. The window gets it all, and its values from now on. */
    bool openNodeEditor (SG_Address);

    /** What is left by the editor: nothing but the shapes that were drawn there. */
    void leaveNodeEditor();

    /** The open node, or null. */
    SG* openedNode() const;

    /** The same for a message that changes it. Null: it was meant for another node or sound. */
    SG* openedNode (const shapeMessage::Target&);

    /** Sends the open node as it is. */
    void GUI_Update_ALL_Editor();

    /** After any change of a node's shapes: the next slice plays them, the main view shows them. */
    void shapesChanged (SG&);

    /** Selects a shape of a node: the control that moves its MORPH goes there. */
    void GUI_Update_editor_set_shape_from_int (SG&, int shape);

    /** Moves one of a node's own components. MORPH rests on a shape once it is let go. */
    void SG_EDITOR_SGC_Set_Value_from_GUI_UP (SG&, int component, float value, bool isHeld);

    /** Gives a component of the open node a node that moves it, with the value that the component has, or takes it away
        again. Rebuilds the tree: addresses change, the open node's is kept up to date. */
    void setModulator (int component, bool isOn);

    /** Sends what the open node plays, when it changed. `force`: in any case. */
    void SG_EDITOR_SGC_Global_Update_to_GUI (bool force);

    /** Lets the grid shape the open node. `keepsShapes`: those that it finds will stand beside the present ones. */
    void MSH_Activate (bool keepsShapes, int bpm);

    /** Ends that. One step back then brings the old shapes. False: they are there again, or the grid wasn't open. */
    bool closeGrid (GridSession::Ending, GridPoints = GridPoints::alignNeighbours);

    /** Something else has taken away the shape that the grid works on. */
    bool isGridBroken();

    /** Sends what the grid made of the open node. `isNews`: all of it, and the new shape lights up. */
    void showGridShapes (bool isNews);

    //==================================================================================================================
    // Presets and the host's state

    /** Quick: writing it down takes a hundred times as long and needs no chain. */
    PresetContent getPresetContent() const;

    /** Takes over what a document holds. `fromHost`: the settings of the view as well. */
    void Load_XML_PAXE_PRESET (const juce::XmlElement* presetData, bool applyLocks, bool fromHost);

    /** Applies a preset, or posts why there is none. `initialLoad`: the standard preset of a new instance. */
    bool Load_QOLT_Preset (const presetFile::Document&, bool initialLoad);

    // The files behind both. Not for the audio thread; no chain needed.
    static presetFile::Document readPreset (const juce::File&);
    static bool Save_QOLT_Preset (const juce::XmlElement& root, const juce::String& deviceName, const juce::File&,
                                  const PresetTag&);

    //==================================================================================================================
    // Data. Plain, because the processor's commands work on it as well.

    std::vector<std::unique_ptr<Engine_FX>> slot_fx; // in the order in which the sound passes them

    std::vector<std::unique_ptr<SG>> sg_list; // master nodes, by level, then index
    std::vector<SG*> master_sg_list;          // what the view shows: these and fixed nodes, in drawing order

    std::vector<std::unique_ptr<PAXE_HOST_PARAM>> host_params; // in the host's order; never changes once made

    std::vector<std::unique_ptr<SG_Processor>> node_processors; // one for each parameter of each slot

    bool order_dirty = false;      // the next slice plans anew which nodes run
    bool compute_waveforms = true; // preference: VISUALS slots record
    bool aligns_grid = true;       // preference: the grid's shapes get common points
    bool awaits_grid = false;      // some node's shapes may still await curves or points

    /** What the structure document says of the view. */
    struct View
    {
        float proportion = 6.5f;  // width / height
        float screen_div = 0.75f; // the shape editor's split between curve and side panel
        float screen_div_follow = 0.75f;
        std::array<int, maxLevels> levelColours{};
    } view;

    OpenNode openNode;

    /** Of shapes that a preset replaced. Large: whoever loads on the audio thread has them freed elsewhere. */
    std::vector<std::shared_ptr<ShapeHistory>> pastHistories;

    struct Midi
    {
        MidiMap map;
        MidiMap user_default;
        bool map_changed = false;  // the processor posts the map
        bool automatic = false;    // presets without bindings get the user's default ones
        bool keep_learned = false; // presets leave the bindings alone
        int learn_host_param = -1; // armed for learning, -1: none
        bool has_learned = false;  // something that the user may want to keep
        bool has_moved = false;    // a control, by a learned controller: the processor marks the preset as edited
        bool seen = false;         // notes or controllers came in; the processor tells the window
    } midi;

    /** The preset that sounds. File, name and marks change with the sound and nowhere else, so that nothing is ever
       saved under another preset's name. */
    struct Preset
    {
        juce::String device_name; // heads every preset file
        juce::File file;          // none: the sound came with a project, or its file was deleted
        juce::String name{ "INIT" };
        bool star = false; // edited since it was loaded or saved; the window tells of controls that it moved
        bool favourite = false;
        int grid_value = 0;
        int lock_mode = -1; // -1: none, 0 to 2: lock sets, 3: the user's locks
    } preset;

private:
    std::array<std::unique_ptr<SG>, numFixedNodes> fixed_sg;     // backgrounds and plates
    std::vector<std::unique_ptr<SG_Processor>> chain_processors; // of the master nodes that move the slots' parameters

    double sample_rate = -1.0;
    bool sound_is_new = true; // the next slice is the first one of all, of a preset or of a song

    /** Sends what VISUALS slots record to the editor. */
    struct Scopes final : VisualOutbox
    {
        explicit Scopes (Engine_FX_Chain& c)
            : chain (c)
        {
        }
        void postScope (const VISUALIZER_for_WTS_Structure&) override;
        Engine_FX_Chain& chain;
    } scopes{ *this };

    /** What a label says of its control. Reading them all takes longer than a short block, so it is done before the
        window opens and kept. */
    const FFX_Props& marksOf (const SG& control);
    std::map<std::string, FFX_Props, std::less<>> label_marks;

    void holdNearestShape (SG&);
    void closeGridIn (PresetContent&) const;
    GridSession::Result gridResult (GridSession::Ending, GridPoints) const;

    /** When the nodes' running order was last planned, and from what. */
    struct Planning
    {
        std::vector<SG_Processor*> order; // all that the plan reached
        std::vector<SG_Processor*> roots; // of the node processors, those that must run
        std::vector<bool> activeSlots, activeSlotsBefore;
        bool showsScopes = false;
        double bpm = 0.0;
        int numerator = 0, denominator = 0;
        double barSeconds = 2.0;
        int burstsLeft = 3;
        double burstSeconds = 0.0; // until the next one
        double scanSeconds = 0.0;  // until the slots are asked again whether they are active
        unsigned sliceCount = 0;
    } planning;

    bool get_READAHEAD() const; // a Volume slot reads ahead
    void processNodes (ChainSlice&);
    void processSlots (ChainSlice&, bool stopped);
    void learnMidi (const ChainSlice&);
    void applyMidiMap (const ChainSlice&);
    void rebuildProcessors();
    void HOST_PARAM_create_vector();
    void relinkHostParameters();
    static bool isDisplaySetting (const SG& control);
    bool isLocked (const SG& control) const;
    void compactIndices();
    void chooseKinds();

    NodeIndex nodeIndex;
};
