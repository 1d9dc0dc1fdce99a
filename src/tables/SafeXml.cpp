/*
 * Checks a text against a small, strict form of XML before the framework's parser may see it. A
 * Reader walks the text once, front to back: what it matches is cut off the front of its view, so
 * the view is both position and remaining work. A mismatch in take leaves the view alone, so
 * alternatives can be tried in turn, but a failed element or value ends the check. Binary blocks
 * are unpacked first, and their text goes the same way.
 */
#include "tables/SafeXml.h"

#include <juce_audio_processors/juce_audio_processors.h>

#include <algorithm>

namespace
{
constexpr int deepest = 64;
constexpr size_t longestName = 16384; // bytes, most of them in escapes; numbers have none
constexpr int mostChildren = 8192;    // steps of a shape: the editor gives it 1024, older files have more

constexpr bool isBlank (char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; }
constexpr bool isDigit (char c) { return c >= '0' && c <= '9'; }
constexpr bool isInName (char c) { return isDigit (c) || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_'; }

/** Reads along a document and keeps nothing of it. */
class Reader
{
public:
    explicit Reader (std::string_view document)
        : text (document)
    {
    }

    bool document()
    {
        // The result is dropped, so a document without this header passes too. Any other header
        // stops in element, because "?" can't begin a name.
        take (R"(<?xml version="1.0" encoding="UTF-8"?>)");
        skip (isBlank);
        if (! element (deepest))
            return false;
        skip (isBlank);
        return text.empty();
    }

private:
    bool take (std::string_view start)
    {
        if (! text.starts_with (start))
            return false;
        text.remove_prefix (start.size());
        return true;
    }

    /** What it passed. */
    template <typename IsWanted>
    std::string_view skip (IsWanted isWanted)
    {
        const auto end = std::ranges::find_if_not (text, isWanted);
        const auto passed = text.substr (0, static_cast<size_t> (end - text.begin()));
        text.remove_prefix (passed.size());
        return passed;
    }

    bool element (int levelsLeft)
    {
        // The root gets 64 and each child one less, so a 65th level gets 0 and is refused before
        // the recursion goes deeper.
        if (levelsLeft == 0 || ! take ("<"))
            return false;
        const auto name = skip (isInName);
        if (name.empty())
            return false;
        // Every attribute needs a blank before it. Blanks before the closing bracket end the loop
        // by an empty name, while a="1"b="2" ends it early and fails below.
        while (! skip (isBlank).empty() && ! skip (isInName).empty())
            if (! take ("=") || ! value())
                return false;
        if (take ("/>"))
            return true;
        if (! take (">"))
            return false;

        // Only elements may stand between the tags: other text lacks the "<", and a comment has no
        // name after it. Child 8192 still passes, the next is refused.
        for (int children = 0;; ++children)
        {
            skip (isBlank);
            // Tried before a child, which begins with "<" as well.
            if (take ("</"))
                return take (name) && take (">");
            if (children == mostChildren || ! element (levelsLeft - 1))
                return false;
        }
    }

    bool value()
    {
        const auto quote = text.starts_with ('\'') ? '\'' : '"';
        const std::string_view end (&quote, 1);
        if (! take (end))
            return false;
        // Compared only when an escape comes: a long value without escapes passes.
        const auto start = text.size();
        for (;;)
        {
            // The framework takes a broken letter outside ASCII together with what follows it, quotes included.
            skip ([quote] (char c) { return c != quote && c != '&' && c >= ' ' && c <= '~'; });
            if (take (end))
                return true;
            // The framework reads all that came before an escape once more.
            if (start - text.size() > longestName || ! take ("&") || ! escape())
                return false;
        }
    }

    bool escape()
    {
        constexpr size_t mostDigits = 7; // of a letter's number
        if (! take ("#"))
            return take ("amp;") || take ("quot;") || take ("apos;") || take ("lt;") || take ("gt;");
        // Decimal numbers only: "&#233;" passes, "&#xE9;" does not.
        const auto digits = skip (isDigit).size();
        return digits > 0 && digits <= mostDigits && take (";");
    }

    std::string_view text;
};
} // namespace

bool isSoundXml (std::string_view text) { return text.size() <= largestDocument && Reader (text).document(); }

std::unique_ptr<juce::XmlElement> documentFromBinary (const void* data, size_t size)
{
    constexpr size_t header = 8; // magic and length of the text
    if (data == nullptr || size <= header)
        return nullptr;
    const auto* bytes = static_cast<const char*> (data);
    const auto length = juce::ByteOrder::littleEndianInt (bytes + 4);
    // The subtraction can't wrap, since size is above header here. Bytes after the text are
    // allowed and not passed on.
    if (length > size - header || ! isSoundXml ({ bytes + header, length }))
        return nullptr;
    return juce::AudioProcessor::getXmlFromBinary (data, static_cast<int> (header + length));
}
