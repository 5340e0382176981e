/*
 * Draws one coming wave as a slot with a head, a number, a corner mark and a wrath flame, and
 * handles pointing and clicking on it. Show works out everything that depends on the wave itself
 * and has to come first, since blinking, wrath and the tooltip read the wave or index it stores.
 * Update then turns the stored flags and times into transparency and size. Hovering opens a
 * tooltip and the ways on the field, and the number of that tooltip decides whether a click
 * explains or calls.
 */
#include "ui/battle/panels/waves/WaveBar.h"

#include "battle/control/GameManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/levels/WaveData.h"
#include "data/units/EnemyData.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "profile/UserProfile.h"
#include "ui/framework/UITooltipPanel.h"
#include "ui/framework/widgets/UISlot.h"
#include "ui/tooltips/StageBriefing.h"
#include "ui/tooltips/WaveTooltip.h"

#include <algorithm>
#include <map>

COMPONENT(WaveBar, Component, _slot, _rankSprite, _flyerSprite, _wrathSprite, _highlightSprite);

namespace
{
// Higher levels look like this one; the flame is full grown here.
constexpr int MostWrath = 6;
constexpr float HighlightTime = 1; // seconds

// The kind that gives most to do, by what it is worth; a boss goes before all.
UnitType LeaderOf(const WaveData& wave)
{
    if (wave.Boss != NoUnit)
        return wave.Boss;
    // Sums number times experience for each kind: 10 releases worth 3 make 30, 4 worth 10 make 40,
    // so the second kind leads. A spawn with several types credits each of them with its full
    // count.
    std::map<UnitType, int> worth;
    for (const SpawnData& spawn : wave.Spawns)
        for (const UnitType type : spawn.Types.value_or(std::vector{spawn.Type}))
            if (const EnemyData* data = DataManager::GetEnemyData(type))
                worth[type] += spawn.ReleaseCount() * data->Exp;
    // Of equals the first in the order of the map wins, so the same wave gets the same head each
    // time. A wave without known enemies has no leader.
    const auto most =
        std::ranges::max_element(worth, {}, [](const auto& one) { return one.second; });
    return most == worth.end() ? NoUnit : most->first;
}

// Who passes above spikes: for him one prepares in time.
UnitType FlyerOf(const WaveData& wave)
{
    // The first one found counts, in the order of the spawns and of the types within each.
    for (const SpawnData& spawn : wave.Spawns)
        for (const UnitType type : spawn.Types.value_or(std::vector{spawn.Type}))
            if (StageBriefing::Flies(type))
                return type;
    return NoUnit;
}

SerializedSprite HeadOf(UnitType type)
{
    Collection& pictures = Collection::Get("UI");
    const int head = pictures.IdOf("head_" + std::string(NameOf(type)));
    // A kind without a head picture gives an empty sprite, which Show replaces by a general icon.
    return head >= 0 ? SerializedSprite(pictures, head) : SerializedSprite();
}
} // namespace

bool WaveBar::HasBossUnit(const WaveData& wave)
{
    // The list of types, where there is one, takes the place of the single type. A boss can
    // therefore stand in the wave's own field, in a spawn's type or in its list.
    return wave.Boss != NoUnit || std::ranges::any_of(wave.Spawns, [](const SpawnData& spawn) {
               constexpr auto isBoss = [](UnitType type) { return EnemyData::Of(type).IsBoss(); };
               return spawn.Types ? std::ranges::any_of(*spawn.Types, isBoss) : isBoss(spawn.Type);
           });
}

void WaveBar::Awake()
{
    _slot->HoverBegan.Add(this, [this] { OnHover(true); });
    _slot->HoverEnded.Add(this, [this] { OnHover(false); });
    _slot->Clicked.Add(this, [this] { OnClick(); });
}

Event<float>& WaveBar::Wheeled() { return _slot->Wheeled; }

