/*
 * Shows one stage of the older map as a button, with pictures chosen from the profile's record of
 * it, and scales it in and out. Init has to run before GetStageData; it keeps only a pointer, so
 * the stage data must outlive the button.
 */
#include "worldmap/attic/StageButton.h"

#include "data/stages/StageData.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/math/Ease.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/framework/UIBase.h"

COMPONENT(StageButton, WorldMapStructure, _banner, _sigil, _title);

void StageButton::Init(const StageData& stage)
{
    constexpr int MostSigils = 4;
    _stage = &stage;
    GetObject().SetName("Stage_" + stage.UniqueID);
    GetObject().GetComponent<UIBase>()->TooltipObject = this;
    GetTransform().SetPosition(stage.Position());
    _title->SetText(TextManager::GetText(stage.Name));

    const StageClearInfo* record = UserProfile::Instance()->Game.GetStageClearInfo(stage.UniqueID);
    // A labyrinth keeps its enemy picture, whatever the record says.
    const bool isWon = record && record->Gem > 0 && !stage.IsLabyrinth;
    _banner->GetObject().SetActive(isWon);
    _sigil->GetObject().SetActive(isWon);
    if (isWon)
    {
        _body->SetSprite("stage_conquered");
        // One gem gives banner 0, two give 1, three or more give 2; isWon ensures at least one, so
        // the index can't be negative.
        _banner->SetSprite("stage_banner_" + std::to_string(std::min(record->Gem, 3) - 1));
        // Two runes make one step, rounded down: 5 give icon 2, and from 8 on it stays at 4.
        _sigil->SetSprite("stage_bannericon_" +
                          std::to_string(std::min(record->ClearRuneCount / 2, MostSigils)));
    }
    else
        _body->SetSprite(stage.IsMainLevel             ? "stage_enemy_red"
                         : stage.StageIconName.empty() ? "stage_enemy"
                                                       : "stage_enemy_" + stage.StageIconName);
}

Running StageButton::RiseAndShine()
{
    Sound::Play("puff");
    Sound::Play("UI_StageIconRise");
    return StartRoutine(Coroutine_Scale(0, 1, 1.5f));
}

// Only shrinks the button to nothing; the object itself stays.
Running StageButton::Vanish() { return StartRoutine(Coroutine_Scale(1, 0, 0.25f)); }

Routine StageButton::Coroutine_Scale(float from, float to, float seconds)
{
    for (Passage way(Time::Real, seconds); way.GoesOn(); co_await NextFrame())
        GetTransform().SetLocalScale(Lerp(from, to, EaseOut(way)));
}
