/*
 * Sets an obstacle up on its tile with a look picked at random, and answers each loss of hit
 * points with a flash or, at the end, with rubble and plain floor.
 */
#include "battle/grid/Obstacle.h"

#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "data/options/OptionManager.h"
#include "data/stages/TilesetData.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(Obstacle, HittableObject, _shadow);

void Obstacle::Init(Tile& tile, const ObstacleData& data)
{
    _parentTile = &tile;
    SetPosition(tile.Position());
    tile.SetInstalledObstacle(this);
    // InitHP doesn't raise OnHPChanged, so setting up causes neither flash nor rubble.
    InitHP(static_cast<float>(data.Health));
    if (auto* collider = GetObject().GetInChildren<BoxCollider>())
        collider->SetSize(data.ColliderSize);

    const std::string sprite = Looks::Random().Item(data.Sprites);
    if (sprite.empty() || !MainSprite())
        return;
    MainSprite()->SetSprite(sprite);
    MainSprite()->GetTransform().SetLocalPosition(data.SpriteOffset);
    // A shadow that has no sprite to match the chosen one is hidden.
    if (_shadow && _shadow->Has("shadow_" + sprite))
        _shadow->SetSprite("shadow_" + sprite);
    else if (_shadow)
        _shadow->SetEnabled(false);
}

bool Obstacle::IsTargettable() const
{
    // The option only keeps others from aiming here. Damage doesn't ask it, so a blow that lands
    // still counts.
    return HittableObject::IsTargettable() && !OptionManager::StopAttackingObstacle();
}

std::string Obstacle::GetTopPanelNameString() const
{
    return TextManager::GetLocalizedText("@Obstacle_Name");
}

void Obstacle::OnHPChanged(float currentHP, float lastHP)
{
    // Healing is ignored, and so is any change from 0 or below, which keeps the collapse from
    // happening twice.
    if (currentHP >= lastHP || lastHP <= 0)
        return;
    if (currentHP > 0)
    {
        StartRoutine(Coroutine_Flash());
        return;
    }
    EffectManager::SpawnRubble(Position());
    Sound::Play("boulder_smash", Position());
    if (Field* field = Field::Instance())
        field->ChangeTile(*_parentTile, TileType::Floor); // and this ends with its ground
}

Routine Obstacle::Coroutine_Flash()
{
    if (!MainSprite())
        co_return;
    MainSprite()->SetColor({0.9f, 0.9f, 0.9f, 1});
    co_await RealSeconds(0.05);
    MainSprite()->SetColor({});
}
