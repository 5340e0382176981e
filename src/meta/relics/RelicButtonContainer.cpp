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
        _reloads = player->Game.AccumulatedReloadStacks;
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
    if (player && player->IsInRun())
        for (const RelicItem& relic : player->Stage.Run.RelicItems)
            faces.push_back(ItemFace::OfRelic(relic.Index()));
    else if (_reloads > 0)
    {
        ItemFace& gift = faces.emplace_back();
        gift.Picture = SerializedSprite("WorldMap/relic_DailyBonus_ConsumableCrate");
        gift.Name = TextManager::GetLocalizedText("@UI_Mastery_Consumables");
        gift.Text = TextManager::Count("@DailyBonus_Desc_ConsumableTrap", _reloads);
    }
    ItemSlot::ShowAll(*_buttons, faces);
    ShowNumbers();
}

void RelicButtonContainer::ShowNumbers()
{
    const UserProfile* player = UserProfile::Instance();
    if (!player || !player->IsInRun())
    {
        if (_reloads > 0)
            _buttons->Row<ItemSlot>(0).SetCount(std::to_string(_reloads));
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
