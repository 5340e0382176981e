// The smaller things that a level places on its tiles. Rows count from the bottom, columns from the
// left, both from 0.
#pragma once

#include "data/types/Directions.h"
#include "data/types/FieldTypes.h"
#include "data/types/TrapTypes.h"
#include "data/types/UnitTypes.h"

#include <string>

class Fields;

// Carts or bison come in at the start and leave at the end.
struct RailData
{
    RailType Type = RailType::Cart;
    int StartRow = 0, StartCol = 0, EndRow = 0, EndCol = 0;
    float Interval = 0; // seconds from one cart to the next
    float Duration = 0;

    static void Describe(Fields& field);
};

// A trap that stands there before the battle begins.
struct PrebuiltTrapData
{
    int Row = 0, Col = 0;
    int FieldIndex = 0; // 0: the field; k: the k-th moving platform, on which row and column count
    TrapType Type = TrapType::Spike;
    int Tier = 0, TraitIndex = 0;
    Facing Direction = Facing::Down;

    static void Describe(Fields& field);
};

// Swallows creatures until it has had enough.
struct SacrificialPitData
{
    int Left = 0, Bottom = 0, Right = 0, Top = 0; // its tiles, both ends included
    bool IsRepeatable = false;
    int EffectID = -1;
    int SacrificeCount = 0;

    static void Describe(Fields& field);
};

// A portal that the player puts where he likes.
struct InstallablePortalData
{
    int Size = 0;      // tiles a side
    std::string Index; // the finish point it serves, as the rows of the level write it
    int FinishPointID() const;

    static void Describe(Fields& field);
};

// A creature that the player may call by hand.
struct ManualSpawnItem
{
    UnitType Type{};
    int Price = 0;
    float Cooldown = 0; // seconds

    static void Describe(Fields& field);
};

// Where an installed portal stands.
struct PortalState
{
    int Size = 0;
    float OffsetX = 0, OffsetY = 0;
};
