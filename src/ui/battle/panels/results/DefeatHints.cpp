/*
 * Tells the loser what lost the battle, gives one tip against it, and lists up to four hints about
 * what he has left unused. Awake puts a DefeatCauses on the battle's own object, and Fill asks it
 * for its verdict through TellCause. Fill then builds the list from the profile and has Show size
 * the window to it. Show runs again when the builds of the top rankers arrive, so it has to cope
 * with a list it has already cut. Update calls Fill anew when a window that lay over this one has
 * gone.
 */
#include "ui/battle/panels/results/DefeatHints.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/SigilData.h"
#include "data/texts/Lists.h"
#include "data/texts/TextManager.h"
#include "data/units/EnemyData.h"
#include "engine/core/Contains.h"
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
#include "ui/battle/panels/results/DefeatCauses.h"
#include "ui/battle/panels/results/TopRankers.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/input/IControllerWindow.h"
#include "ui/tooltips/ItemFace.h"

#include <algorithm>

COMPONENT(DefeatHints, Component, _window, _inset, _top, _bottom, _sign, _cause, _tipText, _before,
          _rows, _rankers);

void DefeatHints::Awake()
{
    // Without a battle _causes stays empty, and TellCause then leaves sign and texts as they are.
    if (Battle* battle = Battle::Instance())
        _causes = &battle->GetObject().Add<DefeatCauses>();
}

void DefeatHints::Update()
{
    const IControllerWindow* top = ControllerManager::TopWindow();
    // With no window on top at all, this one counts as uncovered too.
    const bool isCovered = top && top != GetObject().GetInParents<IControllerWindow>();
    // The exchange stores the state of this frame and yields that of the last, so Fill runs once,
    // in the frame in which the cover goes. Gems spent under it are then gone from the hints as
    // well.
    if (std::exchange(_wasCovered, isCovered) && !isCovered)
        Fill();
}

// There is no room for more.
static std::string FirstOf(const std::vector<TrapType>& traps)
{
    constexpr std::size_t Most = 4;
    // The minimum keeps the count within the span, as first() may not be asked for more than there
    // is: six traps give four names, two give two.
    return ListOf(std::span(traps).first(std::min(traps.size(), Most)));
}

static bool HasSigilFor(int sockets, const UserProfile& profile)
{
    // One sigil is enough, if it isn't worn and fits by itself into the empty sockets: with two
    // empty, one that costs 3 doesn't count. Names without data are passed over.
    return std::ranges::any_of(profile.Upgrade.UnlockedSigils(), [&](const std::string& name) {
        const SigilData* sigil = DataManager::GetSigilData(name);
        return sigil && sigil->Cost <= sockets && !Contains(profile.Campaign.EquippedSigils, name);
    });
}

// The trap slot of the shop is only mentioned beside something else. The rune that makes it easier
// goes before all until he has seen it, and then is only mentioned if there is nothing else.
std::vector<DefeatHints::Hint> DefeatHints::Of(const UserProfile& profile, const std::string& stage)
{
    // The order matters twice: later conditions ask whether anything has been found yet, and Show
    // cuts from the middle of the list.
    std::vector<Hint> hints;
    if (profile.Campaign.Gems > 0)
        hints.push_back({"UI/icon_gem",
                         TextManager::Count("@Help_TrapUpgradeAvailable", profile.Campaign.Gems)});
    if (const auto traps = profile.Upgrade.GetTrapsWithAvailableCharm(); !traps.empty())
        hints.push_back(
            {"UI/reward_charm", TextManager::Format("@Help_TrapCharmAvailable", FirstOf(traps))});
    if (const int sockets = profile.Upgrade.GetEmptySigilSockets();
        sockets > 0 && HasSigilFor(sockets, profile))
        hints.push_back(
            {"UI/reward_relic", TextManager::Count("@Help_SigilSocketAvailable", sockets)});
    // Has to stand below the three above, since it looks at whether they have added something.
    if (!hints.empty() && profile.Game.GetUnlockedRuneCount() > 0 &&
        !profile.World.IsShopItemPurchased("TrapSlot"))
        hints.push_back(
            {"UI/button_store", TextManager::GetLocalizedText("@Help_FreeTrapSlotHint")});
    // No history of the rune means that it is news to him. It then goes in front of whatever was
    // found; otherwise it fills in for an empty list. Where it is already in force, or in
    // Stage_L1, it is left out.
    const bool isNews = !profile.Game.HasDifficultyRuneHistory(DifficultyType::Breeze);
    if ((isNews || hints.empty()) && stage != GameConstants::Stage_L1 &&
        !profile.Stage.IsInForce(DifficultyType::Breeze))
        hints.insert(hints.begin(),
                     {"UI/icon_runes", TextManager::GetLocalizedText("@Help_BreezeRune")});
    return hints;
}

