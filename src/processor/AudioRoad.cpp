/*
 * Turns the host's blocks into slices of at most 64 samples and runs them through the effect
 * chain. A block first settles position, parameters, waiting commands and sync; then each slice
 * reads its MIDI, runs the chain and is faded. Three gains persist between slices: `wet` blends
 * dry and effect as the song starts and stops, `presetGain` mutes the sound around a queued
 * preset, and `startUp` eases the effect in at the beginning. While the host is idle,
 * `driveWithoutHost` sends silent blocks down the same path, so commands and presets still arrive.
 */
#include "processor/EngineCommands.h"
#include "processor/PluginProcessor.h"

namespace
{
constexpr double fadeOutMs = 100.0; // of the effect when the transport stops
constexpr double fadeInMs = 5.0;
constexpr double shortestSilenceMs = 1.0; // else it may be a sound on its way through 0
constexpr float silence = 0.001f;
constexpr double presetFadeMs = 1000.0 / 23.0;
constexpr double presetPauseSeconds = 0.17;
constexpr double startUpSeconds = 0.5;
constexpr double meterPeriodMs = 100.0;
constexpr double longestGapMs = 100.0;          // between two blocks, on top of a block's own length
constexpr std::uint32_t longestPauseMs = 30000; // of a render, while the host waits for a disk or another plug-in
constexpr int presetChannel = 2;

/** A host that sends a NaN or an infinity would else leave it in filters and delay lines for good. */
void copyFinite (const float* from, float* to, int length)
{
    // A missing channel counts as silence, so a block without inputs needs no path of its own.
    if (from == nullptr)
    {
        std::fill_n (to, length, 0.0f);
        return;
    }
    for (int i = 0; i < length; ++i)
        to[i] = std::isfinite (from[i]) ? from[i] : 0.0f;
}

float peak (const float* samples, int length)
{
    float highest = 0.0f;
    for (int i = 0; i < length; ++i)
        highest = std::max (highest, std::abs (samples[i]));
    return highest;
}

/** True once each meter period. */
bool meterIsDue (double& elapsedMs, double sliceMs)
{
    elapsedMs += sliceMs;
    if (elapsedMs <= meterPeriodMs)
        return false;
    // Keeps what is left over instead of starting at 0, so the average period stays right: 99 ms
    // plus a slice of 1.5 ms reports and leaves 0.5.
    elapsedMs -= meterPeriodMs;
    return true;
}
} // namespace

void PAXEAudioProcessor::processBlock (juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi)
{
    const juce::ScopedNoDenormals noDenormals;
    const auto length = buffer.getNumSamples();
    blockCount.fetch_add (1, std::memory_order_relaxed);
    lastBlockMs.store (juce::Time::getMillisecondCounter(), std::memory_order_relaxed);

    isRendering = isNonRealtime();
    clock.startBlock (isNonRealtime());
    const auto previousBlockMs = std::exchange (lastBlockLength, 1000.0 * length / sampleRate);
    // The previous block's length is added because that much time passes between calls anyway:
    // after 512 samples at 48 kHz, 10.7 ms, a gap begins beyond 110.7 ms. An offline clock has
    // none.
    const auto gap = ! clock.isOffline() && clock.now() - lastBlockTime > longestGapMs + previousBlockMs;
    lastBlockTime = clock.now();

    if (isSuspended())
    {
        // The buffer goes back as it came. These blocks still set `lastBlockTime`, so no gap shows
        // up afterwards; the request makes the next full block sync anew instead.
        resyncRequested = true;
        return;
    }

    readPosition();
    if (clock.isOffline() || (hostPosition.playing && hostPosition.samples == 0))
        startUp = 1.0f; // No sound came before that needs easing. Not every host says when it renders.
    chain.HOST_PARAM_update_from_host (gap, hostPosition.playing);
    COMMAND_RING_Main_POST_Routine_ENGINE();
    if (! presetLoad.pending) // one that is on its way still respects the locks
    {
        const auto editorIsOpen = editorOpen.load (std::memory_order_acquire);
        // Acts once, in the first block after the window closed. While a preset is pending the
        // exchange isn't made either, so a closing in that time is noticed later.
        if (std::exchange (blockSawEditor, editorIsOpen) && ! editorIsOpen)
        {
            midiLearn = false;
            chain.midi.learn_host_param = -1; // else the next controller would be learned instead of heard
            chain.preset.lock_mode = -1;
        }
    }
    update_Sync (gap, previousBlockMs);
    // Without `followTransport` the effect plays on while the song stands. Bypass stops it in both
    // cases, and `wet` then fades to the dry input. This has to follow `update_Sync`, which sets
    // `position` anew.
    position.playing = ! bypassed && (position.playing || ! followTransport);
    Update_Knobs_in_SG_CHAIN();

    const auto inputs = std::min (getTotalNumInputChannels(), buffer.getNumChannels());
    const auto outputs = std::min (getTotalNumOutputChannels(), buffer.getNumChannels());
    const auto input = [&] (int channel) { return channel < inputs ? buffer.getReadPointer (channel) : nullptr; };
    const auto output = [&] (int channel) { return channel < outputs ? buffer.getWritePointer (channel) : nullptr; };
    // A single input channel feeds both sides. Channels that the buffer lacks are passed as null:
    // silence on the way in, nothing written on the way out.
    PAXE_processBlock (position, { input (0), input (inputs == 1 ? 0 : 1) }, { output (0), output (1) }, length, midi);
    // Where the next block should begin if the song simply runs on; `update_Sync` starts from it.
    expectedPosition = expectedPosition.later (length, sampleRate);
    if (! hostHasPosition)
        hostPosition.samples += length; // Shapes look for their place in the song now and then: it has to move on.
}

