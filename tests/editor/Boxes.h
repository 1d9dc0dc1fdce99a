#pragma once

#include "tests/editor/MessagePump.h"

#include <gtest/gtest.h>
#include <juce_gui_basics/juce_gui_basics.h>

/** Boxes and menus need a desktop to open on. */
inline bool hasDisplay() { return ! juce::Desktop::getInstance().getDisplays().displays.isEmpty(); }

/** The box or menu that waits for an answer; null: none. */
inline juce::Component* topBox() { return juce::ModalComponentManager::getInstance()->getModalComponent (0); }

/** 1 is OK, 0 is Cancel; of a menu the item's id. */
inline void answerTopBox (int result)
{
    auto* modal = topBox();
    ASSERT_NE (modal, nullptr);
    modal->exitModalState (result);
    pumpMessages();
}
