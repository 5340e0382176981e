// What the player has bought or unlocked to strengthen traps: mastery, traits, charms and sigils.
// In a run most of it is answered by the run, and unlocking does nothing.
#pragma once

#include "data/SavedValues.h"
#include "data/types/TrapTypes.h"
#include "profile/SkillLevels.h"

class Fields;

class UserUpgradeProfile : public SkillLevels
{
public:
    using Levels = OrderedMap<TrapType, int>;

    Levels UpgradeLevel;                                    // as it was bought
    OrderedMap<TrapType, std::vector<int>> TraitSelections; // by tier
    std::vector<int> ConsumableMasteryLevel;                // by place in the deck
    OrderedMap<ScalableUpgradeType, int> ScalableUpgradeLevel;
    Levels HistoricalMaxUpgradeLevels; // the highest that each trap ever had
    // Sigils, "Rune_Blood", charms as "Spike_0", "Stage_" and its id
    StringSet ManuallyUnlockedItems;
    int AdditionalSigilPoints = 0;

    UserUpgradeProfile();
    void Postprocess(); // after each reading

    // ------------------------------------------------------------------------ mastery
    int GetUpgradeLevel(TrapType type) const; // with all that adds to it here and now
    int GetRealUpgradeLevel(TrapType type) const;
    void SetUpgradeLevel(TrapType type, int value);
    void UpdateHistoricalMaxUpgradeLevel(TrapType type, int level);
    int GetHistoricalMaxUpgradeLevel(TrapType type) const;
    int GetTierLevel(TrapType type) const { return GetTierLevel(GetUpgradeLevel(type)); }
    static int GetTierLevel(int masteryLevel); // 0 to 3
    void ResetUpgradeLevel();
    int CalcSpentGemCount() const;
    static int GemsForUpgradeLevel(TrapType type, int level); // from the first one on
    int GetBonusLevel(TrapType type) const;                   // that missions gave for good

    int GetUpgradeLevel(ConsumableTrapType type) const; // follows the player's own level
    int GetRealUpgradeLevel(ConsumableTrapType type) const;
    void SetUpgradeLevel(ConsumableTrapType type, int value);

    int GetUpgradeLevel(ScalableUpgradeType type) const;
    int GetRealUpgradeLevel(ScalableUpgradeType type) const;
    void SetUpgradeLevel(ScalableUpgradeType type, int value)
    {
        ScalableUpgradeLevel[type] = value;
    }

    // -------------------------------------------------------------- traits and charms
    int GetSelectedTrait(TrapType type, int traitTier) const;
    void SetSelectedTrait(TrapType type, int traitTier, int value);
    int GetActiveCharm(TrapType trapType) const; // -1: none
    void SetActiveCharm(TrapType trapType, int index);
    bool IsCharmUnlocked(TrapType trapType, int charmIndex) const;
    void UnlockCharm(TrapType trapType, int charmIndex);
    bool CheckSomeCharmUnlocked(TrapType trapType) const;
    bool CheckAllCharmUnlocked(TrapType trapType) const;
    std::vector<TrapType> GetTrapsWithAvailableCharm() const; // that have never worn any

    // ------------------------------------------------- sigils, runes and hidden stages
    void UnlockSigil(std::string_view sigil);
    bool IsSigilUnlocked(std::string_view sigil) const;
    // One that is unlocked in two ways stands twice.
    std::vector<std::string> UnlockedSigils() const;
    int SigilPoints() const; // sockets
    int GetEmptySigilSockets() const;
    void SetSigil(std::string_view sigil); // equips it; callers see to the sockets
    // What is unknown, locked, there twice or too large for the sockets that are left.
    void TakeOutMisfits();
    void UnlockRune(DifficultyType type);
    bool IsRuneManuallyUnlocked(DifficultyType type) const;
    void UnlockHiddenStage(std::string_view stageID);
    bool IsHiddenStageUnlocked(std::string_view stageID) const;

    void Ascension();
    void CompleteTables(); // after reading what a game with fewer skills has written
    static void Describe(Fields& field);

private:
    std::size_t ConsumableSlotOf(ConsumableTrapType type) const;
    bool HasUnlockedCharm(TrapType trapType, int charmIndex) const; // in the campaign
};
