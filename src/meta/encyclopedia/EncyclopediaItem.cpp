/*
 * Shows one creature with its walking picture, numbers, bounty and description, or a secret in
 * their place if it was not met. Init sets up what stays the same and calls SetStatTexts for what
 * changes with the level; the stepper calls that again for another level. Update keeps the picture
 * walking.
 */
#include "meta/encyclopedia/EncyclopediaItem.h"

#include "data/Creatures.h"
#include "data/GameConstants.h"
#include "data/texts/TextManager.h"
#include "data/units/EnemyData.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "meta/encyclopedia/CreatureNumbers.h"
#include "ui/framework/widgets/UIStepper.h"

#include <algorithm>

COMPONENT(EncyclopediaItem, Component, _facts, _secret, _newMark, _animator, _nameText, _descText,
          _bountyText, _expText, _statTexts, _level);

void EncyclopediaItem::Awake()
{
    _level->Stepped.Add(this, [this](int steps) {
        // From level 3, a step of -5 ends at 1 and not at -2.
        SetStatTexts(std::clamp(_currentLevel + steps, 1, GameConstants::MaxEnemyLevel));
    });
}

void EncyclopediaItem::Init(UnitType type, bool isKnown, bool isNew)
{
    _facts->SetActive(isKnown);
    _secret->SetActive(!isKnown);
    _newMark->SetActive(isKnown && isNew); // another game may have begun in this slot
    // A row that already shows this type keeps its chosen level and its walk when the page is
    // filled again.
    if (!isKnown || _type == type)
        return;
    constexpr float Room = 0.47f, Largest = 1.3f; // units; of its size on the field
    _type = type;
    _animator->SetLibrary(Format("InGame/Unit_{0}", type));
    _animator->SetPaused(true); // no battle moves it
    _animator->Play("Walk_0");
    // Measured after Play, so that the size is that of the walk.
    const Rect body = _animator->GetSprite()->LocalBounds();
    // The longer side is fitted to the room: 1 unit gives a scale of 0.47, while 0.2 would give
    // 2.35 and is held at 1.3.
    const float scale = std::min(Room / std::max(body.Size().X, body.Size().Y), Largest);
    _animator->GetTransform().SetLocalScale(scale);
    // Brings the middle of the picture to the parent's origin, wherever its pivot is.
    _animator->GetTransform().SetLocalPosition(-body.Centre() * scale);
    const EnemyData& data = EnemyData::Of(type);
    _nameText->SetText(data.Name.front());
    _bountyText->SetText(std::to_string(data.Gold));
    SetStatTexts(1);
}

// What only its kind has, as an end of the description.
static std::string SpecialOf(UnitType type, int level)
{
    const EnemyData& data = EnemyData::Of(type);
    const StatBonusPerLevel& growth = data.StatBonusPerLevel;
    const auto tell = [&data](std::string_view format, float number) {
        return Format(format, TextManager::GetText(data.DescSpecial), number);
    };
    if (type == UnitType::Warrior && growth.SpecialStat_Int > 0 && level > 1)
        return tell(" {0} +{1:0}.", static_cast<float>(growth.At(level).SpecialStat_Int));
    // The number is the growth times the level: 0.5 at level 3 gives 1.5.
    if (type == UnitType::Priest && growth.SpecialStat_Float > 0)
        return tell(" {0}: {1:0.#}.", growth.SpecialStat_Float * static_cast<float>(level));
    return {};
}

void EncyclopediaItem::SetStatTexts(int level)
{
    _currentLevel = level;
    const EnemyData& data = EnemyData::Of(_type);
    const CreatureNumbers has = CreatureNumbers::Of(_type, level);
    // The order must match that of _statTexts in the template; index 2 below is the damage.
    const float numbers[] = {has.Health, has.Armor, has.Damage, has.Speed, has.Weight};
    for (std::size_t i = 0; i < _statTexts.size(); ++i)
        _statTexts[i]->SetText(Format("{0:#,0.##}", numbers[i]));
    if (has.Damage <= 0)
        _statTexts[2]->SetText("–");
    _expText->SetText(Format("{0:#,0}", data.ExpAt(level)));
    _descText->SetText(TextManager::GetText(data.Desc) + SpecialOf(_type, level));
    _level->Show(level, 0, level > 1, level < GameConstants::MaxEnemyLevel);
}

void EncyclopediaItem::Update()
{
    // Real time, so the walk does not depend on game time. Before a known creature is set there is
    // nothing to move.
    if (_type != NoUnit)
        _animator->Advance(Time::Real.Delta);
}
