// What is authored about a kind of trap, beside its template: price, tiers, traits and charms.
#pragma once

#include "data/traps/CharmData.h"
#include "data/traps/TrapUnlockCondition.h"

#include <optional>
#include <utility>

class Json;
class JsonWriter;
class Reading;

struct TrapTierData
{
    int ParentTier = 0; // the tier that can be raised to this one
    std::string Icon, Name, Desc;
    int Price = 0;
    float DamageBonus = 0;
    float CooldownBonus = 0; // seconds taken off the reload
    std::string Perk;
    bool IsUltimate = false, IsDual = false;

    static void Describe(Fields& field);
};

struct TraitPrerequisite
{
    int Tier = 0, Index = 0;

    static void Describe(Fields& field);
};

struct TrapTraitData
{
    std::string Name, Desc; // keys made of trap, tier and index
    std::string Icon;
    int Price = 0;
    std::optional<TrapUnlockCondition> UnlockCondition;
    bool IsUltimate = false, IsFinal = false;
    int AnimationIndex = -1; // the look after taking it; -1: that of the tier
    std::optional<TraitPrerequisite> Prerequisite;

    static void Describe(Fields& field);
};

struct TrapData
{
    // A statistic that all traps have, or, under Count, one of the kind's own by its number.
    using Statistic = std::pair<TrapCommonStatKey, int>;

    TrapType Type = TrapType::Count;
    int Index = 0;
    std::string Name, Desc, Icon, PreviewSprite;

    bool UseDirection = false;       // looks where the player turns it
    bool UseRotateDirection = false; // the player also says which way round it turns
    bool InstallOnWall = false;      // else on the floor
    bool InstallableOnMovingPlatform = true;
    bool RequirePositionInput = false; // after building, the player picks a place
    bool BuildContinually = false;     // stays chosen for the next one

    int Price = 0;
    OrderedMap<int, TrapTierData> Tiers;
    OrderedMap<int, std::vector<TrapTraitData>> Traits; // by tier, from 1
    TrapType ParentTrap = TrapType::Count;              // the kind of which this is a variant
    std::optional<TrapUnlockCondition> UnlockCondition;
    int UnlockCost = 0;
    std::vector<Statistic> TooltipStats, AnalysisStats;
    std::vector<CharmData> CharmDatas;

    const TrapTraitData* GetTraitData(int tier, int index) const;
    const CharmData* GetCharmData(int index) const;

    void NameAfter(TrapType type); // tells the record and its parts who they are
    static void Describe(Fields& field);
};

// "Kill", or the number of the kind's own statistic.
void Read(const Json& json, TrapData::Statistic& statistic, Reading& reading);
void Write(const TrapData::Statistic& statistic, JsonWriter& json);
