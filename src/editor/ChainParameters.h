/*
 * Gives the main view access to host parameters by slot number, the index into a vector of records
 * that belongs to someone else. Edits are bracketed by `beginGesture` and `endGesture`, and
 * `isHeld` reports the time between them.
 */
#pragma once

#include "chain/PAXE_HOST_PARAM.h"
#include "editor/mainview/ControlValues.h"

#include <vector>

/** The chain's host parameters, moved by the main view. Owned by the editor; message thread. */
class ChainParameters final : public HostParameters
{
public:
    using Records = std::vector<std::unique_ptr<PAXE_HOST_PARAM>>;

    explicit ChainParameters (const Records& r)
        : records (r)
    {
    }

    int size() const override { return (int) records.size(); }
    bool isChoice (int slot) const override { return record (slot).is_choice; }
    int numChoices (int slot) const override { return record (slot).choice_count; }
    juce::StringArray choices (int slot) const override;
    bool keepsOutput (int slot) const override { return record (slot).has_follow; }

    void beginGesture (int slot) override;
    void setValue (int slot, float value) override;
    void endGesture (int slot) override;

    float value (int slot) const { return record (slot).param->getValue(); }
    bool isHeld (int slot) const { return record (slot).gesture_active; }

private:
    /* The slot isn't checked: it must lie from 0 to size() - 1 and its pointer must not be null. */
    PAXE_HOST_PARAM& record (int slot) const { return *records[(size_t) slot]; }

    /* A reference, not a copy, so the vector must outlive this object. */
    const Records& records;
};
