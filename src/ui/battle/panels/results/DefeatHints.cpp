#include "ui/battle/panels/results/DefeatHints.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/core/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/UserProfile.h"

COMPONENT(DefeatHints);

void DefeatHints::Describe(Fields& field)
{
    field("tipText", &DefeatHints::_tipText);
    field("before", &DefeatHints::_before);
    field("rows", &DefeatHints::_rows);
}

static std::string NamesOf(const std::vector<TrapType>& traps)
{
    constexpr std::size_t Most = 4;
    std::string names;
    for (std::size_t i = 0; i < std::min(traps.size(), Most); ++i)
        if (const TrapData* trap = DataManager::GetTrapData(traps[i]))
            names += (names.empty() ? "" : ", ") + TextManager::GetText(trap->Name);
    return names;
}

// The trap slot of the shop is only mentioned beside something else, and the rune that makes it
// easier only if there is nothing else.
std::vector<DefeatHints::Hint> DefeatHints::Of(const UserProfile& profile, const std::string& stage)
{
    std::vector<Hint> hints;
    if (profile.Game.Gem > 0)
        hints.push_back(
            {"UI/icon_gem", TextManager::Format("@Help_TrapUpgradeAvailable", profile.Game.Gem)});
    if (const auto traps = profile.Upgrade.GetTrapsWithAvailableCharm(); !traps.empty())
        hints.push_back(
            {"UI/reward_charm", TextManager::Format("@Help_TrapCharmAvailable", NamesOf(traps))});
    if (const int sockets = profile.Upgrade.GetEmptySigilSockets();
        sockets > 0 && !profile.Upgrade.UnlockedSigils().empty())
        hints.push_back(
            {"UI/reward_relic", TextManager::Format("@Help_SigilSocketAvailable", sockets)});
    if (!hints.empty())
    {
        if (profile.Game.GetUnlockedRuneCount() > 0 && !profile.World.IsShopItemPurchased("TrapSlot"))
            hints.push_back(
                {"UI/button_store", TextManager::GetLocalizedText("@Help_FreeTrapSlotHint")});
    }
    else if (stage != GameConstants::Stage_L1 &&
             !profile.Game.HasActivatedRune(stage, DifficultyType::Breeze))
        hints.push_back({"UI/icon_info", TextManager::GetLocalizedText("@Help_BreezeRune")});
    return hints;
}

void DefeatHints::Fill()
{
    _tipText->SetText(TextManager::GetText(DataManager::GetRandomTip(Looks::Random())));
    const UserProfile* profile = UserProfile::Instance();
    const auto& stage = UserProfile::SelectedStageData;
    const std::vector<Hint> hints =
        profile && stage && !profile->IsInRun() ? Of(*profile, stage->UniqueID) : std::vector<Hint>();
    _before->SetActive(!hints.empty());
    _rows->SetRowCount(static_cast<int>(hints.size()));
    for (int i = 0; i < _rows->RowCount(); ++i)
    {
        const Hint& hint = hints[static_cast<std::size_t>(i)];
        auto& icon = _rows->Row<Sprite>(i);
        icon.SetSprite(SerializedSprite(hint.Icon));
        icon.GetObject().FindChild("Text")->GetComponent<TextMesh>()->SetText(hint.Text);
    }
}
