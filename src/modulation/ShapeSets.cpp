/*
 * Keeps shapes on disk as sets of numbered files that share a base name. Listing walks the folder
 * once, groups the files by base and opens nothing but ratings; the shapes are loaded when a set
 * is read. File number 0 stands for the whole set: listing drops a group without it, saving writes
 * it last and trashing takes it away first. The functions share no state but the files, so a Set
 * describes the folder as it was when it was listed.
 */
#include "modulation/ShapeSets.h"

#include "modulation/SG.h"
#include "tables/SafeFile.h"
#include "tables/Trash.h"
#include "tables/UserFolders.h"

#include <filesystem>
#include <map>
#include <optional>
#include <ranges>

namespace shapeSets
{
namespace
{
constexpr size_t longestNumber = 64; // bytes in a file that holds a number

juce::File orderFile() { return userFolders::_get_path_QOLT_CURRENT_PLUGIN_Preferences().getChildFile ("SORT.txt"); }
juce::File ratingFile (const juce::File& first)
{
    // The rating takes its name from the first shape, number included: Foo_0.xml gives Foo_0.txt.
    return childNamed (first.getParentDirectory(), first.getFileNameWithoutExtension() + ".txt");
}

// Gives 0 when the file yields no data or its text doesn't begin with a number; callers use that
// as their default.
int numberIn (const juce::File& file)
{
    const auto data = readFile (file, longestNumber);
    return data ? textOf (*data).getIntValue() : 0;
}

/** Foo_ of Foo_0.xml. */
juce::String baseOf (const juce::File& first) { return first.getFileNameWithoutExtension().dropLastCharacters (1); }

juce::File shapeFile (const juce::File& folder, const juce::String& base, int number)
{
    return childNamed (folder, base + juce::String (number) + ".xml");
}

bool isTaken (const juce::File& folder, const juce::String& base)
{
    // Looks for all ten numbers, not just 0: trashing a set leaves Foo_1.xml and the others
    // behind, and a new set of the same base would take them in as its own.
    for (int i = 0; i < mostShapes; ++i)
        if (shapeFile (folder, base, i).exists())
            return true;
    return false;
}

/** Keeps a name from all others who save in the same second, in other processes too: only one of them can make a folder
    of that name. */
struct Claim
{
    Claim (const juce::File& parent, const juce::String& base)
        : folder (parent.getChildFile ("." + base).getFullPathName().toStdString())
        , isOurs (std::filesystem::create_directory (folder, error))
    {
    }
    ~Claim()
    {
        // Only the one who made the folder may remove it, else the name would be free while its
        // owner still writes.
        if (isOurs)
            std::filesystem::remove (folder, error);
    }