void WaveBar::Show(std::shared_ptr<const WaveData> wave, int index, int number)
{
    // Rows are filled again and again, often with the same wave. Index and number are always taken
    // over, but the rest is rebuilt only for another wave, so an open tooltip and a running
    // highlight survive. That other wave must not be null, as it is read below.
    const bool isOther = wave != _wave;
    _wave = std::move(wave);
    _index = index;
    _number = number;
    if (!isOther)
        return;
    // The old tooltip and ways belong to the wave that was here before. The closing branch doesn't
    // look at the wave, so it works although the new one is already stored.
    OnHover(false);
    _highlightTime = 0;
    const bool hasBoss = HasBossUnit(*_wave);
    const UnitType leader = LeaderOf(*_wave), flyer = FlyerOf(*_wave);
    const SerializedSprite head = HeadOf(leader);
    _slot->SetIcon(head.IsNonEmpty() ? head
                                     : SerializedSprite(hasBoss ? "UI/icon_boss" : "UI/icon_wave"));
    // If the leader itself flies, its head is already on the slot and isn't shown twice.
    _flyerSprite->SetSprite(flyer == leader ? SerializedSprite() : HeadOf(flyer));
    _slot->SetCount("#" + std::to_string(number)); // a bare number would be read as how many come

    std::string corner;
    // There is one corner for three marks: a boss goes before a growing lair, and that before a
    // raised level. Levels above 3 share the third rank, so 5 shows rank 3.
    if (hasBoss)
        corner = "UI/wavebar_wavestone_boss";
    else if (SpawnManager::Instance()->GrowsLair(index))
        corner = "UI/wavebar_wavestone_expansion";
    else if (_wave->AdditionalUnitLevel > 0)
        corner =
            "UI/wavebar_wavestone_rank_" + std::to_string(std::min(_wave->AdditionalUnitLevel, 3));
    _rankSprite->SetSprite(SerializedSprite(corner));

    // Gathers the ends of all routes that the wave uses, for the highlights to look up later.
    // Without a field both sets stay empty and nothing lights up.
    _relatedGates.clear();
    _relatedPortals.clear();
    for (const SpawnData& spawn : _wave->Spawns)
        for (const int route : spawn.Routes.value_or(std::vector{spawn.Route}))
            if (const RouteInfo* info =
                    Field::Instance() ? Field::Instance()->GetRouteInfo(route) : nullptr)
            {
                _relatedGates.insert(info->StartPointID);
                _relatedPortals.insert(info->FinishPointID);
            }
}

void WaveBar::SetBlink(bool isOn)
{
    _isBlinking = isOn;
    // Being callable outranks being a boss wave. Switched off, this reads the wave, so Show must
    // have stored one.
    _slot->SetRarity(isOn ? "legendary" : HasBossUnit(*_wave) ? "epic" : "common");
}

// They light up one after the other, the next one first.
void WaveBar::SetWrathLevel(int level)
{
    constexpr double Step = 0.04; // seconds
    // Compares and stores the capped level: from 7 to 8 both count as 6, and neither flame nor
    // tooltip starts anew.
    if (std::min(level, MostWrath) == std::exchange(_wrathLevel, std::min(level, MostWrath)))
        return;
    // The next wave lights up at once, the third one 0.08 seconds later. Until then the time since
    // is negative, and Update keeps the flame invisible.
    _wrathSince = Time::Real.Now + Step * std::max(WavesAhead() - 1, 0);
    UpdateTooltip();
}

void WaveBar::Shatter()
{
    EffectManager::SpawnUISmoke(Position(), {.Count = 12, .Speed = 0.5f, .Spread = 0.17f}, 212,
                                0.7f);
    EffectManager::SpawnUIFlasher(Position(), "UI/wavebar_wavestone_flash", 1, 0.2f);
    Sound::Play("boulder_smash");
    // Steam is heard from level 2 on, at a volume of 0.4, and is loudest from level 5 on.
    if (_wrathLevel > 1)
        Sound::Play("steam", std::min(0.2f * static_cast<float>(_wrathLevel), 1.f));
}

