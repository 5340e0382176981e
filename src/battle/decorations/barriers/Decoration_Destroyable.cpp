/*
 * Runs the common life of things that can be broken. Start settles the hit points and ties this
 * object to its hittable proxy; OnHPChanged then answers each change, and at zero it goes through
 * the whole ending in a fixed order. Derived classes supply the parts through OnHit, OnOpen and
 * DestroyDecoration.
 */
#include "battle/decorations/barriers/Decoration_Destroyable.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/scenery/ObjectHPBar.h"
#include "data/DataManager.h"
#include "data/stages/StageData.h"
#include "data/stages/StageMissionData.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "profile/UserProfile.h"

void Decoration_Destroyable::Describe(Fields& field)
{
    Decoration::Describe(field);
    field("proxyHittableObject", &Decoration_Destroyable::_proxyHittableObject);
    field("maxHP", &Decoration_Destroyable::_maxHP);
    field("openOnDestroy", &Decoration_Destroyable::_openOnDestroy);
    field("bonusXP", &Decoration_Destroyable::_bonusXP);
    field("hpBar", &Decoration_Destroyable::_hpBar);
}

static bool IsWantedByMission(std::string_view type)
{
    const auto& stage = UserProfile::SelectedStageData;
    const StageMissionDataGroup* missions =
        stage ? DataManager::GetStageMissionData(stage->UniqueID) : nullptr;
    return missions && missions->SpeaksOf(type);
}

void Decoration_Destroyable::Start()
{
    // A record's own HitPoints replace whatever _maxHP held before, including what a derived Init
    // worked out. The player's factor comes on top, and both are done before the proxy is
    // initialised with this object.
    if (Data().HitPoints > 0)
        _maxHP = static_cast<float>(Data().HitPoints);
    if (_proxyHittableObject->Side() == SideType::Player)
        _maxHP *= Battle::Stats().Factor(StatType::DecorationHP);
    _proxyHittableObject->Init(*this);
    // Doors have no record of their own.
    _isMissionTarget = IsWantedByMission(IsDoor() ? "Door" : std::string_view(Data().Type));
    if (_hpBar) // below it, however it is turned
    {
        // The local offset is used as an offset in the world. On a door turned by 90 degrees the
        // bar thus stays below instead of swinging to its side.
        Transform& bar = _hpBar->GetTransform();
        bar.SetPosition(Position() + bar.LocalPosition());
        bar.SetRotation(0);
    }
}

void Decoration_Destroyable::Update()
{
    constexpr float Calm = 0.001f, Fading = 0.95f;
    if (_scaleNoise == 0 || !MainSprite())
        return;
    MainSprite()->SetScale(1 + _scaleNoise);
    // Shrinks by a twentieth with each Update, whatever the frame time. From 0.1 it takes about 90
    // updates to fall below Calm, when the scale is near enough to 1 to be left there.
    _scaleNoise *= Fading;
    if (std::abs(_scaleNoise) < Calm)
        _scaleNoise = 0;
}

void Decoration_Destroyable::ShowDamagingEffect(float magnitude)
{
    // Magnitude 1 changes the size by up to a tenth either way. A new hit replaces the shake still
    // under way.
    _scaleNoise = Looks::Random().Range(-magnitude, magnitude) * 0.1f;
}

void Decoration_Destroyable::ShowSplinters()
{
    EffectManager::SpawnWoodchips(Position(), 3);
    ShowDamagingEffect(1);
}

void Decoration_Destroyable::CallForHelp() const
{
    constexpr float AlarmTime = 3; // seconds
    Battle::Tell(&BattleScreen::ShowNotice, BattleScreen::Notice::Building, Position(), AlarmTime);
}

void Decoration_Destroyable::ShowRubble()
{
    EffectManager::SpawnImpact(Position());
    EffectManager::SpawnStoneFragments(Position(), 10);
    Sound::Play("boulder_smash", Position());
    if (MainSprite())
        MainSprite()->SetOrder(1);
}

Routine Decoration_Destroyable::Coroutine_Flash()
{
    constexpr Color Flash = {1.6f, 1.6f, 1.6f, 1};
    if (!MainSprite())
        co_return;
    MainSprite()->SetColor(Flash);
    // Real time, so the flash also ends while the game's time is held.
    co_await RealSeconds(0.05);
    MainSprite()->SetColor({});
}

void Decoration_Destroyable::ShowHPBar()
{
    if (_hpBar)
        _hpBar->Show();
}

void Decoration_Destroyable::OnHPChanged(float currentHP, float lastHP)
{
    // Whatever reaches something already broken stops here; otherwise experience and mission count
    // would be given twice.
    if (lastHP <= 0)
        return;
    OnHit();
    ShowDamageFlash();
    ShowHPBar();
    if (currentHP > 0)
        return;
    _proxyHittableObject->GetObject().SetActive(false); // shots fly over what is left
    GameManager* manager = GameManager::Instance();
    if (_isMissionTarget && manager)
        ++manager->Record.DecorationsDestroyed;
    // Opening needs a tile, a decoration that blocks it and _openOnDestroy. Those that open later
    // override OnOpen.
    if (InstalledTile() && _blockTile && _openOnDestroy)
        OnOpen();
    if (_bonusXP > 0)
    {
        EffectManager::SpawnTextEffect(Format("@{0}", _bonusXP), Position(), {}, 2);
        if (manager)
            manager->AddExperience(_bonusXP);
    }
    if (InstalledTile())
        Battle::Tell(&BattleScreen::OnDecorationDestroyed, *InstalledTile());
    // Must stay last, because an override may destroy the object, as the bridge does.
    DestroyDecoration();
}

void Decoration_Destroyable::OnOpen()
{
    OpenGround();
    LeaveGround();
}

bool Decoration_Destroyable::IsTopPanelDisplayable() const
{
    return Decoration::IsTopPanelDisplayable() && !IsDead();
}

std::string Decoration_Destroyable::GetTopPanelCooldownString() const
{
    // Cuts off the fraction, so 12.9 shows as 12, and anything below zero as 0.
    return std::to_string(static_cast<int>(std::max(HP(), 0.0f)));
}
