#include "ui/battle/panels/BattleLesson.h"

#include "battle/grid/Field.h"
#include "battle/traps/Traps.h"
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
#include "ui/battle/TrapChoices.h"
#include "ui/battle/TrapMenu.h"
#include "ui/framework/IBattleView.h"

#include <algorithm>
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
        _pupil ? FinishTrait() : Finish();
    });
    const UserProfile* profile = UserProfile::Instance();
    const auto& stage = UserProfile::SelectedStageData;
    if (profile && !profile->IsInRun() && stage && stage->UniqueID == GameConstants::Stage_L1 &&
        profile->Game.TutorialProgress < static_cast<int>(TutorialType::Start))
        Show(TutorialType::BuildTrapWall);
    LookForTrait();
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
    LookForTrait();
}

void BattleLesson::OnTrapChanged(Trap& trap)
{
    if (_pupil.Get() == &trap && trap.TraitTier() > 0)
        FinishTrait();
}

static bool CanTakeTrait(const Trap& trap)
{
    return std::ranges::any_of(TrapChoices::For(trap), [&trap](const TrapChoice& choice) {
        return choice.What == TrapChoice::Kind::Trait &&
               TrapChoices::WhyNot(trap, choice) == GameManager::WhyNot::Nothing;
    });
}

void BattleLesson::LookForTrait()
{
    UserProfile* profile = UserProfile::Instance();
    if (_step != TutorialType::None || _pupil || !profile || profile->IsInRun() ||
        GameManager::Instance()->IsOver() || profile->Game.HasSeenTraitLesson)
        return;
    Traps::ForEach([this](Trap& trap) {
        if (!_pupil && CanTakeTrait(trap))
            _pupil = &trap;
    });
    if (!_pupil)
        return;
    _bubble->SetActive(true);
    _text->SetText("@Tutorial_BuyTrait");
    profile->Game.HasSeenTraitLesson = true;
    profile->Save(SavedParts::Game);
}

void BattleLesson::FinishTrait()
{
    _pupil = nullptr;
    _bubble->SetActive(false);
}

void BattleLesson::OnPhaseChanged(BattleState state)
{
    if (_step != TutorialType::None && state != BattleState::SetUp)
        Finish();
    if (GameManager::Instance()->IsOver())
        FinishTrait();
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
    const auto* buildRing = GameUIManager::Panel<BuildMenu>();
    const auto* trapRing = GameUIManager::Panel<TrapMenu>();
    const bool isChoosing = (buildRing && buildRing->IsOpen()) || (trapRing && trapRing->IsOpen());
    const IBattleView* view = IBattleView::Present.Get();
    if ((_step == TutorialType::None && !_pupil) || !view || isChoosing)
        return std::nullopt;
    if (_pupil)
    {
        constexpr Vec2 Half = {GameConstants::TileHalfSize, GameConstants::TileHalfSize};
        return Rect{view->FieldToInterface(_pupil->Position() - Half),
                    view->FieldToInterface(_pupil->Position() + Half)};
    }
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