void PAXEAudioProcessor::processBlockBypassed (juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi)
{
    // Bypass still runs the whole path, so the effect fades out instead of breaking off, and the
    // shapes keep their place. The setter restores the flag on return.
    const juce::ScopedValueSetter<bool> guard (bypassed, true);
    processBlock (buffer, midi);
}

void PAXEAudioProcessor::driveWithoutHost()
{
    const juce::ScopedTryLock lock (getCallbackLock());
    // A lock that is taken means that somebody else is at work on the engine, so this round is
    // skipped rather than waited for. A render gets a much longer limit, since its blocks may
    // pause for seconds without being over.
    if (! lock.isLocked() || isHostProcessing() || (isRendering && isHostProcessing (longestPauseMs)))
        return;

    const juce::ScopedNoDenormals noDenormals;
    clock.startBlock (false);
    chain.HOST_PARAM_update_from_host (false, hostPosition.playing);
    COMMAND_RING_Main_POST_Routine_ENGINE();
    if (presetLoad.pending && presetLoad.preset)
    {
        // Loading sets `fadingIn`, so the host's next block rises from this 0 into the new preset.
        presetGain = 0.0f;
        loadQueuedPreset(); // nobody hears a fade
    }
    update_Sync (false, 0.0);
    followTransport = true;
    Update_Knobs_in_SG_CHAIN();
    chain.rearmBurst();

    constexpr int silentBlock = 256;
    juce::MidiBuffer noEvents;
    // Null inputs are read as silence and null outputs are skipped, so only the state of the
    // engine moves on.
    PAXE_processBlock ({}, {}, {}, silentBlock, noEvents);
    previousPosition.playing = false; // the shapes have moved: a song that goes on where it was begins anew
}

//======================================================================================================================

void PAXEAudioProcessor::readPosition()
{
    const auto* host = getPlayHead();
    const auto told = host != nullptr ? host->getPosition() : juce::nullopt;
    hostHasPosition = told.hasValue();
    // The old `hostPosition` stays: `processBlock` counts its samples on, and `update_Sync` builds
    // a position from that count.
    if (! hostHasPosition)
        return;

    followSampleRate (*told);
    hostPosition = SongPosition::fromHost (*told, sampleRate);
    if (wrapperType == wrapperType_Standalone) // its play head knows the samples and nothing else
        hostPosition.playing = true;
}

