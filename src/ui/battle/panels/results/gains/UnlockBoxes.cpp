/*
 * Shows the boxes for levelled runes and for news, and lets the coroutines that call it wait until
 * they are gone. Runes come in groups of up to eight that vanish by themselves or when the player
 * skips. News come in groups of up to three that wait for an answer, while their sounds and
 * fireworks run in routines of their own. What was announced once is remembered by its key and not
 * shown again.
 */
#include "ui/battle/panels/results/gains/UnlockBoxes.h"

#include "battle/control/GameManager.h"
#include "data/DataManager.h"
#include "data/progress/DifficultyData.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/battle/panels/results/ResultsFireworks.h"
#include "ui/battle/panels/results/ResultsPace.h"
#include "ui/battle/panels/results/gains/RuneLevelBox.h"
#include "ui/battle/panels/results/gains/UnlockNews.h"
#include "ui/framework/MessageBox.h"

COMPONENT(UnlockBoxes, Component, _pace, _fireworks);

static constexpr std::size_t MostBeside = 3; // for which there is room

// Of so many together; the lower row first.
static Vec2 PlaceOfRuneBox(int index, int count)
{
    constexpr float LowerRow = 0.1f, UpperRow = 1, Distance = 1.2f;
    constexpr int MostInRow = 4;
    // Up to three stand in one row and four in two pairs; beyond that the lower row takes the
    // larger half: 5 are 3 and 2, 7 are 4 and 3.
    const int lower = count <= 3 ? count : count == 4 ? 2 : std::min((count + 1) / 2, MostInRow);
    const bool isLower = index < lower;
    const int inRow = isLower ? lower : count - lower;
    const int place = isLower ? index : index - lower;
    // Centres the row: three boxes stand at -1.2, 0 and 1.2.
    const float left = -Distance * static_cast<float>(inRow - 1) / 2;
    return {left + Distance * static_cast<float>(place), isLower ? LowerRow : UpperRow};
}

Routine UnlockBoxes::Coroutine_LevelledRunes(float time)
{
    constexpr int MostAtOnce = 8;
    constexpr float Least = 0.3f, Most = 1; // seconds
    UserProfile* profile = UserProfile::Instance();
    const auto& stage = UserProfile::SelectedStageData;
    if (!profile->KeepsWinnings() || !stage)
        co_return;
    const std::vector<DifficultyType> levelled =
        UnlockReport(*GameManager::Instance(), *profile, *stage).LevelledRunes();
    const int count = static_cast<int>(levelled.size());
    // Rounded up: 8 runes are one group, 9 are two.
    const int groups = (count + MostAtOnce - 1) / MostAtOnce;
    // The groups share the time: 10 runes in 1.5 seconds get 0.75 for each group. The least is
    // applied before the division, so a group can get less than that, while the most holds for
    // each group.
    const float playTime =
        std::min(std::max(time, Least) / static_cast<float>(std::max(groups, 1)), Most);
    for (int first = 0; first < count && !_pace->IsSkipped(); first += MostAtOnce)
    {
        const int together = std::min(count - first, MostAtOnce);
        std::vector<Ref<RuneLevelBox>> boxes;
        for (int i = 0; i < together; ++i)
        {
            const DifficultyType type = levelled[static_cast<std::size_t>(first + i)];
            auto& box = *Spawn<RuneLevelBox>("RuneLevelBox", *GetObject().Parent());
            // LevelledRunes names only types that have a rune item in this profile, so there is
            // one to point to.
            box.Count(*profile->Game.GetDifficultyRuneItem(type),
                      DataManager::GetDifficultyData(type)->Icon, playTime, together);
            box.GetTransform().SetLocalPosition(PlaceOfRuneBox(i, together));
            boxes.push_back(&box);
        }
        Sound::Play("rune_select");
        // A box destroys itself when its bar is done or it is clicked, and its Ref is then empty.
        const auto hasGone = [](const Ref<RuneLevelBox>& box) { return !box; };
        co_await Until([&] { return _pace->IsSkipped() || std::ranges::all_of(boxes, hasGone); });
        // Some are left only if the player has skipped.
        for (const auto& box : boxes)
            if (box)
                box->GetObject().Destroy();
    }
}

