/*
 * Stretches one destroyable thing over a square of two by two tiles. Init closes the three tiles
 * beside its own and OnOpen gives them back, and both take them from OthersBelow, so the two sets
 * match. Coroutine_Crumble and Fall are the show of its end, left to derived kinds to call.
 */
#include "battle/decorations/Decoration_Block.h"

#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "engine/audio/Sound.h"
#include "engine/core/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"

void Decoration_Block::Describe(Fields& field)
{
    Decoration_Destroyable::Describe(field);
    field("animator", &Decoration_Block::_animator);
}

static std::vector<Tile*> OthersBelow(const Tile& first)
{
    std::vector<Tile*> tiles;
    // Y grows upwards, so below is -1: from cell (4, 7) come (5, 7), (4, 6) and (5, 6). A cell
    // without a tile is left out, so the list may be shorter than three.
    for (Cell step : {Cell{1, 0}, Cell{0, -1}, Cell{1, -1}})
        if (Tile* tile = Field::Instance()->GetTile(first.GetCell() + step))
            tiles.push_back(tile);
    return tiles;
}

void Decoration_Block::Init(Tile* tile, DecorationData data)
{
    Decoration_Destroyable::Init(tile, std::move(data));
    if (_blockTile)
        for (Tile* other : OthersBelow(*tile))
            Field::Instance()->CloseTile(*other, *this);
}

void Decoration_Block::OnOpen()
{
    Decoration_Destroyable::OnOpen();
    // A tile that holds something else by now stays as it is.
    for (Tile* other : OthersBelow(*InstalledTile()))
        if (other->InstalledDecoration() == this)
            Field::Instance()->OpenTile(*other);
}

Routine Decoration_Block::Coroutine_Crumble(float seconds, float blastInterval)
{
    constexpr float SmokeInterval = 0.1f;
    float untilBlast = blastInterval;
    for (float passed = 0; passed < seconds; passed += SmokeInterval)
    {
        EffectManager::SpawnTombDestructionSmoke(Center());
        // Blasts fall on a puff of smoke: an interval of 0.25 is used up at the third puff, and
        // what was overshot is not carried over.
        if ((untilBlast -= SmokeInterval) <= 0)
        {
            untilBlast = blastInterval;
            Random& random = Looks::Random();
            const Vec2 offset = {random.Range(-0.24f, 0.24f), random.Range(-0.24f, 0.24f)};
            EffectManager::SpawnExplosion(Center() + offset, {random.Range(0.3f, 0.6f), 16});
        }
        co_await GameSeconds(SmokeInterval);
    }
}

void Decoration_Block::Fall()
{
    EffectManager::SpawnImpact(Center(), 2);
    EffectManager::SpawnStoneFragments(Center(), 20);
    EffectManager::SpawnDistortionRing(Center(), {0.3f, 2, 0.4f, 5, 8});
    Sound::Play("boulder_smash", Center());
    Sound::Play("explosion", Center());
    if (MainSprite())
        MainSprite()->SetOrder(1);
    _animator->Play("Dead");
}
