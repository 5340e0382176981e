// How files number the kinds of traps, consumables and creatures. There, none is the number that it
// had when the first game was saved, whatever kinds have come since; those are numbered behind it.
#pragma once

struct SavedKinds
{
    int None;  // in files, for all time
    int Count; // in the program, where it stands for none

    constexpr int ToFile(int kind) const
    {
        return kind == Count ? None : kind >= None ? kind + 1 : kind;
    }
    constexpr int FromFile(int number) const
    {
        return number == None ? Count : number > None ? number - 1 : number;
    }
};
