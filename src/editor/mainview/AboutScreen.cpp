/*
 * Shows the product's name, version, format and notices over the whole main view. toggle and press
 * only set isOpen; advance then moves the fades towards it and asks for a repaint while they move,
 * and draw derives every opacity and the sliding title from them. hover and press share isLink, so
 * the pointer's shape and the click agree on where the link is.
 */
#include "editor/mainview/AboutScreen.h"

#include "editor/ProductInfo.h"
#include "editor/widgets/Animation.h"
#include "editor/widgets/Typeface.h"

#include <juce_audio_processors/juce_audio_processors.h>

namespace
{
/** What the format is called and whose mark it is. */
struct FormatRow
{
    const char* name;
    const char* notice;
};
FormatRow formatRow()
{
    constexpr auto vst = "VST and VST3 are trademarks of Steinberg Media Technologies GmbH.";
    using Type = juce::AudioProcessor;
    switch (juce::PluginHostType::getPluginLoadedAs())
    {
        case Type::wrapperType_VST: return { "VST", vst };
        case Type::wrapperType_VST3: return { "VST3", vst };
        case Type::wrapperType_AudioUnit:
        case Type::wrapperType_AudioUnitv3: return { "Audio Unit", "Audio Unit is a trademark of Apple, Inc." };
        case Type::wrapperType_AAX:
            return {
                "AAX",
                "AAX is a trademark or registered trademark of Avid Technology, Inc. or its subsidiaries in the United "
                "States and/or other countries."
            };
        case Type::wrapperType_Standalone: return { "Standalone", "Standalone version for testing purposes." };
        case Type::wrapperType_Unity:
            return { "Unity",
                     "Unity, Unity logos, and other Unity trademarks are trademarks or registered trademarks." };
        case Type::wrapperType_LV2:
        case Type::wrapperType_Undefined: break;
    }
    // For formats without a row of their own. The version line then ends after its dash, and the
    // notice stays blank.
    return { " ", " " };
}
} // namespace

void AboutScreen::toggle()
{
    isOpen = ! isOpen;
    isOverLink = false;
}

bool AboutScreen::isLink (juce::Point<float> p) const
{
    // The link is the right tenth of a strip at the top, whose height follows the width as in
    // draw. At a width of 1165 that means x above 1048.5 and y below 25.
    const auto width = (float) view.getWidth();
    return juce::String (productInfo::makersPage).isNotEmpty() && p.x > 0.9f * width && p.y < 0.05f * width / 2.33f;
}

void AboutScreen::press (juce::Point<float> p)
{
    // A click on the link leaves the screen open; a click anywhere else closes it.
    if (isLink (p))
        productInfo::open (productInfo::makersPage);
    else
        isOpen = false;
}

void AboutScreen::hover (juce::Point<float> p)
{
    const auto isOver = isLink (p);
    // The cursor is set only when the pointer enters or leaves the link, not at every move.
    if (std::exchange (isOverLink, isOver) != isOver)
        view.setMouseCursor (isOver ? juce::MouseCursor::PointingHandCursor : juce::MouseCursor::NormalCursor);
}

void AboutScreen::advance (float s)
{
    // Both fades are arguments of one call, so both move each time. Joined by ||, the second would
    // stand still while the first moves.
    if (anyMoved (follow (fade, isOpen, 2.8f, s), follow (linkFade, isOverLink, 2.8f, s)))
        view.repaint();
}

