/*
 * Tests small widgets one by one: the typeface, the timing of animations, the look of menu items
 * and the life of dialogs. Menu items are painted into an image and judged by single pixels, and
 * animations are ticked by hand with chosen times. Only the dialogs need a real desktop, since
 * they open as modal boxes over a window.
 */
#include "editor/widgets/Animation.h"
#include "editor/widgets/CustomPopupMenu.h"
#include "editor/widgets/Dialogs.h"
#include "editor/widgets/Typeface.h"
#include "tests/editor/Boxes.h"

#include <gtest/gtest.h>

namespace
{
juce::Image drawItem (bool highlighted, bool ticked, bool submenu)
{
    juce::SharedResourcePointer<PopupMenuLookAndFeel> look;
    juce::Image image (juce::Image::ARGB, 200, 26, true);
    juce::Graphics g (image);
    // An active item, not a separator. The image starts out transparent, so a pixel without alpha
    // was not painted.
    look->drawPopupMenuItem (g, image.getBounds(), false, true, highlighted, ticked, submenu, "", "", nullptr, nullptr);
    return image;
}
} // namespace

TEST (Typeface, IsTheEmbeddedOneAtEverySize)
{
    for (const auto height : { 0.0f, 9.0f, 200.0f })
        EXPECT_EQ (uiFont (height).getTypefacePtr()->getName(), "Noto Sans");
}

TEST (Animation, GoesOnWhenItsTimerIsLateAndThenCallsTwice)
{
    auto level = 0.0f;
    auto hasEnded = false;
    // The callback returns whether to go on, which is the reverse of `hasEnded`.
    Animation animation ([&] (float seconds) { return ! (hasEnded = ! follow (level, true, 1.0f, seconds)); });
    animation.start();
    const auto start = juce::Time::getMillisecondCounter();
    // Each time comes twice, so no time passes between the two ticks of a pair. Such a step of
    // zero must not be taken for the end.
    for (const auto now : { 90u, 90u, 91u, 91u })
        animation.tick (start + now);
    EXPECT_FALSE (hasEnded);
    EXPECT_GT (level, 0.0f);
}

TEST (PopupMenuLook, MarksTickedItemsUnlessHighlightedOrSubmenu)
{
    const auto atRight = [] (const juce::Image& image) { return image.getPixelAt (190, 4); };
    EXPECT_EQ (atRight (drawItem (true, true, false)), juce::Colours::grey);
    EXPECT_GT (atRight (drawItem (false, true, false)).getGreen(), atRight (drawItem (false, true, false)).getRed());
    EXPECT_EQ (atRight (drawItem (false, true, true)).getAlpha(), 0);
}

TEST (Dialogs, AnswerByCallbackAndCloseWithTheirOwner)
{
    if (! hasDisplay())
        GTEST_SKIP() << "no display";

    juce::Component window;
    window.setBounds (100, 500, 300, 300);
    window.addToDesktop (0);
    juce::Component part;
    window.addAndMakeVisible (part);

    std::vector<bool> answers;
    auto dialogs = std::make_unique<Dialogs> (part);
    dialogs->question ("Sure?", "Really?", [&] (bool ok) { answers.push_back (ok); });
    // Index 0 is the modal component in front.
    const auto* box = juce::ModalComponentManager::getInstance()->getModalComponent (0);
    ASSERT_NE (box, nullptr);
    // The owner is a part without a size of its own, yet the box must be centred on the whole
    // window, at (250, 650), give or take rounding.
    EXPECT_LE (box->getBounds().getCentre().getDistanceFrom (window.getBounds().getCentre()), 2);
    answerTopBox (1);
    EXPECT_EQ (answers, std::vector{ true });
    EXPECT_EQ (dialogs->numOpen(), 0);

    // An answer may take the owner away.
    dialogs->question ("Sure?", "Really?", [&] (bool) { dialogs.reset(); });
    answerTopBox (0);
    EXPECT_EQ (dialogs, nullptr);

    dialogs = std::make_unique<Dialogs> (part);
    dialogs->question ("Sure?", "Really?", [&] (bool ok) { answers.push_back (ok); });
    dialogs->ask ("Name?", "Which?", "Name", "", [] (const juce::String&) {});
    // Two boxes are open now, and this is the later one, which asks for a name.
    auto& question = *juce::ModalComponentManager::getInstance()->getModalComponent (0);
    question.setTopLeftPosition (0, 0); // as it seems to be while a window manager frames it
    EXPECT_LE (question.getBounds().getCentre().getDistanceFrom (window.getBounds().getCentre()), 2);
    EXPECT_NE (
        dynamic_cast<juce::TextEditor*> (question.createKeyboardFocusTraverser()->getDefaultComponent (&question)),
        nullptr)
        << "what is typed belongs there";
    dialogs.reset();
    EXPECT_EQ (juce::ModalComponentManager::getInstance()->getNumModalComponents(), 0);
    // Still only the first answer: boxes closed along with their owner do not call back.
    EXPECT_EQ (answers.size(), 1u);
}