    // The order of these three matters: members are initialised as declared, and making the folder
    // reads `folder` and writes `error`.
    std::error_code error;
    const std::filesystem::path folder;
    const bool isOurs;
};
} // namespace

juce::File folderFor (int mode)
{
    switch (mode)
    {
        case 0:
        case 1:
        case 4:
        case 5:
        case 6: return userFolders::_get_path_QOLT_SHAPES_LFO();
        case 2: return userFolders::_get_path_QOLT_SHAPES_SEQ();
        case 3: return userFolders::_get_path_QOLT_SHAPES_ENV();
        // `save` refuses this empty path.
        default: return {};
    }
}

std::vector<Set> list (const juce::File& folder)
{
    // One look at the folder is enough for all: asking for each file again would take seconds with thousands.
    std::map<juce::String, Set> sets; // by what stands before the number
    juce::StringArray rated;
    for (const auto& entry : juce::RangedDirectoryIterator (folder, false, "*", juce::File::findFiles))
    {
        const auto file = entry.getFile();
        const auto name = file.getFileNameWithoutExtension();
        // Only one digit counts: Foo_3 gives 3, while Foo_12 is skipped below since its last
        // character but one is no underscore.
        const auto number = static_cast<int> (name.getLastCharacter()) - '0';
        if (name.length() < 2 || name[name.length() - 2] != '_' || ! juce::isPositiveAndBelow (number, mostShapes))
            continue;
        const auto base = name.dropLastCharacters (1);
        // The rating may turn up before the shapes it belongs to, so it is only noted here and
        // read after the loop.
        if (file.hasFileExtension ("txt") && number == 0)
            rated.add (base);
        if (! file.hasFileExtension ("xml"))
            continue;
        auto& set = sets[base];
        set.numbers.push_back (number);
        if (number > 0)
            continue;
        set.first = file;
        set.time = entry.getModificationTime().toMilliseconds();
    }
    for (const auto& base : rated)
        if (const auto set = sets.find (base); set != sets.end())
            set->second.rating = juce::jlimit (0, mostStars, numberIn (ratingFile (set->second.first)));

    std::vector<Set> found;
    // The map hands out the sets in the order of their base names. Those that never met a number 0
    // still have an empty `first` and are dropped.
    for (auto& [base, set] : sets)
        if (set.first != juce::File())
        {
            // A folder may list its files in any order, but the shapes have to be loaded by
            // number.
            std::ranges::sort (set.numbers);
            found.push_back (std::move (set));
        }
    return found;
}

void sort (std::vector<Set>& sets, int order)
{
    // Stable, so sets that compare equal, such as those with the same rating, keep the order they
    // came in.
    switch (order)
    {
        case newest: std::ranges::stable_sort (sets, std::greater(), &Set::time); break;
        case oldest: std::ranges::stable_sort (sets, std::less(), &Set::time); break;
        case favourite: std::ranges::stable_sort (sets, std::greater(), &Set::rating); break;
        case lessShapes: std::ranges::stable_sort (sets, std::less(), &Set::count); break;
        case moreShapes: std::ranges::stable_sort (sets, std::greater(), &Set::count); break;
        default: break;
    }
}

// Without a stored number this is 0, which is `newest`.
int readOrder() { return numberIn (orderFile()); }
void writeOrder (int order) { replaceFileSafely (orderFile(), juce::String (order)); }

std::vector<PAXE_SHAPE_Store> read (const Set& set)
{
    std::vector<PAXE_SHAPE_Store> shapes;
    // Places in the result close up over gaps: numbers 0, 2 and 3 become shapes 0, 1 and 2.
    for (const auto number : set.numbers)
        if (auto shape = SG::Load_Current_Shape_from_Path (
                shapeFile (set.first.getParentDirectory(), baseOf (set.first), number)))
            shapes.push_back (std::move (*shape));
    return shapes;
}

bool save (const juce::File& folder, const std::vector<PAXE_SHAPE_Store>& shapes)
{
    if (folder == juce::File() || shapes.empty())
        return false;
    // A colon isn't allowed in file names on every system: 14:07:33 becomes 14_07_33.
    const auto date = "Curve " + juce::Time::getCurrentTime().toString (true, true).replaceCharacter (':', '_');
    auto base = date + "_";
    std::optional<Claim> claim (std::in_place, folder, base);
    // Claims first and looks for files second. The other way round, somebody could finish a set of
    // that name between the look and the claim. The claim is held until the function returns.
    for (int i = 2; ! claim->isOurs || isTaken (folder, base); ++i)
    {
        // A name in use is worth another try. Other errors, such as a folder that can't be written
        // to, would come back with the next name too, and the loop would not end.
        if (claim->error && claim->error != std::errc::file_exists)
            return false;
        base = date + " (" + juce::String (i) + ")_";
        // Destroys the old claim, and with it the folder if it was ours, before it makes the next
        // one.
        claim.emplace (folder, base);
    }

    // The first shape comes last: until it is there, nobody sees half a set.
    const auto count = std::min (static_cast<int> (shapes.size()), mostShapes);
    for (int i = count - 1; i >= 0; --i)
    {
        const auto& shape = shapes[static_cast<size_t> (i)];
        if (SG::Save_Shape_to_Path (shapeFile (folder, base, i),
                                    shape.segments.empty() ? PAXE_SHAPE_Store::ramp() : shape))
            continue;
        // Files are written from the highest number down, so those done are above i: with four
        // shapes and a failure at 1, these are 2 and 3.
        for (int written = i + 1; written < count; ++written)
            shapeFile (folder, base, written).deleteFile();
        return false;
    }
    return true;
}

bool rate (Set& set, int stars)
{
    const auto file = ratingFile (set.first);
    // No stars means no file. Deleting one that isn't there counts as success, so taking away a
    // missing rating works.
    const auto isKept = stars > 0 ? replaceFileSafely (file, juce::String (stars)) : file.deleteFile();
    if (isKept)
        set.rating = stars;
    return isKept;
}

bool trash (const Set& set)
{
    // The first shape decides the result: once it is gone the set is no longer listed, whatever
    // becomes of the rating.
    if (! moveToTrash (set.first))
        return false;
    if (const auto rating = ratingFile (set.first); rating.existsAsFile())
        moveToTrash (rating);
    return true;
}
} // namespace shapeSets