void PAXEAudioProcessor::update_Sync (bool gap, double previousBlockMs)
{
    if (! hostHasPosition)
        hostPosition = SongPosition::alone (hostPosition.samples, sampleRate);
    hostPosition.playing = hostPosition.playing && ! bypassed;

    const auto offsetMoved = std::abs (beatOffset - previousBeatOffset) > 0.0f;
    // Must be asked before `previousPosition` is overwritten below.
    const auto jumped = hostPosition.jumpedFrom (previousPosition, previousBlockMs);
    // A block that has only come late isn't heard: the machine is busy, or renders for a host that doesn't say so.
    const auto songWentOn = hostHasPosition && hostPosition.playing && previousPosition.playing
                            && hostPosition.follows (previousPosition, previousBlockMs);
    // Time alone doesn't decide: a late block whose song position follows on from the last one
    // goes on as if nothing had happened.
    const auto wasAway = gap && ! songWentOn;
    if (wasAway)
        beginOutOfSilence();
    previousPosition = hostPosition;
    previousBeatOffset = beatOffset;

    const auto resync = std::exchange (resyncRequested, false) || wasAway;
    // The first flag stands for any break in the position, the second only for a request or a
    // return after a gap. A moved beat offset or a jump therefore sets the first alone.
    chain.update_Sync (offsetMoved || jumped || resync, resync);

    // After a break the count starts at the host's place. Otherwise it goes on from the sum of the
    // block lengths.
    if (jumped || resync)
        expectedPosition = hostPosition;
    expectedPosition = hostPosition.counted (expectedPosition);
    // The offset goes into the played position only. `expectedPosition` stays without it, else it
    // would be added again with every block.
    position = expectedPosition.shifted (beatOffset, sampleRate);
}

//======================================================================================================================

void PAXEAudioProcessor::PAXE_processBlock (const SongPosition& start, StereoInput input, StereoSpan output, int length,
                                            juce::MidiBuffer& midi)
{
    // An empty block has no slices, and the loop below would drop its events.
    if (length == 0)
        readMidi (midi, 0, std::numeric_limits<int>::max());

    for (int offset = 0; offset < length; offset += sliceSamples)
    {
        // A block of 150 samples gives slices of 64, 64 and 22.
        const auto count = std::min (sliceSamples, length - offset);
        const auto isLast = offset + count == length;
        // The last slice also takes events stamped at or beyond the block's end, which no slice
        // would read otherwise.
        readMidi (midi, offset, isLast ? std::numeric_limits<int>::max() : offset + count);
        PAXE_processBlock_SUB (start.later (offset, sampleRate), input, output, offset, count, midi);
        clock.advance (1000.0 * count / sampleRate);
    }
}

