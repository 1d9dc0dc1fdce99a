#pragma once

#include <utility>
#include <vector>

/** Undo and redo: earlier states, newest last, at most 169 each way. Belongs to one thread. Recording allocates nothing
    itself. */
template <typename T>
class ChangesManager
{
public:
    static constexpr std::size_t mostEntries = 169;

    ChangesManager()
    {
        undoList.reserve (mostEntries);
        redoList.reserve (mostEntries);
    }

    /** Records a state just before it changes, and forgets what was undone. */
    void AddPrevValue (T previous)
    {
        redoList.clear();
        append (undoList, std::move (previous));
    }

    /** Exchange the current state for an earlier or a later one. False when there is none. */
    bool Undo (T& current) { return step (undoList, redoList, current); }
    bool Redo (T& current) { return step (redoList, undoList, current); }

    /** The state that the next step leads to, or null. */
    const T* nextUndo() const noexcept { return undoList.empty() ? nullptr : &undoList.back(); }
    const T* nextRedo() const noexcept { return redoList.empty() ? nullptr : &redoList.back(); }

    int undoCount() const noexcept { return (int) undoList.size(); }
    int redoCount() const noexcept { return (int) redoList.size(); }

    void Clear()
    {
        undoList.clear();
        redoList.clear();
    }

private:
    static void append (std::vector<T>& list, T value)
    {
        if (list.size() == mostEntries)
            list.erase (list.begin());

        list.push_back (std::move (value));
    }

    static bool step (std::vector<T>& from, std::vector<T>& to, T& current)
    {
        if (from.empty())
            return false;

        append (to, std::exchange (current, std::move (from.back())));
        from.pop_back();
        return true;
    }

    std::vector<T> undoList, redoList;
};
