/*
 * Carries parameter values between their normalised, natural and written forms. The type held in
 * `map` decides how: enumerations and pans have texts of their own, and the other maps go through
 * `show`. Reading takes looser text than writing produces, then brings the result into the range
 * of the map. Names and units pass through print_name_bestfit, which picks the variant for the
 * room there is.
 */
#include "dsp/afx/pi/param/ParamDesc.h"

#include "dsp/core/Utf8.h"

namespace afx::pi::param
{
namespace
{

std::string lowerCase (std::string_view text)
{
    std::string lower (text);
    // Only ASCII letters change, so the bytes of longer UTF-8 characters stay intact, whatever the
    // locale.
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z')
            c = static_cast<char> (c - 'A' + 'a');
    return lower;
}

/** The entry that the text is; else the first one that it contains; else the one whose number it is. */
std::optional<double> findEntry (const Entries& entries, std::string_view text)
{
    const auto wanted = lowerCase (text);
    // The exact pass comes first because an earlier entry may be part of a later one: with "Low"
    // and "Low Cut", the text "low cut" must give 1, not 0.
    for (bool whole : { true, false })
        for (int i = 0; i < entries.count; ++i)
        {
            const auto entry = lowerCase (entries[i]);
            if (whole ? wanted == entry : wanted.find (entry) != std::string::npos)
                return i;
        }

    const auto number = HelperDispNum().conv_from_str (text);
    return number && *number >= 0 && *number < entries.count ? std::optional (std::floor (*number)) : std::nullopt;
}

/** "L 50", "mid", "R100". */
std::optional<double> readPan (std::string_view text)
{
    constexpr auto blanks = " \t";
    const auto start = std::min (text.size(), text.find_first_not_of (blanks));
    // For blank text the last search finds nothing and its result plus 1 wraps to 0; as `start` is
    // then the end of the text, the piece is empty.
    const auto lower = lowerCase (text.substr (start, text.find_last_not_of (blanks) + 1 - start));
    if (lower == "mid")
        return 0;

    const bool left = lower.starts_with ('l');
    const auto percent =
        HelperDispNum().conv_from_str (std::string_view (lower).substr (left || lower.starts_with ('r')));
    return percent ? std::optional ((left ? -1 : 1) * *percent / 100) : std::nullopt;
}

} // namespace

double ParamDesc::conv_nrm_to_nat (double nrm) const
{
    // A type added to Map needs both toNat and toNrm, or these visits don't compile.
    return std::visit ([nrm] (const auto& m) { return m.toNat (nrm); }, map);
}

double ParamDesc::conv_nat_to_nrm (double nat) const
{
    return std::visit ([nat] (const auto& m) { return m.toNrm (nat); }, map);
}

std::string ParamDesc::get_name (int max_len) const
{
    std::string text (names);
    // Numbers go in before the fitting, since their digits take room too: "Band %d" and "B%d" with
    // number 12 and 4 characters give "B12".
    for (std::size_t at; (at = text.find ("%d")) != std::string::npos;)
        text.replace (at, 2, std::to_string (number));
    return print_name_bestfit (max_len, text);
}

std::string ParamDesc::get_unit (int max_len) const { return print_name_bestfit (max_len, unit); }

std::string ParamDesc::conv_nat_to_str (double nat, int max_len) const
{
    const auto entry = [&] (const Entries& entries)
    { return std::string (core::utf8Prefix (entries[static_cast<int> (std::lrint (nat))], max_len)); };

    if (const auto* list = std::get_if<TplEnum> (&map))
        return entry (list->entries);
    if (const auto* list = std::get_if<TplEnumEvol> (&map))
        return entry (list->entries);
    if (std::holds_alternative<TplInt> (map))
        return show.conv_to_str (std::floor (nat + 0.5), max_len);
    if (! std::holds_alternative<TplPan> (map))
        return show.conv_to_str (nat, max_len);

    const auto percent = std::to_string (std::lrint (std::abs (nat) * 100));
    // Anything that rounds to 0 percent is the middle, so 0.004 reads "Mid" and not "R  0".
    if (percent == "0")
        return std::string (core::utf8Prefix ("Mid", max_len));
    // Padding to three digits keeps the width steady: -0.5 gives "L 50", 1 gives "R100".
    const auto text = (nat < 0 ? "L" : "R") + std::string (percent.size() < 3 ? 3 - percent.size() : 0, ' ') + percent;
    return std::string (core::utf8Prefix (text, max_len));
}

std::optional<double> ParamDesc::conv_str_to_nat (std::string_view text) const
{
    std::optional<double> value;
    if (const auto* list = std::get_if<TplEnum> (&map))
        value = findEntry (list->entries, text);
    else if (const auto* evolving = std::get_if<TplEnumEvol> (&map))
        value = findEntry (evolving->entries, text);
    else if (std::holds_alternative<TplPan> (map))
        value = readPan (text);
    else
        value = show.conv_from_str (text);

    if (value && std::holds_alternative<TplInt> (map))
        value = std::floor (*value + 0.5);
    if (value)
    {
        // A map may fall, as MapRatio does from 4 to 1/16, so the ends are sorted before they
        // serve as limits.
        const auto [low, high] = std::minmax ({ conv_nrm_to_nat (0), conv_nrm_to_nat (1) });
        value = std::clamp (*value, low, high);
    }
    return value;
}

std::string print_name_bestfit (int max_len, std::string_view variants)
{
    std::string_view best;
    int bestLength = 0;
    while (! variants.empty())
    {
        const auto variant = variants.substr (0, variants.find ('\n'));
        // The last variant has no line break after it, hence the limit on what is removed.
        variants.remove_prefix (std::min (variants.size(), variant.size() + 1));

        const int length = core::utf8Length (variant);
        const bool fitsBetter = length > bestLength && length <= max_len;
        const bool overflowsLess = length < bestLength && bestLength > max_len;
        // The first variant that isn't empty is taken even when too long; later ones replace it by
        // fitting or by overflowing less. For 5 characters, "Frequency" gives way to "Freq", and
        // "F" then loses to "Freq".
        if (length > 0 && (best.empty() || fitsBetter || overflowsLess))
        {
            best = variant;
            bestLength = length;
        }
    }
    return std::string (core::utf8Prefix (best, max_len));
}

} // namespace afx::pi::param
