/*
 * Builds the window that lists what the levels between two values have brought, sizes it to the
 * number of rows and shows it. Init does all of this at once, comparing the data of both levels
 * and asking the profile what would be no news. The window closes by its button or, if wanted, by
 * itself.
 */
#include "worldmap/bars/LevelUpBox.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/UserLevelData.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserWorldProfile.h"
#include "ui/framework/widgets/UIRow.h"

COMPONENT(LevelUpBox, UIWindow, _title, _gains, _good, _risen);

void LevelUpBox::Init(int lastLevel, int currentLevel, bool goesByItself)
{
    struct Gain
    {
        std::string_view Picture;
        std::string Title, Text;
    };
    constexpr float Frame = 98, Row = 51, Button = 35; // base pixels of its height
    std::vector<Gain> gains;
    const UserLevelData *last = DataManager::GetUserLevelData(lastLevel),
                        *now = DataManager::GetUserLevelData(currentLevel);
    const UserProfile& player = *UserProfile::Instance();
    // Bought slots count as well: with a limit of 10, 7 by level and 3 bought are already full, so
    // a further slot by level isn't announced.
    if (now && last && now->SlotCount > last->SlotCount &&
        last->SlotCount + player.World.GetShopItemPurchaseCount("TrapSlot") <
            player.Stage.DeckSizeLimit()) // else those that were bought have filled the belt
        gains.push_back({"UI/reward_trapslot", "@UI_RewardSlot", "@UI_RewardSlotDesc"});
    if (now && last && now->SigilCount > last->SigilCount)
        gains.push_back(
            {"UI/item_map_sigil_Candle", "@ShopItem_SigilSlot_Name", "@ShopItem_SigilSlot_Desc"});
    // Both are open already to whoever has ascended.
    const auto isNews = [&](int level) {
        // True if the threshold was crossed just now: for a threshold of 5, going from 4 to 7 is
        // news, from 5 to 7 isn't.
        return lastLevel < level && currentLevel >= level && !player.Game.DidAscended();
    };
    if (isNews(GameConstants::LevelOfFirstRun))
        gains.push_back({"UI/parcel_relic", "@UI_RewardRuns", "@UI_RewardRunsDesc"});
    if (isNews(GameConstants::EndlessModeUnlockLevel))
        gains.push_back({"UI/icon_time", "@UI_Results_Endless", "@UI_RewardEndlessDesc"});
    int gems = 0, gold = 0;
    // Begins after the old level, whose bonus was given before: from 4 to 6 it adds up 5 and 6. A
    // level without data adds neither gems nor gold.
    for (int level = lastLevel + 1; level <= currentLevel; ++level)
        if (const UserLevelData* data = DataManager::GetUserLevelData(level))
        {
            gems += data->GemBonus;
            gold += GameConstants::StartingGoldBonusPerLevel;
        }
    if (gems > 0)
        gains.push_back(
            {"UI/icon_gem", "@UI_RewardGem", TextManager::Format("@UI_RewardGemDesc", gems)});
    // Added without a condition, so the list has at least one row.
    gains.push_back({"UI/coin", "@UI_RewardGold", TextManager::Format("@UI_RewardGoldDesc", gold)});

    const float height = Frame + Row * static_cast<float>(gains.size());
    SetSize({288, height});
    _title->SetText(TextManager::Format("@UI_LevelNumber", currentLevel));
    // Offsets count from the middle, so height / 2 is the upper edge. Three rows give 98 + 153 =
    // 251: this stands at 142.5, the button at -90.5 and the rows begin at 62.5.
    _risen->GetTransform().SetLocalPosition(Vec2{0, height / 2 + 17} / PixelsPerUnit);
    _good->GetTransform().SetLocalPosition(Vec2{0, Button - height / 2} / PixelsPerUnit);
    _gains->GetTransform().SetLocalPosition(Vec2{0, height / 2 - 63} / PixelsPerUnit);
    _gains->Fill<UIRow>(gains, [](UIRow& row, const Gain& gain) {
        row.SetPicture(SerializedSprite(gain.Picture));
        row.Tell({.Title = gain.Title, .Text = gain.Text});
    });
    _good->Clicked.Add(this, [this] { HideWindow(); });
    Sound::Play("UI_Achievement");
    ShowWindow();
    if (goesByItself)
        StartRoutine(Coroutine_Go());
}

// Coroutine_ShowExperience waits until this window is hidden, so closing it here also lets the
// visit go on.
Routine LevelUpBox::Coroutine_Go()
{
    constexpr double Reading = 8; // seconds
    co_await RealSeconds(Reading);
    HideWindow();
}