// ---------------------------------------------------------------------------------- what happened

using Cause = DefeatCauses::Cause;

namespace
{
// What helps against a kind; none: anything.
std::string_view TipAgainst(UnitType who)
{
    // Flying is asked first, so whoever flies gets this tip whatever the switch says of his kind.
    if (const EnemyData* enemy = DataManager::GetEnemyData(who); enemy && enemy->IsFlying)
        return "@Tip_ShotsReachFlyers";
    switch (who)
    {
    case UnitType::Thief:
    case UnitType::MasterThief:
        return "@Tip_ThiefFirst";
    case UnitType::Priest:
    case UnitType::Druid:
        return "@Tip_HealersFirst";
    case UnitType::Dwarf:
        return "@Tip_DwarfsWantBarricades";
    case UnitType::Knight:
    case UnitType::BlueKnight:
    case UnitType::BlackKnight:
    case UnitType::HeavyArmor:
        return "@Tip_ArmourMeetsGrinder";
    // The empty text sends TellCause on to TipForAnybody.
    default:
        return "";
    }
}

// Of what he did in this battle, or else of what every trap can use.
std::string TipForAnybody()
{
    const GameManager* battle = GameManager::Instance();
    const UserGameProfile* game = UserProfile::GameProfile();
    // The list starts with one entry, so there is something to draw from even without a battle or
    // a profile. The barricade tip joins it if he could have built one and didn't.
    std::vector<std::string> tips = {"@Tip_CornersSlow"};
    if (battle && !battle->Record.HasBuiltBarricade && game &&
        game->IsTrapUnlocked(TrapType::Barricade))
        tips.push_back("@Tip_BarricadesTurnRoads");
    return Looks::Random().Item(tips);
}

// Who came on foot could have been sent round for nothing.
int BarricadesLeft(const DefeatCauses::Verdict& is)
{
    // For other causes the answer is 0, and so it is against fliers and for whoever has built a
    // barricade. TellCause then keeps to the tip of the cause.
    constexpr Cause OnTheWay[] = {Cause::None, Cause::Gap, Cause::Gold, Cause::Untouched,
                                  Cause::Kind};
    const EnemyData* who = DataManager::GetEnemyData(is.Who);
    const GameManager& battle = *GameManager::Instance();
    return Contains(OnTheWay, is.Why) && !(who && who->IsFlying) && !battle.Record.HasBuiltBarricade
               ? battle.FreeTrapCount(TrapType::Barricade)
               : 0;
}

// Without a sign the head of who did it stands there, without a tip one against him.
constexpr struct
{
    // TellCause takes the row it finds without asking whether there was one, so each Cause needs a
    // row here, and a new one has to be added along with it.
    Cause Why;
    std::string_view Sign, Words, Tip;
} Tellings[] = {
    {Cause::None, "icon_info", "@Help_ProtipTitle", ""},
    {Cause::Goal, "icon_broken", "@Defeat_Goal", ""},
    {Cause::Boss, "", "@Defeat_Lives", "@Defeat_Boss_Tip"},
    {Cause::Wrath, "icon_streak", "@Defeat_Wrath", "@Tip_WrathIsAChoice"},
    {Cause::Gap, "icon_broken", "@Defeat_Gap", "@Defeat_Gap_Tip"},
    {Cause::Wall, "icon_broken", "@Defeat_Wall", "@Defeat_Wall_Tip"},
    {Cause::Gold, "coin", "@Defeat_Gold", "@Defeat_Gold_Tip"},
    {Cause::Fliers, "", "@Defeat_Lives", "@Tip_ShotsReachFlyers"},
    {Cause::Shields, "", "@Defeat_Lives", "@Defeat_Shields_Tip"},
    {Cause::Untouched, "", "@Defeat_Lives", "@Defeat_Untouched_Tip"},
    {Cause::Kind, "", "@Defeat_Lives", ""},
};
} // namespace

