#include "meta/relics/RelicButtonContainer.h"

#include "battle/control/Battle.h"
#include "battle/control/waves/SpawnManager.h"
#include "data/texts/TextManager.h"
#include "engine/scene/Template.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/ProfileLinks.h"
#include "profile/UserProfile.h"
#include "ui/battle/panels/loadout/LoadOutMenu.h"
#include "ui/tooltips/ItemSlot.h"

COMPONENT(RelicButtonContainer, Component, _buttons);

// Two relics count only where it means something.
static bool IsCounting(const RelicItem& relic)
{
    const SpawnManager* battle = SpawnManager::Instance();
    if (relic.Index() == "Common_SecretStash")
        return !battle || battle->IsFinalWave();
    return relic.Index() != "Uncommon_ScrollofTownPortal" || battle;
}

void RelicButtonContainer::Awake()
{
    if (Battle* battle = Battle::Instance())
        battle->AddScreen(*this);
    ProfileLinks::RelicsChanged.Add(this, [this] { Show(); });
    if (const UserProfile* player = UserProfile::Instance(); player && !player->IsInRun())
    {
        _gold = player->Game.AccumulatedBonusGold;
        _reloads = player->Game.AccumulatedReloadStacks;
    }
}

// The loadout pushes the objectives down to the relics' place. These lie where streaks will be
// told.
void RelicButtonContainer::LateUpdate()
{
    constexpr Vec2 BesideLoadout{-1.43f, -0.16f}; // units
    GetTransform().SetLocalPosition(LoadOutMenu::IsLoadOutEnabled() ? BesideLoadout : Vec2());
}

void RelicButtonContainer::OnBonusChanged(const std::string& key, float value)
{
    if (key == "bonus_reload")
        _reloads = static_cast<int>(value);
    Show();
}

void RelicButtonContainer::Show()
{
    const UserProfile* player = UserProfile::Instance();
    std::vector<ItemFace> faces;
    const auto give = [&faces](int count, const char* picture, const char* name, std::string text) {
        if (count > 0)
            faces.push_back({.Picture = SerializedSprite(picture),
                             .Name = TextManager::GetLocalizedText(name),
                             .Text = std::move(text)});
    };
    if (player && player->IsInRun())
        for (const RelicItem& relic : player->Stage.Run.RelicItems)
            faces.push_back(ItemFace::OfRelic(relic.Index()));
    else
    {
        give(_gold, "WorldMap/relic_DailyBonus_GoldChest", "@GoldBonus_Name",
             TextManager::Format("@GoldBonus_Desc", _gold));
        give(_reloads, "WorldMap/relic_DailyBonus_ConsumableCrate", "@UI_Mastery_Consumables",
             TextManager::Count("@DailyBonus_Desc_ConsumableTrap", _reloads));
    }
    ItemSlot::ShowAll(*_buttons, faces);
    ShowNumbers();
}

void RelicButtonContainer::ShowNumbers()
{
    const UserProfile* player = UserProfile::Instance();
    if (!player || !player->IsInRun())
    {
        int row = 0;
        for (const int count : {_gold, _reloads})
            if (count > 0)
                _buttons->Row<ItemSlot>(row++).SetCount(std::to_string(count));
        return;
    }
    const std::vector<RelicItem>& relics = player->Stage.Run.RelicItems;
    for (int i = 0; i < std::min(_buttons->RowCount(), static_cast<int>(relics.size())); ++i)
    {
        const RelicItem& relic = relics[static_cast<std::size_t>(i)];
        auto& button = _buttons->Row<ItemSlot>(i);
        button.SetCount(relic.StatusValue > 0 && IsCounting(relic)
                            ? Format("{0:F0}", relic.StatusValue)
                            : std::string());
        button.SetDim(relic.Disabled || relic.IsDisabledInBattle);
    }
}
