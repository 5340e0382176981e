// By what the experience of a battle is multiplied, part by part. They add up.
#pragma once

struct EXPParts
{
    float Stage = 1; // with its runes
    float ManyRunes = 0, SavedGold = 0;
    float AllGems = 0, NoBarricade = 0, RushAllWaves = 0;
    float Stats = 0; // land, sigils, skills, relics and buildings
    float Ascension = 0;

    float Ratio() const
    {
        return Stage + ManyRunes + SavedGold + AllGems + NoBarricade + RushAllWaves + Stats +
               Ascension;
    }
};