void DefeatHints::TellCause()
{
    if (!_causes) // shown alone
        return;
    const GameManager& battle = *GameManager::Instance();
    const DefeatCauses::Verdict is = _causes->Find();
    const auto& telling =
        *std::ranges::find(Tellings, is.Why, [](const auto& one) { return one.Why; });
    const EnemyData* who = DataManager::GetEnemyData(is.Who);
    _sign->SetSprite(telling.Sign.empty() ? ItemFace::HeadOf(is.Who)
                                          : SerializedSprite("UI/" + std::string(telling.Sign)));
    // A goal of gold that was missed is told as what he had against what was asked. All other
    // words get the same three values: name, number and all lives lost. The name is empty if the
    // culprit has no enemy data.
    _cause->SetText(
        is.Why == Cause::Goal && battle.Goal() == VictoryCondition::CollectGold
            ? TextManager::Format("@Defeat_Time", battle.WholeGold(), battle.GoldToCollect())
            : TextManager::Format(telling.Words,
                                  who ? TextManager::GetText(who->Name.front()) : std::string(),
                                  is.Number, is.AllLives));
    // Barricades still free go before any tip from the table.
    if (const int barricades = BarricadesLeft(is); barricades > 0)
        return _tipText->SetText(TextManager::Format("@Defeat_FreeBarricades_Tip", barricades));
    // Three steps, each for when the one before is empty: the tip of the cause, one against the
    // kind, one for anybody. Cause::Kind with a Priest has none in the table and ends at
    // "@Tip_HealersFirst".
    const std::string_view tip = telling.Tip.empty() ? TipAgainst(is.Who) : telling.Tip;
    _tipText->SetText(TextManager::GetText(tip.empty() ? TipForAnybody() : std::string(tip)));
}

void DefeatHints::Fill()
{
    TellCause();
    const UserProfile* profile = UserProfile::Instance();
    const auto& stage = UserProfile::SelectedStageData;
    const bool isCampaign = profile && stage && profile->HasLessons();
    _hints = isCampaign ? Of(*profile, stage->UniqueID) : std::vector<Hint>();
    // Goes in front of what Of has found, where the cut in Show can't reach it. Waves are counted
    // from 0, hence the 1 added for the reader.
    if (const SpawnManager* spawner = SpawnManager::Instance(); isCampaign && spawner)
        _hints.insert(
            _hints.begin(), // that it was not for nothing
            {"UI/icon_kills",
             TextManager::Format(
                 "@Help_Reached",
                 TextManager::Format(spawner->IsEndlessMode() ? "@UI_WaveNumber" : "@UI_WaveOfAll",
                                     spawner->CurrentWave() + 1, spawner->WaveCount()),
                 GameManager::Instance()->Record.Kills)});
    // The window doesn't wait for the rankers. Their line is added at the end when it comes, and
    // the layout is done again.
    Show();
    if (isCampaign)
        _rankers->FetchStageTop5Ranker(stage->UniqueID, [this](const TopRankers::Build& build) {
            _hints.push_back(
                {"UI/icon_trophy",
                 TextManager::GetLocalizedText("@Help_TopRankersBuilds") + ": " + FirstOf(build)});
            Show();
        });
}

void DefeatHints::Show()
{
    constexpr std::size_t Most = 4; // for which there is room
    // Keeps the first three and the last, and the cut is made in _hints itself. Of six, the fourth
    // and fifth go; if the rankers' line then comes as a fifth, it pushes out the fourth and
    // stays.
    if (_hints.size() > Most)
        _hints.erase(_hints.begin() + Most - 1, _hints.end() - 1);
    _before->SetActive(!_hints.empty());
    // The window is as high as its list.
    constexpr Vec2 Window = {340, 300},
                   Inset = {312, 8}; // base pixels; of a full one, an empty one
    constexpr float Row = 26, Heading = 28, UpperEdge = 26;
    const float rows = Row * static_cast<float>(_hints.size());
    // What is missing from a full list, plus the heading if there is no list. One hint gives 104 -
    // 26 = 78 pixels, none gives 104 + 28 = 132, which leaves a window 168 high.
    const float gap = Row * static_cast<float>(Most) - rows + (_hints.empty() ? Heading : 0);
    const auto move = [](Object& what, float pixels) {
        what.GetTransform().SetLocalPosition(Vec2{0, pixels / PixelsPerUnit});
    };
    _window->SetSize(Window - Vec2{0, gap});
    // The window loses half of the gap at either end, so what hangs at its top comes down by that
    // half and what stands at its bottom goes up by it: 39 pixels each for one hint.
    move(*_top, -gap / 2);
    move(*_before, -gap / 2);
    move(*_bottom, gap / 2);
    _inset->SetSize(Inset + Vec2{0, rows});
    // Placed by its middle, half its height below UpperEdge, so that its upper edge stays put and
    // it grows downwards. One row makes it 34 high with its middle at 9, four make it 112 with its
    // middle at -30.
    move(_inset->GetObject(), UpperEdge - _inset->Size().Y / 2);
    _rows->SetRowCount(static_cast<int>(_hints.size()));
    for (int i = 0; i < _rows->RowCount(); ++i)
    {
        const Hint& hint = _hints[static_cast<std::size_t>(i)];
        auto& icon = _rows->Row<Sprite>(i);
        icon.SetSprite(SerializedSprite(hint.Icon));
        // Each row of the template must hold a child called "Text" with a TextMesh; neither is
        // checked for.
        icon.GetObject().FindChild("Text")->GetComponent<TextMesh>()->SetText(hint.Text);
    }
}
