/*
 * Lets the player pick a kill streak track and see what its levels pay. Show and Choose both end
 * in ShowTracks, which rebuilds the rows from the profile and explains the chosen track. A click
 * on a row goes to Choose, which stores and saves the track; pointing at it goes to Explain, which
 * changes the shown steps but not the choice.
 */
#include "meta/upgrades/AnimaTrackWindow.h"

#include "battle/control/GameManager.h"
#include "battle/control/KillStreakController.h"
#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserWorldProfile.h"
#include "ui/framework/widgets/UIRow.h"

// A level of the streak: the higher, the larger its flame.
class AnimaStep : public Component
{
public:
    // The level counts from 1. With 0 the index into Rarities would wrap round and leave the
    // array.
    void Show(const KillStreakData::LevelData& step, int level)
    {
        constexpr std::string_view Rarities[] = {"common", "common", "uncommon",
                                                 "rare",   "epic",   "legendary"};
        constexpr float Smallest = 0.75f, Growth = 0.12f;
        _level->SetText(std::to_string(level));
        // Level 1 is drawn at 0.87 of the full size, level 5 at 1.35.
        _flame->GetTransform().SetLocalScale(Smallest + Growth * static_cast<float>(level));
        _slot->SetIcon(SerializedSprite("UI/" + PictureOf(step)));
        // Levels above the sixth keep the last rarity: level 3 reads index 2, uncommon, and level
        // 8 reads index 5, legendary.
        _slot->SetRarity(Rarities[std::min<std::size_t>(level, std::size(Rarities)) - 1]);
        _reward->SetText(KillStreakController::GetRewardText(step));
        _kills->SetText(
            TextManager::Count("@UI_AnimaEngine_RequiredKillsPerLevel", step.RequiredKills));
    }

    static void Describe(Fields& field);

private:
    // The first bonus that fits gives the picture, so a step with both gold and EXP shows the
    // coin. The list of stats is tested for being empty before its front is read.
    static std::string PictureOf(const KillStreakData::LevelData& step)
    {
        return step.GoldBonus > 0             ? "coin"
               : step.EXPBonus > 0            ? "star"
               : step.BountyBonus > 0         ? "anima_Bounty"
               : step.PortalGuardianBonus > 0 ? "anima_PortalGuardian"
               : step.StatBonuses.empty()
                   ? "icon_streak"
                   : "anima_" + std::string(NameOf(step.StatBonuses.front().StatType));
    }

    Ref<Object> _flame;
    Ref<UISlot> _slot;
    Ref<TextMesh> _level, _reward, _kills;
};

COMPONENT(AnimaStep, Component, _flame, _slot, _level, _reward, _kills);
COMPONENT(AnimaTrackWindow, UpgradePage, _tracks, _steps, _title);

namespace
{
// The order of the rows. The first track also has a meaning for IsNew, so it can't be moved
// freely.
constexpr std::array Tracks = {AnimaTrackType::Apprentice, AnimaTrackType::Brute,
                               AnimaTrackType::Elite, AnimaTrackType::Greed};

std::string NameOfTrack(AnimaTrackType track)
{
    return TextManager::GetLocalizedText(Format("@Skill_Tree_{0}_Name", track));
}
} // namespace

bool AnimaTrackWindow::IsOffered() const
{
    UserProfile& player = *UserProfile::Instance();
    return player.Belongings().HasAnimaPage() &&
           player.World.GetBuildingCount(WorldMapBuildingType::AnimaLab) > 0;
}

// An ascension makes nobody a beginner.
bool AnimaTrackWindow::IsNew() const
{
    // The first track still being selected is taken as a sign that the player hasn't chosen yet.
    // _wasSeen lives in this object and isn't stored in the profile.
    const UserGameProfile& game = UserProfile::Instance()->Game;
    return !_wasSeen && !game.DidAscended() && game.SelectedAnimaTrack == Tracks.front();
}

void AnimaTrackWindow::Show()
{
    _wasSeen = true;
    ShowTracks();
}

// A battle that waits for its first wave takes it at once.
void AnimaTrackWindow::Choose(AnimaTrackType track)
{
    UserProfile& player = *UserProfile::Instance();
    // exchange stores the new track and returns the old one in a single step. Choosing the same
    // track again ends here, without a sound or a save.
    if (track == std::exchange(player.Game.SelectedAnimaTrack, track))
        return;
    Sound::Play("ui_equipsigil");
    player.Save();
    // Outside a battle there is no manager. Once the battle has started, the new track is stored
    // in the profile but not handed to its streak.
    if (auto* battle = GameManager::Instance(); battle && !battle->IsStarted())
        battle->KillStreak().SelectTrack(track);
    ShowTracks();
}

void AnimaTrackWindow::ShowTracks()
{
    const AnimaTrackType chosen = UserProfile::Instance()->Game.SelectedAnimaTrack;
    _tracks->Fill<UIRow>(Tracks, [this, chosen](UIRow& row, AnimaTrackType track) {
        row.Tell({.Title = NameOfTrack(track)});
        row.SetPicture(SerializedSprite("UI/anima_" + std::string(NameOf(track))));
        row.SetChecked(track == chosen);
        // Set, not Add, as the rows are filled again after each choice. The track is captured by
        // value, since the handler runs long after this call.
        row.Clicked.Set(this, [this, track] { Choose(track); });
        row.HoverBegan.Set(this, [this, track] { Explain(track); });
    });
    Explain(chosen);
}

void AnimaTrackWindow::Explain(AnimaTrackType track)
{
    _title->SetText(TextManager::Format("@Skill_Tree_Track", NameOfTrack(track)));
    // The level is counted inside the lambda, so it relies on the steps being filled in the order
    // of the list. Each call makes a new lambda, and the count starts at 1 again.
    _steps->Fill<AnimaStep>(
        DataManager::GetKillStreakData(track)->LevelDatas,
        [level = 0](AnimaStep& row, const KillStreakData::LevelData& step) mutable {
            row.Show(step, ++level);
        });
}
