#include "editor/mainview/PAXE_OPENGL_FINAL_FX.h"

#include "editor/HelpTopics.h"
#include "editor/ProductInfo.h"
#include "editor/widgets/Typeface.h"
#include "tables/Preferences.h"
#include "tables/SoundWay.h"

#include <juce_audio_processors/juce_audio_processors.h>

namespace
{
/** Hover help of the topics that are no preferences. */
constexpr std::array screenHelp{
    "About...",
    "Visit %s!              /              Right-click for YouTube.",
    "Mark this preset as favorite.                 Favorites appear in a separate list.",
    "Load next random preset (Right-click = Previous).       SHIFT: randomize COLOR.         ALT: randomize all "
    "shapes.",
    "Load the previous preset.",
    "Load the next preset.",
    "Preset list - click to browse.",
    "Save current preset.                            SHIFT: delete.                              ALT: export to "
    "desktop.",
    "Input meter.            Click to enlarge.",
    "Output meter.            Click to enlarge.",
    "LOCK controls when loading preset.                Right-click to access USER LOCK.",
    "Enable interactive help.",
    "Open settings.",
    "Enable MIDI Learn. Click a control, move a MIDI knob to assign. Shift-click to unassign.",
    "Undo last change (not Editor Undo)",
    "Redo last change (not Editor Redo)"
};
static_assert (screenHelp.size() == helpTopic::end - helpTopic::about);
constexpr auto saveHelpWithPacks =
    "Save current preset.                        SHIFT: delete.                           ALT: export to desktop."
    "                           Right-click to move to another pack";

juce::String helpText (int topic, bool severalPacks)
{
    if (topic < 0 || topic >= helpTopic::end)
        return {};
    if (topic == preference::exportFolder)
        return juce::translate (preference::rows[(size_t) topic].help.data()) + _get_QOLT_Preference_text (topic);
    if (topic < preference::count)
        return juce::translate (preference::rows[(size_t) topic].help.data());
    if (topic == helpTopic::makersPage && juce::String (productInfo::makersPage).isEmpty())
        return {};
    if (topic == helpTopic::save && severalPacks)
        return juce::translate (saveHelpWithPacks);
    const auto text = juce::translate (screenHelp[(size_t) (topic - helpTopic::about)]);
    return topic == helpTopic::makersPage ? text.replace ("%s", productInfo::makersPage) : text;
}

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
    return { " ", " " };
}
} // namespace

juce::Rectangle<int> PAXE_OPENGL_FINAL_FX::controlsArea() const
{
    constexpr float start = 0.172f; // of the width
    return getLocalBounds().withTrimmedLeft (juce::roundToInt (start * (float) getWidth()));
}

void PAXE_OPENGL_FINAL_FX::paint (juce::Graphics& g)
{
    if (getWidth() <= 0 || getHeight() < 1)
        return;
    if (about_fade > 0.0f)
        drawAbout (g);
    else
        FFX_OR_paint (g);
}

void PAXE_OPENGL_FINAL_FX::FFX_OR_paint (juce::Graphics& g)
{
    const auto darken = [this, &g]
    {
        if (blackout > 0.0f)
            g.fillAll (juce::Colours::black.withAlpha (juce::jmin (1.0f, blackout)));
    };

    prepareImages (juce::jlimit (0.5f, 4.0f, g.getInternalContext().getPhysicalPixelScaleFactor()));
    {
        juce::Graphics::ScopedSaveState state (g);
        if (open_gl != nullptr)
            g.reduceClipRegion (controlsArea());
        FFX_OR_render (g);
        if (open_gl == nullptr && show_animation && ! elements.empty()
            && g.clipRegionIntersects (ArcPlace (viewSize()).area()))
            arc_painter.paint (g, ArcPlace (viewSize()), arc);
        if (! elements.empty() && g.reduceClipRegion (controlsArea()))
            drawOverlays (g);
    }
    drawSoundWay (g);

    g.setColour (juce::Colours::darkgrey);
    g.fillRect (0, 0, getWidth(), 1);
    darken();
    drawDropHint (g);
    drawHelp (g);
    darken();
}

juce::Rectangle<int> PAXE_OPENGL_FINAL_FX::soundWayArea() const
{
    return getLocalBounds().withWidth (juce::roundToInt (soundWay::width * 0.001f * (float) getWidth()));
}

void PAXE_OPENGL_FINAL_FX::drawSoundWay (juce::Graphics& g)
{
    if (! g.clipRegionIntersects (soundWayArea()))
        return;
    const auto pixel = 0.001f * (float) getWidth();
    const juce::Rectangle<float> text (soundWay::textWidth * pixel, soundWay::textHeight * pixel);
    g.setFont (uiFont (text.getHeight()));
    for (int i = 0; i < (int) elements.size(); ++i)
        if (const auto* e = element (i); e != nullptr && e->props.wayPlace > 0 && controls[(size_t) i].isHeard)
        {
            g.setColour (juce::Colour (e->colours[1]));
            g.drawText (captionOf (*e),
                        text.withCentre ({ soundWay::centre * pixel, (float) e->props.wayPlace * pixel }),
                        juce::Justification::centred, false);
        }
}

