/*
 * Plays through damaged and extreme slots to show that the profile code survives what it reads. If
 * Import accepts a drawn slot, a run is played first and the campaign after it, with Play going
 * through the calls of an ordinary visit in both. Their results aren't checked: a crash or a hang
 * is what would give a slot away. The second test takes numbers at the edge of their types, which
 * have to be lowered so that later sums still fit.
 */
#include "SlotsInUse.h"
#include "SpoiltSlots.h"

#include "data/GameConstants.h"
#include "profile/SamplePlayer.h"
#include "profile/world/DailyBonusManager.h"
#include "profile/world/StageRewards.h"
#include "profile/world/WorldMapSession.h"
#include "profile/world/WorldTerrainEffects.h"

namespace
{
// What a day with the game asks of a slot.
void Play(UserProfile& slot)
{
    WorldMapSession map(slot);
    map.BeginVisit();
    map.DrawReclaimCard();
    SamplePlayer::LayCards(slot);
    map.MustLayStages();
    WorldTerrainEffects::Calculate(slot);

    slot.World.RefreshShop(false);
    for (int item = 0; item < 3; ++item)
        slot.World.BuyShopItem(item);
    for (const TrapType trap : GameConstants::OrderedTrapList)
    {
        slot.Upgrade.GetTierLevel(trap);
        // Asks for one level above the present one, so a trap already at its ceiling is pushed
        // against it.
        slot.Upgrade.SetUpgradeLevel(trap, slot.Upgrade.GetRealUpgradeLevel(trap) + 1);
        slot.Upgrade.SetActiveCharm(trap, 0);
        slot.GetPriceCircumstances(trap);
    }
    slot.Upgrade.TakeOutMisfits();
    slot.Game.SkillPoint();
    slot.Stage.SetDeck(slot.Stage.Deck());
    slot.Stage.ChooseHero();

    for (const WorldMapSession::PlacedStage& stage : map.Stages())
    {
        UserWorldProfile::UnitCounts guests;
        slot.World.CalcAdditionalUnits(stage.Stage->UniqueID, guests, true);
        slot.GetStageCircumstances(*stage.Stage);
        slot.Stage.CalcExpRatio(stage.Stage->UniqueID);
        slot.Game.NextShopGold(*stage.Stage);
    }
}

void PlayRun(UserProfile& slot)
{
    RoguelikeRun& run = slot.Stage.Run;
    // A slot whose stored run can't go on gets a new one, so that the calls below have a run to
    // work on.
    if (!run.Continue())
        run.Begin("warden", 1);
    Play(slot);
    run.SetNextStage(StageCard("Respite"), run.PeekNextStageSeed("Respite"));
    run.ProcessStageClear(1000, 12, 50);
    run.ConsolidateBonusGems();
    run.ProcessLastStageClear();
    // From here on the slot's calls mean the campaign again, which PlayCampaign relies on.
    run.IsOn = false;
}

void PlayCampaign(UserProfile& slot)
{
    const std::string stage(GameConstants::Stage_L1);
    slot.Game.SetStageClearInfo(stage, {.Gem = 3,
                                        .EXP = 5000,
                                        .BonusShopGold = 10,
                                        .ClearRunes = &slot.Game.GetDifficultyRuneLevels(stage)});
    slot.Game.SetEXP(slot.Game.EXP() + 5000);
    slot.Game.LastPlayedStageID = stage;
    slot.UpdateLevel();
    StageRewards::Take(slot);
    DailyBonusManager(slot).Claim();
    Play(slot);
    // A copy, so that Add doesn't read from the statistics it is changing.
    const UserStatProfile battle = slot.Stat;
    slot.Stat.Add(battle);
    slot.Ascension(slot.Game.AscensionCount + 1);
}
} // namespace

// They may come from a newer game, from a damaged disk, or from somebody who means harm.
TEST_F(Slots, ArePlayedWhateverTheyHold)
{
    const char* wish = std::getenv("SPOILT_SLOTS"); // for a long night
    // Text that isn't a number makes atoi return 0, and then no slot is played.
    const int count = wish ? std::atoi(wish) : 300;
    for (int i = 0; i < count; ++i)
    {
        // The number is also the seed of Draw, so a slot that fails can be drawn again from it
        // alone.
        SCOPED_TRACE(i);
        UserProfile slot(-1);
        if (!slot.Import(SpoiltSlots::Draw(i), ""))
            continue;
        PlayRun(slot);
        PlayCampaign(slot);
    }
}

TEST_F(Slots, HoldNumbersThatCanStillGrow)
{
    WriteSlot(Parts({{"gameProfile", R"({"EXP":9223372036854775807,"Gem":2147483647,
                                        "PermanentBonusGem":2147483647,"dbDay":2147483647,
                                        "BuildDatas":{"0":{"UpgradeLevel":{"Dart":2147483647}}}})"},
                     {"upgradeProfile", R"({"AdditionalSigilPoints":2147483647})"},
                     {"worldProfile", R"({"ShopGold":2147483647,
                                         "ShopItemPurchaseCounts":{"Card_Snow":-2147483648}})"}}));
    UserProfile slot(0);
    const std::int64_t exp = slot.Game.EXP();
    // The sum is made here in 64 bits: with 9223372036854775807 as stored, it would overflow
    // before SetEXP was called. EXP() must therefore have come back at least 5000 below that.
    slot.Game.SetEXP(exp + 5000);
    slot.UpdateLevel();
    slot.World.EarnShopGold(5000);
    EXPECT_GT(slot.Game.EXP(), exp);
    EXPECT_EQ(slot.Game.Level(), GameConstants::MaxLevel);
    EXPECT_GT(slot.Game.CalcRemainGemCount(), 0);
    EXPECT_GT(slot.Belongings().ShopGold, 5000);
    EXPECT_GT(slot.World.GetShopItemPrice("Card_Snow"), 0);
    EXPECT_LE(slot.Upgrade.SigilPoints(), 100) << "a window shows each of them";
    EXPECT_LE(slot.Game.DailyBonusCurrentDay, 28) << "the shop shows what that day has brought";
    // Applied from a copy, so that nothing ApplyPreset changes in the stored presets can alter
    // what it is still reading.
    slot.ApplyPreset(GamePresetData(*slot.Game.GetPreset(0)));
    EXPECT_EQ(slot.Upgrade.GetRealUpgradeLevel(TrapType::Dart), 50) << "as high as one can learn";
}