void AboutScreen::draw (juce::Graphics& g) const
{
    const auto width = (float) view.getWidth(), height = (float) view.getHeight();
    // The height cancels out, so all text sizes follow the width alone: 1165 pixels give a unit of
    // about 38.9.
    const auto unit = 0.0777f * (width / height / 2.33f) * height;
    const auto dark = juce::Colours::black.withAlpha (0.73f * fade);

    // While it comes in, the controls' background stays behind it.
    g.fillAll (juce::Colour (0xff0b0d10));
    g.fillAll (juce::Colour (0xfffcfcfc).withAlpha (fade * fade));

    auto area = view.getLocalBounds().toFloat().reduced (1.2f * unit, 0.0f);
    const auto middle = 0.36f * height;
    // The title stays a whole width to the left until the fade is half done, then comes in ever
    // more slowly: at 0.75 a quarter of the width is left, at 1 nothing.
    const auto slide = width * juce::jmin (1.0f, juce::square (2.0f * (1.0f - fade)));

    // Eight slots in a row and the shape that moves them.
    const auto picture =
        juce::Rectangle<float> (0.36f * width, 0.5f * height).withRightX (area.getRight()).withY (0.42f * height);
    // The divisor must match the number of accents, or the bars would not fill the picture
    // exactly.
    const auto slot = picture.getWidth() / 8.0f;
    const std::array accents{ 0xffff8a5c, 0xffff8a5c, 0xff5cc8ff, 0xff5cc8ff,
                              0xff9be36a, 0xff9be36a, 0xffffc44d, 0xffc9d2de };
    for (size_t i = 0; i < accents.size(); ++i)
    {
        // Between 0.25 and 1, so no bar vanishes; the first stands at about 0.49.
        const auto level = 0.25f + 0.75f * juce::square (std::sin (0.55f * (float) i + 0.6f));
        // On closing, the cube takes the bars away sooner than the rest: at half the fade they
        // keep an eighth of their opacity, not half.
        g.setColour (juce::Colour ((juce::uint32) accents[i]).withAlpha (0.85f * (isOpen ? fade : fade * fade * fade)));
        g.fillRoundedRectangle (picture.getX() + (float) i * slot + 0.14f * slot,
                                picture.getBottom() - level * picture.getHeight(), 0.72f * slot,
                                level * picture.getHeight(), 0.12f * slot);
    }

    g.setColour (juce::Colours::black.withAlpha (0.96f * fade));
    g.fillRect (-slide, middle - 1.6f * unit, width, 1.5f * unit);
    g.setColour (juce::Colours::white.withAlpha (fade));
    g.setFont (uiFont (unit).boldened());
    g.drawText (juce::String (productInfo::nameWithoutMaker).toUpperCase(),
                juce::Rectangle<float> (area.getX() - slide, middle - 1.6f * unit, width, 1.5f * unit),
                juce::Justification::centredLeft);

    const auto format = formatRow();
    g.setColour (dark);
    g.setFont (uiFont (juce::jmax (12.0f, 0.42f * unit)));
    g.drawText (juce::String ("Version ") + productInfo::version + " - " + format.name,
                juce::Rectangle<float> (area.getX(), middle + 0.15f * unit, width, unit), juce::Justification::topLeft);

    g.setFont (uiFont (juce::jmax (9.0f, 0.25f * unit)));
    g.setColour (dark.interpolatedWith (juce::Colours::blue.withAlpha (fade), linkFade));
    g.drawText (productInfo::makersPage,
                view.getLocalBounds().toFloat().removeFromTop (0.05f * width / 2.33f).reduced (0.2f * unit, 0.0f),
                juce::Justification::centredRight);

    // Read from the computer's clock at each paint, so the second year moves on by itself.
    const auto year = juce::Time::getCurrentTime().getYear();
    g.setColour (dark);
    g.setFont (uiFont (juce::jmax (11.0f, 0.3f * unit)).italicised());
    // The box starts 1.1 units below the middle line and is 1.3 units shorter than the space under
    // it, which leaves 0.2 units free at the bottom.
    g.drawFittedText (
        juce::String (productInfo::firstYear) + " - " + juce::String (year) + "  " + productInfo::rights + "\n"
            + format.notice + "\n\n" + productInfo::credits,
        juce::Rectangle<float> (area.getX(), middle + 1.1f * unit, 0.5f * width, height - middle - 1.3f * unit)
            .toNearestInt(),
        juce::Justification::topLeft, 8, 1.0f);
}
