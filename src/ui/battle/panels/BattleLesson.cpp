#include "ui/battle/panels/BattleLesson.h"

#include "battle/grid/Field.h"
#include "battle/traps/Trap.h"
#include "data/GameConstants.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/sprites/SlicedSprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIButton.h"
#include "profile/UserProfile.h"
#include "ui/battle/BuildMenu.h"
#include "ui/battle/CallWaveButton.h"
#include "ui/battle/GameUIManager.h"
#include "ui/framework/IBattleView.h"

#include <cmath>

COMPONENT(BattleLesson);

void BattleLesson::Describe(Fields& field)
{
    field("frame", &BattleLesson::_frame);
    field("arrow", &BattleLesson::_arrow);
    field("bubble", &BattleLesson::_bubble);
    field("text", &BattleLesson::_text);
    field("skip", &BattleLesson::_skip);
    field("wall", &BattleLesson::_wall);
    field("floor", &BattleLesson::_floor);
}

void BattleLesson::Start()
{
    _skip->Clicked.Add(this, [this] {
        Sound::PlayThroughMute("metal_lock");
        Finish();
    });
    const UserProfile* profile = UserProfile::Instance();
    const auto& stage = UserProfile::SelectedStageData;
    if (profile && !profile->IsInRun() && stage && stage->UniqueID == GameConstants::Stage_L1 &&
        profile->Game.TutorialProgress < static_cast<int>(TutorialType::Start))
        Show(TutorialType::BuildTrapWall);
}

void BattleLesson::Show(TutorialType step)
{
    _step = step;
    _bubble->SetActive(step != TutorialType::None);
    switch (step)
    {
    case TutorialType::BuildTrapWall:
        return _text->SetText("@Tutorial_BuildDartTrap_PC");
    case TutorialType::BuildTrapFloor:
        return _text->SetText("@Tutorial_BuildSpikeTrap_PC");
    case TutorialType::Start:
        return _text->SetText("@Tutorial_Begin");
    default:
        return;
    }
}

void BattleLesson::Finish()
{
    Show(TutorialType::None);
    UserProfile& profile = *UserProfile::Instance();
    profile.Game.TutorialProgress = static_cast<int>(TutorialType::Start);
    profile.Save(SavedParts::All);
}

// Another place than the marked one will do as well.
void BattleLesson::OnTrapBuilt(Trap& trap)
{
    if (_step == TutorialType::BuildTrapWall && trap.GetType() == TrapType::Dart)
        Show(TutorialType::BuildTrapFloor);
    else if (_step == TutorialType::BuildTrapFloor && trap.GetType() == TrapType::Spike)
        Show(TutorialType::Start);
}

void BattleLesson::OnPhaseChanged(BattleState state)
{
    if (_step != TutorialType::None && state != BattleState::SetUp)
        Finish();
}

std::optional<Rect> BattleLesson::Target() const
{
    if (_step == TutorialType::Start)
    {
        const auto* call = GameUIManager::Panel<CallWaveButton>();
        const Object* button = call ? call->GetObject().FindChild("Bell") : nullptr;
        const auto* bell = button ? button->GetComponent<HitArea>() : nullptr;
        if (!bell)
            return std::nullopt;
        return Rect::Around(bell->GetTransform().Position(), bell->Area().Size());
    }
    const auto* ring = GameUIManager::Panel<BuildMenu>();
    const IBattleView* view = IBattleView::Present.Get();
    if (_step == TutorialType::None || !view || (ring && ring->IsOpen()))
        return std::nullopt;
    const Vec2 tile = _step == TutorialType::BuildTrapWall ? _wall : _floor;
    return Rect{view->FieldToInterface(tile * GameConstants::TileSize),
                view->FieldToInterface((tile + Vec2{1, 1}) * GameConstants::TileSize)};
}

void BattleLesson::LateUpdate()
{
    const std::optional<Rect> target = Target();
    _frame->GetObject().SetActive(target.has_value());
    if (!target)
        return;
    constexpr float Margin = 6, Swing = 4, ArrowHeight = 14; // base pixels
    constexpr double Pace = 5;                               // radians a second
    const float swing = Margin + Swing * static_cast<float>(std::sin(Time::Real.Now * Pace));
    _frame->GetTransform().SetPosition(target->Centre());
    const Vec2 size = target->Size() * PixelsPerUnit + Vec2{swing, swing};
    _frame->SetSize(size);
    _arrow->GetTransform().SetLocalPosition({0, (size.Y * 0.5f + ArrowHeight) / PixelsPerUnit});
}