void PAXEAudioProcessor::PAXE_processBlock_SUB (const SongPosition& at, StereoInput input, StereoSpan output,
                                                int offset, int length, juce::MidiBuffer& midi)
{
    std::array<float, sliceSamples> left, right, dryLeft, dryRight;
    copyFinite (input.left != nullptr ? input.left + offset : nullptr, left.data(), length);
    copyFinite (input.right != nullptr ? input.right + offset : nullptr, right.data(), length);
    // The chain works in place on `left` and `right`, and the host's output may be the same memory
    // as its input. The fades below need the untouched input, so it is kept here.
    dryLeft = left;
    dryRight = right;
    const StereoSpan audio{ left.data(), right.data() };
    const auto sliceMs = 1000.0 * length / sampleRate;
    const auto shown = editorOpen.load (std::memory_order_relaxed);

    // The timer is asked first so that it runs on while the window is closed.
    if (meterIsDue (inputMeterMs, sliceMs) && shown) // Allowed here: the window shows it.
        post (named (viewMessage::InputLevel{ peak (left.data(), length), peak (right.data(), length), ! at.playing,
                                              followTransport }));

    // Has to come before `silentMs` is updated: a playing slice sets that to 0, and `beginSong`
    // needs to know how long the silence before it was.
    if (! std::exchange (wasPlaying, at.playing) && at.playing)
        beginSong();
    if (at.playing || std::max (peak (left.data(), length), peak (right.data(), length)) > silence)
        silentMs = 0.0;
    else
        silentMs += sliceMs;

    // Not before the fade has ended: while `wet` is above 0 the chain goes on working, to have a
    // sound that can fade.
    const auto stopped = ! at.playing && wet <= 0.0f;
    triggers.clear();
    SliceContext context;
    context.count = length;
    context.offset = offset;
    context.sampleRate = sampleRate;
    context.bpm = at.bpm;
    context.numerator = at.numerator;
    context.denominator = at.denominator;
    context.playing = at.playing;
    context.songSample = at.samples;
    if (! stopped)
    {
        context.timeSeconds = at.seconds;
        context.ppqPosition = at.beats;
    }
    context.followTransport = followTransport;
    context.lastNote = lastNote;
    context.heldNote = heldNotes.note();
    context.heldVelocity = heldNotes.velocity();
    context.editorOpen = shown;
    context.pageUpHeld = pageUpHeld.load (std::memory_order_relaxed);
    context.pageDownHeld = pageDownHeld.load (std::memory_order_relaxed);
    context.triggers = &triggers;

    ChainSlice slice{ context, audio,     {}, stopped ? StereoSpan{} : StereoSpan{ dryLeft.data(), dryRight.data() },
                      midi,    beatOffset };
    // Learning ends inside the chain, and shows only in the index turning negative during the
    // slice.
    const auto wasArmed = chain.midi.learn_host_param >= 0;
    chain.process_Stereo (slice, stopped);
    if (wasArmed && chain.midi.learn_host_param < 0)
        markProjectChanged(); // Allowed here: a controller was learned.
    if (std::exchange (chain.midi.has_moved, false))
        presetIsEdited(); // Allowed here: a hand has turned a knob.
    // Brings back what a slot wrote during the slice. It bears on `playing` from the next block
    // on, since that is decided once per block.
    followTransport = context.followTransport;

    if (! stopped)
    {
        // Change per sample. At 48 kHz the effect rises in 240 samples and falls in 4800.
        const auto step = static_cast<float> (at.playing ? 1.0 / fadeInMs : -1.0 / fadeOutMs)
                          * static_cast<float> (1000.0 / sampleRate);
        // With `wet` at 1 in a playing song the rest of the slice is the effect alone, and needs
        // no mixing. While it stops, the loop runs to the end even at 0, because the dry sound has
        // to replace the effect.
        for (size_t i = 0; i < static_cast<size_t> (length) && ! (at.playing && wet >= 1.0f); ++i)
        {
            left[i] = (1.0f - wet) * dryLeft[i] + wet * left[i];
            right[i] = (1.0f - wet) * dryRight[i] + wet * right[i];
            wet = std::clamp (wet + step, 0.0f, 1.0f);
        }
    }

    if (std::exchange (chain.midi.map_changed, false) && shown)
        postMidiMap(); // Allowed here: somebody has just mapped a controller.

    // After the mix with the dry input, so that a change of preset mutes both.
    fadeAroundPreset (audio, length);

    for (size_t i = 0; i < static_cast<size_t> (length) && startUp < 1.0f; ++i)
    {
        // The fourth power keeps the effect low for long: halfway through the half second it
        // stands at 0.0625.
        const auto effect = startUp * startUp * startUp * startUp;
        left[i] = (1.0f - effect) * dryLeft[i] + effect * left[i];
        right[i] = (1.0f - effect) * dryRight[i] + effect * right[i];
        startUp = std::min (1.0f, startUp + static_cast<float> (1.0 / (startUpSeconds * sampleRate)));
    }

    if (meterIsDue (outputMeterMs, sliceMs) && shown) // Allowed here: the window shows it.
        post (named (viewMessage::OutputLevel{ peak (left.data(), length), peak (right.data(), length) }));

    seams[0].apply (left.data(), length, sampleRate);
    seams[1].apply (right.data(), length, sampleRate);
    if (output.left != nullptr)
        std::copy_n (left.data(), length, output.left + offset);
    if (output.right != nullptr)
        std::copy_n (right.data(), length, output.right + offset);
}

/** The host has been silent, whatever was heard last. */
void PAXEAudioProcessor::beginOutOfSilence()
{
    seams = {};
    // Sets up the next playing slice: it counts as a start, finds an endless silence behind it and
    // no effect left to fade, so `beginSong` begins at full level.
    wasPlaying = false;
    wet = 0.0f;
    silentMs = std::numeric_limits<double>::max();
}

/** The song starts, or goes on after a pause. */
void PAXEAudioProcessor::beginSong()
{
    // Sound is passing, so `wet` is left alone and the slice blends from dry to effect in 5 ms.
    // One quiet slice of 64 samples at 48 kHz lasts 1.33 ms and already counts as silence.
    if (silentMs < shortestSilenceMs)
    {
        if (wet <= 0.0f) // else the effect has heard all of the sound, and simply rises again
            chain.goOn();
        return;
    }

    // The effect has no sound to rise from: the first beat would begin with a tick of the plain input.
    chain.beginSong();
    if (wet > 0.0f)
        soundChangesAtOnce(); // that from before the pause still fades out
    wet = 1.0f;
}

//======================================================================================================================

