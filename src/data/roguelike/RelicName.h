// A relic as rules ask for it: RelicCount("Common_CoolantCoil"). What isn't listed here doesn't
// compile, and a listed one that the table lacks is an error as the game starts.
#pragma once

#include "engine/core/Contains.h"

#include <string>
#include <string_view>

// Carries the name of a relic as a view, checked against All at compile time when it comes from a
// literal and unchecked when it comes from a std::string. Both constructors are implicit, so a
// rule can pass a literal where a RelicName is asked for, and a record's index can be compared
// with one directly. RoguelikeDataManager walks through All as it loads and reports names that its
// relic table lacks. A relic that a rule newly names therefore needs an entry here and a record in
// that table.
class RelicName
{
public:
    consteval RelicName(const char* name) : _name(name)
    {
        // A throw reached while a consteval constructor is evaluated is a compile error, so
        // nothing is thrown at run time. All may stand further down, since a member's body is
        // compiled as if the class were complete.
        if (!Contains(All, _name))
            throw "rules know no such relic";
    }
    // A literal doesn't end up here, as that would take a conversion to std::string first. A name
    // made this way may be missing from All.
    RelicName(const std::string& key) : _name(key) {} // of a table or save, which must outlast it

    // Lets a RelicName be used where a lookup takes a string_view.
    operator std::string_view() const { return _name; }
    // Compares the characters of the views, not their addresses, so a literal equals the same name
    // from a table.
    friend bool operator==(RelicName, RelicName) = default;

    static constexpr std::string_view All[] = {
        "Common_AbsorptionCore",
        "Common_AbyssalHook",
        "Common_AlchemyCore",
        "Common_AnimaDynamo",
        "Common_ArmoryKey",
        "Common_ArsenalTotem",
        "Common_BellofHaste",
        "Common_BountyNote",
        "Common_CoolantCoil",
        "Common_CreditCard",
        "Common_CrescendoPiston",
        "Common_CrystalBall",
        "Common_DoubleHelixDisc",
        "Common_EssenceExtractor",
        "Common_ExecutionersWhetstone",
        "Common_FirstBloodBanner",
        "Common_FletchingRack",
        "Common_FortificationCharm",
        "Common_FragmentedSoulstone",
        "Common_GlacialBounty",
        "Common_GraspingMire",
        "Common_GrimMirror",
        "Common_HoardersDiadem",
        "Common_HotCoal",
        "Common_LastStandBanner",
        "Common_LastStandDrum",
        "Common_LuckyCoin",
        "Common_MasonsBlessing",
        "Common_MidasGear",
        "Common_MomentumEngine",
        "Common_PanicButton",
        "Common_PerforatingTip",
        "Common_PoisonersBarb",
        "Common_RammingPlate",
        "Common_ReboundPrism",
        "Common_RerollDie",
        "Common_ResonanceMine",
        "Common_RicochetBrace",
        "Common_SearingAmplifier",
        "Common_SeasonedParts",
        "Common_SecondChance",
        "Common_SecretStash",
        "Common_ShatterheadBolt",
        "Common_ShieldbreakerCircuit",
        "Common_SplitfireCartridge",
        "Common_TensionFang",
        "Common_ThreeWaveWard",
        "Common_UnidentifiedRelic",
        "Common_ViperPhial",
        "Common_VolatileBlueprint",
        "Common_WardingSigil",
        "Common_WheelofHaste",
        "Common_WhisperingSkull",
        "Uncommon_BloodPact",
        "Uncommon_ChargedBrick",
        "Uncommon_CornerstoneTotem",
        "Uncommon_CursedMetronome",
        "Uncommon_DazingPrism",
        "Uncommon_DwarvenExpeditionPact",
        "Uncommon_HoardersHandbook",
        "Uncommon_ImbuedBlueprints",
        "Uncommon_MassProductionLicense",
        "Uncommon_MidasEngine",
        "Uncommon_MimickingMirror",
        "Uncommon_MinimalistsHandbook",
        "Uncommon_MisersBounty",
        "Uncommon_OrbofChaos",
        "Uncommon_OssuaryCharm",
        "Uncommon_PurpleWhip",
        "Uncommon_Replicator",
        "Uncommon_ScrollofTownPortal",
        "Uncommon_ShatteredMonocle",
        "Uncommon_ShockwaveBlueprint",
        "Uncommon_ShockwaveStone",
        "Uncommon_TwinTrinkets",
        "Uncommon_WarlordsCompass",
        "Uncommon_WaveStipend",
        "Rare_BlessingofMidas",
        "Rare_ChaoticBlueprint",
        "Rare_CommonersCrate",
        "Rare_FuryRatchet",
        "Rare_HeartofGold",
        "Rare_IllicitPermit",
        "Rare_InfernalDrink",
        "Rare_LoneWolfBadge",
        "Rare_OverkillShard",
        "Rare_QuietHorn",
        "Rare_SolitarySeal",
        "Rare_TinkerersBud",
        "Rare_WarriorsUrn",
    };

private:
    // Owns nothing; a literal behind it lives as long as the program.
    std::string_view _name;
};
