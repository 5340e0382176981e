#include "ui/battle/panels/results/DefeatHints.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/units/Unit.h"
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/sprites/shapes/SlicedSprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "profile/parts/UserWorldProfile.h"
#include "ui/battle/panels/results/TopRankers.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/input/IControllerWindow.h"

COMPONENT(DefeatHints, Component, _window, _inset, _top, _bottom, _tipText, _before, _rows,
          _rankers);

void DefeatHints::Awake()
{
    if (Battle* battle = Battle::Instance())
        battle->AddScreen(*this);
}

void DefeatHints::Update()
{
    const IControllerWindow* top = ControllerManager::TopWindow();
    const bool isCovered = top && top != GetObject().GetInParents<IControllerWindow>();
    if (std::exchange(_wasCovered, isCovered) && !isCovered)
        Fill();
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
    if (profile.Campaign.Gems > 0)
        hints.push_back({"UI/icon_gem",
                         TextManager::Count("@Help_TrapUpgradeAvailable", profile.Campaign.Gems)});
    if (const auto traps = profile.Upgrade.GetTrapsWithAvailableCharm(); !traps.empty())
        hints.push_back(
            {"UI/reward_charm", TextManager::Format("@Help_TrapCharmAvailable", NamesOf(traps))});
    if (const int sockets = profile.Upgrade.GetEmptySigilSockets();
        sockets > 0 && !profile.Upgrade.UnlockedSigils().empty())
        hints.push_back(
            {"UI/reward_relic", TextManager::Count("@Help_SigilSocketAvailable", sockets)});
    if (!hints.empty())
    {
        if (profile.Game.GetUnlockedRuneCount() > 0 &&
            !profile.World.IsShopItemPurchased("TrapSlot"))
            hints.push_back(
                {"UI/button_store", TextManager::GetLocalizedText("@Help_FreeTrapSlotHint")});
    }
    else if (stage != GameConstants::Stage_L1 && !profile.Stage.IsInForce(DifficultyType::Breeze))
        hints.push_back({"UI/icon_info", TextManager::GetLocalizedText("@Help_BreezeRune")});
    return hints;
}

// What would have stopped him; none: anything.
static std::string TipAgainst(const Unit& who)
{
    if (who.IsFlying())
        return "@Tip_ShotsReachFlyers";
    if (who.Shield() > 0)
        return "@Tip_ShieldsCountBlows";
    if (who.ModifiedArmor() > 0)
        return "@Tip_ArmourMeetsGrinder";
    return who.GetType() == UnitType::Thief ? "@Tip_ThiefFirst" : "";
}

void DefeatHints::OnEnemyEntered(Unit& who) { ++_missedTips[TipAgainst(who)]; }

// Of the wrath that he has called up, of gold that he hasn't used, of those who got through, then
// of what he did in this battle, or else of what every trap can use.
std::string DefeatHints::TipForLoser() const
{
    constexpr int MuchGold = 1000, MuchWrath = 3;
    const GameManager* battle = GameManager::Instance();
    if (battle && battle->WrathLevel() >= MuchWrath)
        return TextManager::Format("@Help_MuchWrath", battle->WrathLevel());
    if (battle && battle->WholeGold() > MuchGold)
        return TextManager::Format("@Help_GoldLeft", battle->WholeGold());
    const auto most = std::ranges::max_element(
        _missedTips, {}, [](const auto& tip) { return tip.first.empty() ? 0 : tip.second; });
    const int others = _missedTips.contains("") ? _missedTips.at("") : 0;
    if (most != _missedTips.end() && !most->first.empty() && 2 * most->second >= others)
        return most->first;
    const UserGameProfile* game = UserProfile::GameProfile();
    std::vector<std::string> tips = {"@Tip_CornersSlow", "@Tip_ComboPays"};
    if (battle && battle->Record.WavesRushed > 0)
        tips = {"@Tip_RushPays"};
    else if (battle && !battle->Record.HasBuiltBarricade && game &&
             game->IsTrapUnlocked(TrapType::Barricade))
        tips.push_back("@Tip_BarricadesTurnRoads");
    return Looks::Random().Item(tips);
}

void DefeatHints::Fill()
{
    _tipText->SetText(TextManager::GetText(TipForLoser()));
    const UserProfile* profile = UserProfile::Instance();
    const auto& stage = UserProfile::SelectedStageData;
    const bool isCampaign = profile && stage && profile->HasLessons();
    _hints = isCampaign ? Of(*profile, stage->UniqueID) : std::vector<Hint>();
    if (const SpawnManager* spawner = SpawnManager::Instance(); isCampaign && spawner)
        _hints.insert(
            _hints.begin(), // that it was not for nothing
            {"UI/icon_kills",
             TextManager::Format("@Help_Reached", spawner->CurrentWave() + 1, spawner->WaveCount(),
                                 GameManager::Instance()->Record.Kills)});
    Show();
    if (isCampaign)
        _rankers->FetchStageTop5Ranker(stage->UniqueID, [this](const TopRankers::Build& build) {
            _hints.push_back(
                {"UI/icon_trophy",
                 TextManager::GetLocalizedText("@Help_TopRankersBuilds") + ": " + NamesOf(build)});
            Show();
        });
}

void DefeatHints::Show()
{
    constexpr std::size_t Most = 4; // for which there is room
    if (_hints.size() > Most)
        _hints.erase(_hints.begin() + Most - 1, _hints.end() - 1);
    _before->SetActive(!_hints.empty());
    // The window is as high as its list.
    constexpr Vec2 Window = {340, 300},
                   Inset = {312, 8}; // base pixels; of a full one, an empty one
    constexpr float Row = 26, Heading = 28, UpperEdge = 26;
    const float rows = Row * static_cast<float>(_hints.size());
    const float gap = Row * static_cast<float>(Most) - rows + (_hints.empty() ? Heading : 0);
    const auto move = [](Object& what, float pixels) {
        what.GetTransform().SetLocalPosition(Vec2{0, pixels / PixelsPerUnit});
    };
    _window->SetSize(Window - Vec2{0, gap});
    move(*_top, -gap / 2);
    move(*_before, -gap / 2);
    move(*_bottom, gap / 2);
    _inset->SetSize(Inset + Vec2{0, rows});
    move(_inset->GetObject(), UpperEdge - _inset->Size().Y / 2);
    _rows->SetRowCount(static_cast<int>(_hints.size()));
    for (int i = 0; i < _rows->RowCount(); ++i)
    {
        const Hint& hint = _hints[static_cast<std::size_t>(i)];
        auto& icon = _rows->Row<Sprite>(i);
        icon.SetSprite(SerializedSprite(hint.Icon));
        icon.GetObject().FindChild("Text")->GetComponent<TextMesh>()->SetText(hint.Text);
    }
}