void PAXEAudioProcessor::readMidi (const juce::MidiBuffer& midi, int from, int to)
{
    // Takes events from `from` up to but not including `to`, so that neighbouring slices don't
    // read one twice.
    for (auto event = midi.findNextSamplePosition (from); event != midi.cend() && (*event).samplePosition < to; ++event)
    {
        // Leaves out single bytes such as the MIDI clock, which have no data byte to read below,
        // and long system messages.
        if ((*event).numBytes != 2 && (*event).numBytes != 3)
            continue;
        const auto message = (*event).getMessage();
        // These messages end here: they neither change `lastNote` nor count as held.
        if (midiLoadsPresets && message.getChannel() == presetChannel)
        {
            loadMidiPresets (message);
            continue;
        }

        const auto first = message.getRawData()[1] & 0x7f;
        lastNote = first == 127 ? 1.0f : static_cast<float> (first) / 127.0f;
        // A note-on with velocity 0 isn't one for this test; it falls through to the note-off
        // branch and releases the note.
        if (message.isNoteOn())
        {
            heldNotes.press (message.getNoteNumber(), message.getFloatVelocity());
            if (centreNote != nullptr && midiMovesNote)
            {
                centreNote->beginChangeGesture();
                centreNote->setValueNotifyingHost (lastNote);
                centreNote->endChangeGesture();
            }
        }
        else if (message.isNoteOff())
            heldNotes.release (message.getNoteNumber());
        else if (message.isAllNotesOff() || message.isAllSoundOff())
            heldNotes.releaseAll();
    }
}

void PAXEAudioProcessor::loadMidiPresets (const juce::MidiMessage& message)
{
    // Here a note-on with velocity 0 counts too. The -10 lies outside MIDI's 0 to 127, so a note
    // isn't mistaken for a program change or the other way round.
    const auto note = message.isNoteOn (true) ? message.getNoteNumber() : -10;
    const auto program = message.isProgramChange() ? message.getProgramChangeNumber() : -10;
    // Doesn't end at the first match: when several rows answer to one message, they are taken in
    // turn, and the last that loads is heard.
    for (const auto& row : midiPresets.rows())
    {
        if (row.note != note && row.program != program)
            continue;
        const auto isOn = browser.savesEdits && chain.preset.star && row.file == chain.preset.file;
        if (row.preset.root != nullptr)
            saveEdits (Caller::note);
        if (isOn)
            continue; // it sounds as it was saved; the row still holds what was there before
        if (! chain.Load_QOLT_Preset (row.preset, false)) // Allowed here: the player asked for it.
            continue;
        // There is no fade or pause as with a queued preset: the new sound begins within the
        // block.
        soundChangesAtOnce();
        presetIsOn();
    }
}

//======================================================================================================================

void PAXEAudioProcessor::queuePreset (const juce::File& file)
{
    endPresetLoad (false);
    // The new number is worked out from the old one before the assignment replaces it. The
    // countdown is in samples, 8160 at 48 kHz, and starts running only once the sound has faded
    // out.
    presetLoad = { .pending = true,
                   .clearPending = true,
                   .countdown = static_cast<int> (presetPauseSeconds * sampleRate),
                   .number = presetLoad.number + 1 };
    files.run (
        [file, number = presetLoad.number]
        {
            // The file is read while this inner function is being made, so as part of the job.
            // What is left for the processor is to move the result into place.
            return [preset = Engine_FX_Chain::readPreset (file), number] (PAXEAudioProcessor& processor) mutable
            {
                if (auto& load = processor.presetLoad; load.number == number) // else another one was asked for since
                    load.preset = std::move (preset);
            };
        });
}

bool PAXEAudioProcessor::cancelQueuedPreset()
{
    if (! std::exchange (presetLoad.pending, false))
        return false;
    // The gain rises again from wherever the fade out had got to, over the old preset.
    presetLoad.fadingIn = true;
    endPresetLoad (false);
    return true;
}