void PAXE_OPENGL_FINAL_FX::drawDropHint (juce::Graphics& g)
{
    const auto width = getWidth(), height = getHeight();
    const auto veil = [&] (float alpha)
    {
        g.fillAll (juce::Colours::white.withAlpha (alpha));
        g.setColour (juce::Colours::black.withAlpha (alpha));
        g.setFont (uiFont (0.13f * (float) height));
    };

    if (drop_update_alpha > 0.0f && drop_update_number > 100)
    {
        // 105 is 1.0.5, 123 is 1.2.3.
        const auto number = drop_update_number - 100;
        veil (drop_update_alpha);
        g.drawText (juce::translate ("Drop to Update to 1.") + juce::String (number / 10) + "."
                        + juce::String (number % 10),
                    getLocalBounds(), juce::Justification::centred, true);
    }
    if (drop_pack_alpha > 0.0f && drop_pack_on)
    {
        veil (drop_pack_alpha);
        g.drawFittedText (juce::translate ("Drop to Install Preset Pack:\n") + drop_pack_name, 0, height / 3, width,
                          height / 3, juce::Justification::centred, 2);
    }
    if (drop_preset_alpha > 0.0f && drop_preset_on)
    {
        veil (drop_preset_alpha);
        g.drawFittedText (juce::translate ("Drop to Load Preset :\n") + drop_preset_name, 0, height / 4, width,
                          height / 3, juce::Justification::centredTop, 2);
        g.setFont (uiFont (0.08f * (float) height));
        g.drawFittedText (juce::translate ("Preset will be also imported into manager"), 0, height / 2, width,
                          height / 3, juce::Justification::centredBottom, 2);
    }
}

void PAXE_OPENGL_FINAL_FX::drawHelp (juce::Graphics& g)
{
    if (help_fade <= 0.0f)
        return;
    auto bar = getLocalBounds();
    bar = bar.removeFromBottom (juce::jmax (14, getHeight() / 12));
    g.setColour (juce::Colours::black.withAlpha (0.88f * help_fade));
    g.fillRect (bar);
    g.setColour (juce::Colours::white.withAlpha (help_fade));
    g.setFont (uiFont (juce::jmax (10.0f, 0.037f * (float) getHeight())));
    g.drawFittedText (helpText (help_topic_shown, several_packs), bar, juce::Justification::centred, 4);
}

//======================================================================================================================
// About

bool PAXE_OPENGL_FINAL_FX::overWebLink (juce::Point<float> p) const
{
    if (juce::String (productInfo::makersPage).isEmpty())
        return false;
    const auto ratio = (float) getWidth() / (float) juce::jmax (1, getHeight()) / 2.33f;
    return p.x > 0.9f * (float) getWidth() && p.y < 0.05f * ratio * (float) getHeight();
}

void PAXE_OPENGL_FINAL_FX::drawAbout (juce::Graphics& g)
{
    const auto width = (float) getWidth(), height = (float) getHeight();
    const auto fade = about_fade;
    const auto unit = 0.0777f * (width / height / 2.33f) * height;
    const auto dark = juce::Colours::black.withAlpha (0.73f * fade);

    // While it comes in, the controls' background stays behind it.
    g.fillAll (juce::Colour (0xff0b0d10));
    g.fillAll (juce::Colour (0xfffcfcfc).withAlpha (fade * fade));

    auto area = getLocalBounds().toFloat().reduced (1.2f * unit, 0.0f);
    const auto middle = 0.36f * height;
    const auto slide = width * juce::jmin (1.0f, juce::square (2.0f * (1.0f - fade)));

    // Eight slots in a row and the shape that moves them.
    const auto picture =
        juce::Rectangle<float> (0.36f * width, 0.5f * height).withRightX (area.getRight()).withY (0.42f * height);
    const auto slot = picture.getWidth() / 8.0f;
    const std::array accents{ 0xffff8a5c, 0xffff8a5c, 0xff5cc8ff, 0xff5cc8ff,
                              0xff9be36a, 0xff9be36a, 0xffffc44d, 0xffc9d2de };
    for (size_t i = 0; i < accents.size(); ++i)
    {
        const auto level = 0.25f + 0.75f * juce::square (std::sin (0.55f * (float) i + 0.6f));
        g.setColour (
            juce::Colour ((juce::uint32) accents[i]).withAlpha (0.85f * (about_open ? fade : fade * fade * fade)));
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
    g.setColour (dark.interpolatedWith (juce::Colours::blue.withAlpha (fade), web_link_fade));
    g.drawText (productInfo::makersPage,
                getLocalBounds().toFloat().removeFromTop (0.05f * width / 2.33f).reduced (0.2f * unit, 0.0f),
                juce::Justification::centredRight);

    const auto year = juce::Time::getCurrentTime().getYear();
    g.setColour (dark);
    g.setFont (uiFont (juce::jmax (11.0f, 0.3f * unit)).italicised());
    g.drawFittedText (
        juce::String (productInfo::firstYear) + " - " + juce::String (year) + "  " + productInfo::rights + "\n"
            + format.notice + "\n\n" + productInfo::credits,
        juce::Rectangle<float> (area.getX(), middle + 1.1f * unit, 0.5f * width, height - middle - 1.3f * unit)
            .toNearestInt(),
        juce::Justification::topLeft, 8, 1.0f);
}
