/*
 * Checks that documentFromBinary takes what JUCE's own writer produces and refuses other texts,
 * both chosen and random ones. binary() wraps a text as a stored state and read() sends it through
 * the same entry that real states take. isSoundXml judges a text before it is parsed, so whatever
 * it accepts the parser must manage. The last test covers readFile, which must not wait for a pipe
 * or exceed its limit.
 */
#include "tables/SafeXml.h"
#include "tables/SafeFile.h"
#include <gtest/gtest.h>
#include <juce_audio_processors/juce_audio_processors.h>

#if ! JUCE_WINDOWS
#include <sys/stat.h>
#endif

namespace
{
std::string repeated (std::string_view text, int times)
{
    std::string result;
    for (int i = 0; i < times; ++i)
        result += text;
    return result;
}

/** A text as hosts and files hold it. */
juce::MemoryBlock binary (std::string_view text)
{
    // This is the layout that copyXmlToBinary writes: a marker, the length, the text and a zero
    // byte that the length doesn't count. "<a/>" thus takes 4 + 4 + 4 + 1 = 13 bytes.
    juce::MemoryOutputStream out;
    out.writeInt (0x21324356);
    out.writeInt (static_cast<int> (text.size()));
    out.write (text.data(), text.size());
    out.writeByte (0);
    return out.getMemoryBlock();
}

std::unique_ptr<juce::XmlElement> read (std::string_view text)
{
    const auto block = binary (text);
    return documentFromBinary (block.getData(), block.getSize());
}
} // namespace

TEST (SafeXml, TakesWhatWeWriteAndNothingElse)
{
    juce::XmlElement ours ("PRESET");
    auto* data = ours.createNewChildElement ("Preset_Data");
    // The value mixes letters of two and four bytes with all characters that must be escaped, so
    // that a check which is too strict about either fails here.
    data->setAttribute ("LP", juce::String::fromUTF8 ("*\xc3\x89t\xc3\xa9 & <\"'> \xf0\x9f\x8e\xb9\n\t"));
    // 8192 children must still pass, while the list below has a case with 8193 that must not.
    for (int i = 0; i < 8192; ++i)
        data->createNewChildElement ("S" + juce::String (i))->setAttribute ("a", 0.1 * i);
    juce::MemoryBlock stored;
    juce::AudioProcessor::copyXmlToBinary (ours, stored);
    const auto again = documentFromBinary (stored.getData(), stored.getSize());
    ASSERT_NE (again, nullptr);
    // False means that the order of the attributes counts too.
    EXPECT_TRUE (again->isEquivalentTo (&ours, false));
    EXPECT_EQ (documentFromBinary (stored.getData(), stored.getSize() / 2), nullptr) << "cut short";

    // A parser that calls itself for each level would run out of stack on this.
    const auto nest = repeated ("<a>", 100'000);
    // Some of these are well-formed XML, such as the comment and the 65 levels that all close, and
    // are refused all the same. In the closing tag, the quote makes the nest look like quoted text
    // to a scan that tracks quotes there, while another scan would see 100,000 open elements.
    const struct
    {
        const char* what;
        std::string text;
    } cases[] = {
        { "an instruction, then text", "<PRESET><?a?>x</PRESET>" },
        { "a quote in the header", "<?xml version=\"1.0\" a=\"?>\"" + nest },
        { "a quote in a closing tag", "<PRESET><a></a \">" + nest + "\"></PRESET>" },
        { "endless nesting", nest },
        { "nesting that ends", repeated ("<a>", 65) + repeated ("</a>", 65) },
        { "an entity", "<PRESET a=\"&b;\"/>" },
        { "an entity of its own", "<!DOCTYPE P [<!ENTITY b \"bbb\">]><P a=\"&b;\"/>" },
        { "a comment", "<PRESET><!-- a --></PRESET>" },
        { "a letter without its end, before a quote", "<PRESET a=\"\xf0\"/>" },
        { "an escape that is none", "<PRESET a=\"&\"/>" },
        { "an escape without an end", "<PRESET a=\"&#12345678901234567890;\"/>" },
        { "escapes without an end", "<PRESET a=\"" + repeated ("&#1;", 5000) + "\"/>" },
        { "another element's end", "<PRESET><a></b></PRESET>" },
        { "two documents", "<PRESET/><PRESET/>" },
        { "a shape of 8193 steps", "<S>" + repeated ("<a/>", 8193) + "</S>" },
        { "nothing", "" },
    };
    for (const auto& [what, text] : cases)
        EXPECT_EQ (read (text), nullptr) << what;
}

TEST (SafeXml, AMillionRandomTextsNeitherCrashNorHang)
{
    constexpr std::string_view pieces[]{ "<",    "</",    ">",   "/>",        "\"",   "'",        "&",    ";",
                                         "#",    "<?",    "?>",  "!",         "<!--", "-->",      "=",    " ",
                                         "a",    "</a>",  "<a>", "<![CDATA[", "&lt;", "\n",       "&#1;", "\xf0",
                                         "\xc3", "<?xml", "]]>", "x=\"",      "<a/>", "<!DOCTYPE" };
    constexpr std::string_view start = "<PRESET><D v=\"&amp;1\" w=\"2\"/>";
    // The fixed seed gives the same texts in each run, so a failure can be repeated.
    juce::Random random (1);
    int sound = 0;
    for (const auto depth : { 10, 100'000 })
    {
        const auto document = std::string (start) + repeated ("<a>", depth) + repeated ("</a>", depth) + "</PRESET>";
        auto text = document;
        for (int round = 0; round < 500'000; ++round)
        {
            std::array<size_t, 3> places{};
            for (auto& place : places)
            {
                const auto piece = pieces[static_cast<size_t> (random.nextInt (static_cast<int> (std::size (pieces))))];
                const auto isAtEnd = random.nextInt (4) == 0;
                // Starts at 0 to 29 cover the 29 characters of the opening part. At the other end,
                // depth 10 gives 108 characters, so a place is 97 at most, and neither a piece of
                // 9 nor the 10 restored below reach past the end.
                place = static_cast<size_t> (random.nextInt (30)) + (isAtEnd ? text.size() - 40 : 0);
                // A piece replaces as many characters as it has, so the length stays the same and
                // the places remain valid for the repair.
                text.replace (place, piece.size(), piece);
            }
            if (isSoundXml (text))
            {
                ++sound;
                ASSERT_NE (read (text), nullptr) << text;
            }
            // The longest piece has 9 characters, so 10 from the intact document undo each change.
            // That saves copying some 700,000 characters in each round of the deep document.
            for (const auto place : places)
                text.replace (place, 10, document, place, 10);
        }
    }
    EXPECT_GT (sound, 100) << "else the parser saw none";
}

#if ! JUCE_WINDOWS
TEST (SafeFile, ReadsOrdinaryFilesOnly)
{
    // createTempFile only finds a free name and makes no file, which mkfifo needs: it fails if the
    // name is taken.
    const auto pipe = juce::File::createTempFile (".txt"), file = juce::File::createTempFile (".txt");
    ASSERT_EQ (mkfifo (pipe.getFullPathName().toRawUTF8(), 0600), 0);
    file.replaceWithText ("text");
    EXPECT_EQ (readFile (pipe, 100), std::nullopt) << "nobody ever writes into it";
    // A file above the limit is refused as a whole, not cut: 4 bytes fail with a limit of 3 and
    // pass with 4.
    EXPECT_EQ (readFile (file, 3), std::nullopt);
    EXPECT_EQ (textOf (readFile (file, 4).value()), "text");
    pipe.deleteFile();
    file.deleteFile();
}
#endif
