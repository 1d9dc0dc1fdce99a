/*
 * Shows message boxes and file choosers whose results arrive by callback. notice, question and ask
 * each get a box from newBox, add buttons that carry result numbers, and hand it to open, which
 * owns it in `boxes` and shows it modally. When a box finishes, it leaves the list before the
 * caller's function runs. File choosers take a separate path and are held one at a time.
 */
#include "editor/widgets/Dialogs.h"

#include "editor/widgets/Typeface.h"

// The header only declares this type, so code that needs it complete, such as the destructor of
// Dialogs, has to stand below it in this file.
struct Dialogs::Look final : juce::LookAndFeel_V4
{
    Look()
    {
        setColour (juce::AlertWindow::backgroundColourId, juce::Colour (0xff14171a));
        setColour (juce::AlertWindow::textColourId, juce::Colour (0xffe5e5e5));
        setColour (juce::AlertWindow::outlineColourId, juce::Colour (0xff3a4046));
        setColour (juce::TextButton::buttonColourId, juce::Colour (0xff262b30));
        setColour (juce::TextButton::textColourOffId, juce::Colour (0xffe5e5e5));
        setColour (juce::ComboBox::outlineColourId, juce::Colour (0xff4a5158));
    }

    juce::Font getAlertWindowTitleFont() override { return uiFont (21.0f); }
    juce::Font getAlertWindowMessageFont() override { return uiFont (17.0f); }
    juce::Font getAlertWindowFont() override { return uiFont (16.0f); }
    juce::Font getTextButtonFont (juce::TextButton&, int height) override
    {
        // Text takes 0.6 of the button's height up to a limit: a height of 20 gives 12, and from
        // 27 on it stays 16.
        return uiFont (juce::jmin (16.0f, (float) height * 0.6f));
    }
};

namespace
{
/** A window manager that frames a box has it in the screen's corner for a moment, and the framework may take that for
    its place. */
struct Box final : juce::AlertWindow
{
    using AlertWindow::AlertWindow;

    // A visible box that lands on exactly (0, 0) is put back: from (300, 200) to the corner and
    // back again. Putting it back calls this method once more, which then merely stores the same
    // place. While the box is hidden, any position is accepted, the corner included.
    void moved() override
    {
        if (isVisible() && getPosition() == juce::Point<int>())
            setTopLeftPosition (place);
        else
            place = getPosition();
    }

    juce::Point<int> place;
};
} // namespace

Dialogs::Dialogs (juce::Component& o)
    : owner (o)
{
}
Dialogs::~Dialogs() = default;

std::unique_ptr<juce::AlertWindow> Dialogs::newBox (const juce::String& title, const juce::String& text) const
{
    // The top-level component is looked up for each box, so the box follows an owner that has been
    // moved to another window.
    return std::make_unique<Box> (title, text, juce::MessageBoxIconType::NoIcon, owner.getTopLevelComponent());
}

void Dialogs::notice (const juce::String& title, const juce::String& text, std::function<void()> closed)
{
    auto box = newBox (title, text);
    // Both keys press the one button, since the result makes no difference here.
    box->addButton (juce::translate ("OK"), 1, juce::KeyPress (juce::KeyPress::returnKey),
                    juce::KeyPress (juce::KeyPress::escapeKey));
    open (std::move (box), [closed = std::move (closed)] (int) { juce::NullCheckedInvocation::invoke (closed); });
}

void Dialogs::question (const juce::String& title, const juce::String& text, std::function<void (bool)> answer)
{
    auto box = newBox (title, text);
    box->addButton (juce::translate ("OK"), 1, juce::KeyPress (juce::KeyPress::returnKey));
    box->addButton (juce::translate ("Cancel"), 0, juce::KeyPress (juce::KeyPress::escapeKey));
    // Any result but 1 counts as a refusal, so `answer` also hears of a cancelled box, unlike in
    // ask.
    open (std::move (box), [answer = std::move (answer)] (int result) { answer (result == 1); });
}

void Dialogs::ask (const juce::String& title, const juce::String& message, const juce::String& label,
                   const juce::String& text, std::function<void (const juce::String&)> answer)
{
    auto box = newBox (title, message);
    // "Name" is only the key by which getTextEditor finds the field below; the user sees `label`.
    box->addTextEditor ("Name", text, label);
    box->addButton (juce::translate ("ok"), 1, juce::KeyPress (juce::KeyPress::returnKey));
    box->addButton (juce::translate ("cancel"), 0, juce::KeyPress (juce::KeyPress::escapeKey));
    auto* field = box->getTextEditor ("Name");
    field->setExplicitFocusOrder (1); // as the buttons have it: else they would get what is typed
    // The field belongs to the box, and open keeps the box alive until this function returns, so
    // the text can still be read. An empty text is passed on like any other.
    open (std::move (box),
          [field = juce::Component::SafePointer (field), answer = std::move (answer)] (int result)
          {
              if (result == 1 && field != nullptr)
                  answer (field->getText());
          });
}

// Takes ownership of the box. The last argument of enterModalState is false because `boxes`
// deletes the window; with true it would be deleted twice. The callback can run after this object
// has gone, hence the weak reference.
void Dialogs::open (std::unique_ptr<juce::AlertWindow> box, std::function<void (int)> answer)
{
    auto* window = box.get();
    boxes.push_back (std::move (box));
    window->setLookAndFeel (&*look);
    window->enterModalState (true,
                             juce::ModalCallbackFunction::create (
                                 [self = juce::WeakReference (this), window, answer = std::move (answer)] (int result)
                                 {
                                     if (self == nullptr)
                                         return;
                                     // The answer may close the component that owns this object, so the box goes first.
                                     const auto found = std::ranges::find (self->boxes, window,
                                                                           &std::unique_ptr<juce::AlertWindow>::get);
                                     if (found == self->boxes.end())
                                         return;
                                     // Held in a local, the box outlives the answer, while numOpen
                                     // no longer counts it. The answer may open further boxes or
                                     // delete this object, so nothing after the call may touch
                                     // self or `found`.
                                     const auto finished = std::move (*found);
                                     self->boxes.erase (found);
                                     answer (result);
                                 }),
                             false);
}

void Dialogs::chooseFiles (const juce::String& title, const juce::File& startAt, const juce::String& filter, int flags,
                           std::function<void (const juce::Array<juce::File>&)> answer)
{
    // The chooser must outlive this call, so it is a member. A new one replaces and destroys the
    // one before.
    chooser = std::make_unique<juce::FileChooser> (title, startAt, filter);
    chooser->launchAsync (flags,
                          [answer = std::move (answer)] (const juce::FileChooser& c) { answer (c.getResults()); });
}
