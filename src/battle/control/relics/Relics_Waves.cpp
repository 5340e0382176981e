// What comes with every wave. One relic lets all of these count double.
#include "battle/control/GameManager.h"
#include "battle/control/economy/BattleEconomy.h"
#include "battle/control/relics/Relic.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/traps/Traps.h"
#include "battle/units/Units.h"
#include "data/DataManager.h"
#include "data/traps/TrapData.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"

namespace
{
class WaveRelic : public Relic
{
protected:
    // Each drink adds the full count once more: two copies and one drink act 4 times, with two
    // drinks 6 times. Without a run the plain count holds.
    int Times() const // it acts with this wave
    {
        const RoguelikeRun* run = UserProfile::RunProfile();
        return Count() * (1 + (run ? run->GetRelicItemCount("Rare_InfernalDrink") : 0));
    }
};

class Uncommon_CornerstoneTotem : public WaveRelic
{
    void OnWaveStarted(int, bool) override { GameManager::Instance()->AddPortalGuardians(Times()); }
};
RELIC(Uncommon_CornerstoneTotem);

class Common_MasonsBlessing : public WaveRelic
{
    void OnWaveStarted(int, bool) override
    {
        // Adds to the present number, so free barricades left from earlier waves are kept.
        GameManager& battle = *GameManager::Instance();
        battle.SetFreeTrapCount(TrapType::Barricade,
                                battle.FreeTrapCount(TrapType::Barricade) + Times());
    }
};
RELIC(Common_MasonsBlessing);

class Uncommon_MisersBounty : public WaveRelic
{
    void OnWaveStarted(int wave, bool) override
    {
        // Wave 0 pays nothing. Later waves pay 500 for each time the relic acts, provided no
        // spending is on record for the wave.
        if (wave > 0 && GameManager::Instance()->Record.WaveSpentGold <= 0)
            Earn(Times() * 500);
    }
};
RELIC(Uncommon_MisersBounty);

class Common_CreditCard : public WaveRelic
{
    void OnWaveStarted(int wave, bool) override
    {
        constexpr int Instalment = -100;
        // Wave 0 brings the loan, and every later wave takes 100 back for each time the card acts.
        // Two cards with one drink cost 400 a wave. Times() is read anew each wave, so a drink
        // found between would raise the instalments.
        const int sum = Times() * (wave == 0 ? BattleEconomy::LoanPerCard : Instalment);
        GameManager::Instance()->AddGold(static_cast<float>(sum), GoldChangeReason::Loan);
    }
};
RELIC(Common_CreditCard);

class Uncommon_ShockwaveStone : public WaveRelic
{
    void OnWaveStarted(int wave, bool) override
    {
        constexpr float StunTime = 2; // seconds
        if (wave > 0)
            for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
                if (unit && !unit->IsFalling())
                    unit->ApplyStun(StunTime * static_cast<float>(Times()), {});
    }
};
RELIC(Uncommon_ShockwaveStone);

class Uncommon_WaveStipend : public WaveRelic
{
    void OnWaveStarted(int, bool) override { Earn(Times() * 100); }
};
RELIC(Uncommon_WaveStipend);

// Free traps somewhere on the field.
class Rare_ChaoticBlueprint : public WaveRelic
{
    void OnWaveStarted(int, bool) override
    {
        // Type and places are drawn again in each round, because the trap just planted takes up
        // its tile. If no tile suits the type, the round passes without a trap and is not
        // repeated.
        for (int i = Times(); i > 0; --i)
        {
            const TrapType type = Battle::Random().Item(GameConstants::OrderedTrapList);
            const TrapData* data = DataManager::GetTrapData(type);
            std::vector<Tile*> places;
            for (Tile* tile : Field::Instance()->Tiles())
                if (data && tile->IsTrapBuildAvailable(*data))
                    places.push_back(tile);
            if (Tile* place = Battle::Random().Item(places))
                Plant(*place, type);
        }
    }
};
RELIC(Rare_ChaoticBlueprint);

// Gold that is held when the last wave comes turns up in the next stage, which begins with it.
class Common_SecretStash : public Relic
{
    void OnWaveStarted(int, bool) override
    {
        constexpr float Share = 0.1f, Most = 2000;
        if (!SpawnManager::Instance()->IsFinalWave())
            return;
        // Holding 15000 gold stores 1500; from 20000 on it stays at 2000, and a debt stores 0.
        const float gold = std::clamp(GameManager::Instance()->Gold() * Share, 0.f, Most);
        // Every copy that is not disabled stores the full amount, so two copies store it twice. It
        // goes into NextStatus, which leaves the present status alone.
        for (RelicItem& item : UserProfile::RunProfile()->RelicItems)
            if (item.Is("Common_SecretStash") && !item.Disabled)
                item.NextStatus = gold;
        Battle::Tell(&BattleScreen::OnRelicStatusChanged, *this);
    }
};
RELIC(Common_SecretStash);

class Rare_QuietHorn : public Relic
{
    bool CalmsWrath() const override { return true; }
};
RELIC(Rare_QuietHorn);

class Common_AlchemyCore : public Relic
{
    void OnKillStreakChanged(int, int level) override
    {
        // Pays when the level rises, once even if it jumps by two. A fall is stored as well, so
        // climbing back to the same level pays again.
        if (level > std::exchange(_level, level))
            GameManager::Instance()->AddGold(static_cast<float>(500 * Count()),
                                             GoldChangeReason::KillStreakBonus);
    }
    int _level = 0;
};
RELIC(Common_AlchemyCore);
} // namespace