Routine UnlockBoxes::Coroutine_Announce(std::vector<UnlockNews> news)
{
    // An insert that fails means the key is known, from an earlier call or from further up in this
    // list. The first of equal ones stays.
    std::erase_if(news,
                  [this](const UnlockNews& one) { return !_announced.insert(one.Key).second; });
    while (!news.empty())
    {
        const std::size_t shown = std::min(news.size(), MostBeside);
        // Seven news come as 3, 3 and 1. Each group must be answered before the next one appears.
        co_await Coroutine_ShowTogether({news.begin(), news.begin() + shown});
        news.erase(news.begin(), news.begin() + shown);
    }
}

// One comes after the other. The button that comes with the last answers them all.
Routine UnlockBoxes::Coroutine_ShowTogether(std::vector<UnlockNews> news)
{
    constexpr float Distance = 2.06f, Height = 0.16f; // world units
    constexpr float Pause = 0.5f;                     // seconds
    std::vector<Ref<MessageBox>> boxes;
    // All boxes of the group share this flag, and an answer to one of them clears it for all.
    _messageBoxDisplayed = true;
    for (const UnlockNews& one : news)
    {
        MessageBox& box = MessageBox::CreateMessageBoxWithIcon(
            one.Message, *GetObject().Parent(), one.Name, one.Icon, one.Contents,
            [this] { _messageBoxDisplayed = false; }, MessageBox::CurrentMessageBox());
        // Counts from the middle of the group: three boxes get -1, 0 and 1, two get -0.5 and 0.5.
        // The group's full size is used from the start, so no box has to move when the next one
        // comes.
        const float fromMiddle =
            static_cast<float>(boxes.size()) - static_cast<float>(news.size() - 1) / 2;
        box.GetTransform().SetLocalPosition({Distance * fromMiddle, Height});
        boxes.push_back(&box);
        if (boxes.size() < news.size())
            box.LeaveButtonToOthers();
        else
            box.ShareButton(-Distance * fromMiddle);
        // Runs on its own, so the wait for the second sound doesn't hold up the next box.
        StartRoutine(Coroutine_Fanfare(one));
        if (boxes.size() < news.size())
            co_await _pace->Coroutine_WaitFixedTime(Pause);
        // Of three boxes, an answer after the first or second is undone, as 1 and 2 are less than
        // 3. After the last it stands, and the wait below ends at once.
        if (!_messageBoxDisplayed) // he has answered early, and sees the rest anyway
            _messageBoxDisplayed = boxes.size() < news.size();
    }
    co_await Until([this] { return !_messageBoxDisplayed; });
    // The answer may have closed just one box. The others are closed as if they had been clicked.
    for (const auto& box : boxes)
        if (box)
            box->OnClickCenterButton();
}

// Takes the news by value, as it can outlast the list they came from.
Routine UnlockBoxes::Coroutine_Fanfare(UnlockNews news)
{
    PlayFanfare(news);
    if (news.SecondSound.empty())
        co_return;
    co_await RealSeconds(news.Played == UnlockNews::Fanfare::Breeze ? 0.2f : 0.1f);
    Sound::Play(news.SecondSound);
}

void UnlockBoxes::PlayFanfare(const UnlockNews& news)
{
    using enum UnlockNews::Fanfare;
    switch (news.Played)
    {
    case Treasure:
        Sound::Play("harpoon_reload");
        Sound::Play("consumableunlock");
        _fireworks->Launch(16, 0.01f, 0.195f);
        break;
    case Rune:
        Sound::Play("rune_select");
        _fireworks->Launch(5, 0.04f, 0.1f);
        break;
    case Breeze:
        Sound::Play("corkpop");
        break;
    case Find:
        Sound::Play("UI_Accent");
        _fireworks->Launch(5, 0.04f, 0.1f);
        break;
    case Gems:
        Sound::Play("cashregister");
        break;
    }
}