void PAXEAudioProcessor::fadeAroundPreset (StereoSpan audio, int length)
{
    if (! presetLoad.pending && ! presetLoad.fadingIn)
        return;

    // Taken before the gain moves: the chain is cleared only in a slice that was silent from its
    // first sample, not in the one where the fade ends.
    const auto wasSilent = presetGain <= 0.0f;
    // At 48 kHz a full fade takes about 2087 samples, downwards while a preset is pending and
    // upwards after.
    const auto step = static_cast<float> (1000.0 / (presetFadeMs * sampleRate)) * (presetLoad.pending ? -1.0f : 1.0f);
    for (int i = 0; i < length; ++i)
    {
        audio.left[i] *= presetGain;
        audio.right[i] *= presetGain;
        presetGain = std::clamp (presetGain + step, 0.0f, 1.0f);
    }

    if (! presetLoad.pending)
    {
        // Once the gain is back at 1 this turns false, and later slices leave at the top.
        presetLoad.fadingIn = presetGain < 1.0f;
        return;
    }
    if (wasSilent && std::exchange (presetLoad.clearPending, false))
        chain.Clear_Buffer_After_Load_Preset();
    if (presetGain > 0.0f)
        return;
    // Counts whole slices of silence and may end below 0: 8160 samples take 128 slices of 64.
    if (presetLoad.countdown >= 1)
    {
        presetLoad.countdown -= length;
        return;
    }

    // A render may run faster than the disk delivers, so the outstanding jobs are finished here
    // rather than letting the song run on in silence.
    if (isNonRealtime())
        files.finishAll();
    loadQueuedPreset(); // Allowed here: nothing is heard.
}

void PAXEAudioProcessor::loadQueuedPreset()
{
    // `pending` stays set and the gain at 0, so the next slice asks again.
    if (! presetLoad.preset) // the disk is slow
        return;
    presetLoad.pending = false;
    // Set whether or not the preset loads: after a failure the old one has to become audible
    // again.
    presetLoad.fadingIn = true;
    const auto isOn = chain.Load_QOLT_Preset (*presetLoad.preset, false);
    if (isOn)
        presetIsOn();
    else
        postPreset(); // the old one stays
    endPresetLoad (isOn);
    // Handed over instead of destroyed here, where freeing its memory could hold up the sound.
    files.discard (std::exchange (presetLoad.preset, std::nullopt));
}

void PAXEAudioProcessor::presetIsOn()
{
    // The steps kept for undo belong to the preset that was replaced.
    forgetHistory();
    postPreset();
    markProjectChanged();
}

void PAXEAudioProcessor::markProjectChanged()
{
    // While the window is open only the count grows here; `tellHostOfChange` compares it with the
    // last count told.
    ++projectChanges;
    if (! editorOpen)
        tellHostOfChange(); // Allowed here: a note has called a preset.
}

void PAXEAudioProcessor::tellHostOfChange()
{
    // Read once: a change that comes in after this line leaves the counts unequal and is told next
    // time. Several changes since the last call are told as one.
    const auto changes = projectChanges.load();
    if (toldChanges.exchange (changes) == changes)
        return;
    const auto hasNoOtherWord = wrapperType == wrapperType_VST; // the framework tells a VST2's host nothing else
    updateHostDisplay (ChangeDetails().withNonParameterStateChanged (true).withProgramChanged (hasNoOtherWord));
    if (hostHearsOnlyParameters) // and not the one that spoke last
        for (auto* any : { getParameters().getFirst(), getParameters().getLast() })
            any->sendValueChangedMessageToListeners (any->getValue()); // it stays where it is
}

void PAXEAudioProcessor::forgetHistory()
{
    parameterHistory.Clear();
    if (! chain.pastHistories.empty())
        files.discard (std::exchange (chain.pastHistories, {}));
    post (named (viewMessage::UndoState{}));
}

presetMessage::ShownPreset PAXEAudioProcessor::shownPreset() const
{
    return { chain.preset.name, chain.preset.star, chain.preset.favourite };
}

void PAXEAudioProcessor::postPreset() { post (named (presetMessage::PresetIsOn{ shownPreset(), windowsChoice })); }

void PAXEAudioProcessor::presetIsEdited()
{
    // A turning knob comes here slice after slice, but the window is told only when the star first
    // appears.
    if (! std::exchange (chain.preset.star, true))
        postPreset();
}

void PAXEAudioProcessor::postMidiMap()
{
    post (named (
        midiMessage::MidiMapChanged{ chain.midi.map, midiLearn, chain.midi.keep_learned, chain.midi.has_learned }));
}

void PAXEAudioProcessor::postBrowserState()
{
    post (named (presetMessage::BrowserState{ .preset = shownPreset(),
                                              .showsHelp = browser.helpShown,
                                              .showsSettings = browser.settingsShown,
                                              .meterMode = browser.meterMode,
                                              .lockMode = chain.preset.lock_mode,
                                              .learnsMidi = midiLearn }));
    // A failure waits in this flag until the state is posted, and is then reported once.
    if (std::exchange (projectFailed, false))
        post (named (presetMessage::PresetLoadFailed{}));
}
