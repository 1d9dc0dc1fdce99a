#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <functional>
#include <memory>
#include <vector>

/** Notices, questions and file choosers of one component, over the window that it is in. Answers come by callback,
   never by waiting; what is still open when this object goes is closed without an answer. Message thread. */
class Dialogs
{
public:
    explicit Dialogs (juce::Component& owner);
    ~Dialogs();

    /** A box with an OK button. */
    void notice (const juce::String& title, const juce::String& text, std::function<void()> closed = {});

    /** A box with OK and Cancel. `answer` gets true for OK. */
    void question (const juce::String& title, const juce::String& text, std::function<void (bool)> answer);

    /** A box in which a line of text is typed, with `text` to begin with. `answer` gets it unless it was cancelled. */
    void ask (const juce::String& title, const juce::String& message, const juce::String& label,
              const juce::String& text, std::function<void (const juce::String&)> answer);

    /** The system's file chooser. `answer` gets the chosen files, none when it was cancelled.
        `flags` are those of juce::FileBrowserComponent. */
    void chooseFiles (const juce::String& title, const juce::File& startAt, const juce::String& filter, int flags,
                      std::function<void (const juce::Array<juce::File>&)> answer);

    /** How many boxes wait for an answer. */
    int numOpen() const { return (int) boxes.size(); }

private:
    juce::Component& owner;
    struct Look;
    juce::SharedResourcePointer<Look> look;
    std::vector<std::unique_ptr<juce::AlertWindow>> boxes;
    std::unique_ptr<juce::FileChooser> chooser;

    std::unique_ptr<juce::AlertWindow> newBox (const juce::String& title, const juce::String& text) const;
    void open (std::unique_ptr<juce::AlertWindow>, std::function<void (int)> answer);

    JUCE_DECLARE_WEAK_REFERENCEABLE (Dialogs)
    JUCE_DECLARE_NON_COPYABLE (Dialogs)
};
