#include "battle/units/UnitCorpse.h"

#include "battle/control/Battle.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitVisual.h"
#include "data/GameConstants.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"

COMPONENT(UnitCorpse);

void UnitCorpse::Describe(Fields& field)
{
    field("animator", &UnitCorpse::_animator);
    field("restTime", &UnitCorpse::_restTime);
    field("fadeTime", &UnitCorpse::_fadeTime);
}

UnitCorpse* UnitCorpse::Spawn(Unit& unit)
{
    return ::SpawnAt<UnitCorpse>("UnitCorpse", unit.Position(), Battle::Instance()->GetObject(),
                                 Ref<Unit>(&unit));
}

void UnitCorpse::Init(Ref<Unit> unit)
{
    _type = unit->GetType();
    const Animator& body = unit->Visual().BodyAnimator();
    _animator->SetLibrary(body.Library());
    _animator->Play(GameConstants::AnimationName(unit->Visual().Look(), UnitAnimation::Dead)[0]);
    _animator->GetSprite()->SetFlippedX(body.GetSprite()->IsFlippedX());
    StartRoutine(Coroutine_Fade());
}

Routine UnitCorpse::Coroutine_Fade()
{
    co_await GameSeconds(_restTime);
    for (float passed = 0; passed < _fadeTime; passed += Time::Game.Delta)
    {
        _animator->GetSprite()->SetColor({1, 1, 1, 1 - passed / _fadeTime});
        co_await NextFrame();
    }
    GetObject().Destroy();
}