void WaveBar::Update()
{
    constexpr float Pulse = 6, Glow = 0.7f; // radians a second, seconds
    const auto share = [](float time) { return 0.5f + 0.5f * std::cos(time); };
    // The blinking stands still in a pause, but a highlight fades in real time, since it answers a
    // click.
    _blinkTime += Time::Game.Delta;
    _highlightTime -= Time::Real.Delta;
    const float called = _isBlinking ? 0.55f * share(_blinkTime * Pulse) : 0;
    // The stronger of the two shows. The highlight fades evenly from 1 within a second and then
    // keeps falling below 0, which the last value catches.
    _highlightSprite->SetAlpha(std::max({_highlightTime / HighlightTime, called, 0.f}));

    constexpr float PopTime = 0.15f, Pop = 0.6f; // seconds; of its size
    const auto lit = static_cast<float>(Time::Real.Now - _wrathSince);
    const float wrath = static_cast<float>(_wrathLevel) / MostWrath;
    // Once lit, the flame swings between 0.6 and 1. It reads the clock itself and not the time
    // since lighting, so all bars glow in step.
    _wrathSprite->SetAlpha(
        _wrathLevel == 0 || lit < 0
            ? 0
            : std::min(0.6f + 0.4f * share(static_cast<float>(Time::Real.Now) / Glow * 3), 1.f));
    // A flame appears 1.6 times too large and settles within 0.15 seconds. Level 3 has a scale of
    // 0.575, so it starts at 0.92.
    _wrathSprite->SetScale((0.35f + 0.45f * wrath) * (1 + Pop * std::max(1 - lit / PopTime, 0.f)));
}

// ---------------------------------------------------------------------------- what it tells

void WaveBar::Explain()
{
    const TooltipText text = WaveTooltip::Of(*_wave, _number);
    _tooltipIndex =
        _tooltip->ShowBeside(text.Title, text.Text, GetObject(), UITooltipPanel::Side::Left);
}

// From the present one.
int WaveBar::WavesAhead() const
{
    const SpawnManager* spawner = SpawnManager::Instance();
    // Without a spawner it counts as the next one, which lights up without delay.
    return spawner ? _index - spawner->CurrentWave() : 1;
}

void WaveBar::OnHover(bool isOver)
{
    GameManager* battle = GameManager::Instance();
    if (isOver && _wave)
    {
        Explain();
        if (battle)
            battle->ShowWays(_wave);
    }
    else if (const int shown = std::exchange(_tooltipIndex, 0))
    {
        if (_tooltip)
            _tooltip->Hide(shown);
        if (battle) // also if somebody else has taken the panel since
            battle->ShowWays(nullptr);
    }
}

// A row that is switched off under the pointer would otherwise leave its tooltip and ways behind.
void WaveBar::OnDisable() { OnHover(false); }

// A refreshed tooltip has a new number, and a bar that kept the old one could not hide it.
void WaveBar::UpdateTooltip()
{
    // Opens again only if Hide reports that it closed ours; a tooltip that isn't shown stays away.
    if (_tooltipIndex && _tooltip->Hide(std::exchange(_tooltipIndex, 0)))
        Explain();
}

// The first tap of a finger explains, as pointing does.
void WaveBar::OnClick()
{
    // With a mouse the tooltip is open by the time of the click, so the first click already calls.
    if (!_tooltipIndex)
        return OnHover(true);
    Called.Raise(_index);
}

void WaveBar::SetHighlightWithStartingPoint(int startingPointID)
{
    // The sets come from Show, so a bar decides by itself whether the clicked place concerns it.
    if (_relatedGates.contains(startingPointID))
        _highlightTime = HighlightTime;
}
void WaveBar::SetHighlightWithFinishPoint(int finishPointID)
{
    if (_relatedPortals.contains(finishPointID))
        _highlightTime = HighlightTime;
}
