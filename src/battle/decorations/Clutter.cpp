/*
 * Scatters breakable objects over the free tiles of a field and lets each break into fragments.
 * Scatter chooses the places, Start gives each object its look, and damage, contacts and the loss
 * of the tile all end in DoDestroy. Places and looks draw from the field's generator named
 * "Clutter", so the order of draws decides both.
 */
#include "battle/decorations/Clutter.h"

#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "engine/physics/Contacts.h"
#include "engine/physics/Layers.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

#include <span>

COMPONENT(Clutter);

namespace
{
struct Pieces
{
    std::string_view Sprite;
    int Pictures, Count;
};
constexpr std::string_view Planks = "door_fragment_", Chips = "woodchip_",
                           Stones = "particle_stone_", Iron = "particle_iron_",
                           Bones = "particle_bone_", Shards = "particle_vase_";
} // namespace

// Entries left out of the table are empty: an empty second sprite falls back to the first, and
// fragments with a count of 0 are skipped.
struct Clutter::Look
{
    std::array<std::string_view, 2> Sprites; // one of them
    std::array<Pieces, 2> Fragments;         // into which it breaks
    bool IsBreakableByShots = false, IsTurned = false;
};

void Clutter::Start()
{
    static constexpr Look Looks[] = {
        {{"clutter_bone"}, {{{Bones, 4, 1}}}, false, true},
        {{"clutter_bone2"}, {{{Bones, 4, 3}}}, false, true},
        {{"clutter_chair"}, {{{Planks, 7, 1}, {Chips, 6, 2}}}, true, false},
        {{"clutter_crate1", "clutter_crate2"}, {{{Planks, 7, 2}, {Chips, 6, 3}}}, true, false},
        {{"clutter_greyrock"}, {{{Stones, 4, 2}}}, false, true},
        {{"clutter_pickaxe"}, {{{Chips, 6, 2}, {Iron, 4, 2}}}, false, true},
        {{"clutter_standingtorch"}, {{{Chips, 6, 3}}}, false, false},
        {{"clutter_stone"}, {{{Stones, 4, 2}}}, false, true},
        {{"clutter_trackpiece"}, {{{Chips, 6, 2}, {Iron, 4, 2}}}, false, true},
        {{"clutter_vase", "clutter_vase2"}, {{{Shards, 4, 3}}}, false, false},
        {{"clutter_wood"}, {{{Chips, 6, 3}}}, false, true}};
    // Not by the chance of looks: what shots leave lying, others run into.
    Random& random = Field::Instance()->GetRandomGenerator("Clutter");
    // The table is static, so the pointer stays valid for as long as the object lives.
    _look = &Looks[random.Next(static_cast<int>(std::size(Looks)))];
    // Drawn even where there is only one sprite, so each look uses up the same number of draws
    // here.
    const std::string_view sprite = _look->Sprites[static_cast<std::size_t>(random.Next(2))];
    MainSprite()->SetSprite(fmt::format("InGame/{}", sprite.empty() ? _look->Sprites[0] : sprite));
    if (_look->IsTurned)
        MainSprite()->GetTransform().SetLocalRotation(90.0f * static_cast<float>(random.Next(4)));
}

void Clutter::DoDestroy()
{
    // Several causes can come together, such as a contact and lost health; only the first spawns
    // fragments.
    if (std::exchange(_isDestroyed, true))
        return;
    if (_look)
        for (const Pieces& pieces : _look->Fragments)
            if (pieces.Count > 0)
                EffectManager::SpawnFragments(Position(), pieces.Sprite, pieces.Pictures,
                                              pieces.Count);
    GetObject().Destroy();
}

void Clutter::OnHPChanged(float currentHP, float)
{
    if (currentHP <= 0)
        DoDestroy();
}

// Shots pass over whatever they cannot break, while anything else that touches it breaks it.
// Without a look, a shot breaks it as well.
void Clutter::OnContactBegins(Collider&, const Contact& contact)
{
    const bool isShot = contact.Other->GetObject().Layer() == Layer::Shot;
    if (!isShot || !_look || _look->IsBreakableByShots)
        DoDestroy();
}

// One cell in seven, and not too near to each other.
void Clutter::Scatter(Field& field, const Grid<char>* only)
{
    constexpr float Share = 0.15f, Widest = 0.64f, Closer = 0.95f; // units; a share
    constexpr int Patience = 36, Offset = 7;                       // tries; hundredths of a unit
    const Template* prefab = Template::Find("Clutter");
    std::vector<Tile*> free;
    // Without `only`, every tile that meets the other conditions counts.
    for (Tile* tile : field.Tiles())
        if (tile->IsClutterSpawnable() && !tile->IsRail() &&
            !field.GetMovingTile(tile->Position()) && (!only || (*only)[tile->GetCell()]))
            free.push_back(tile);
    Random& random = field.GetRandomGenerator("Clutter");
    std::vector<Vec2> places;
    float distance = Widest;
    const auto count = static_cast<int>(static_cast<float>(free.size()) * Share);
    // At most 15% of the free tiles are used, so the list cannot run empty: 100 tiles give 15
    // pieces. Each rejected try draws another tile and another offset.
    for (int left = prefab ? count : 0, rejected = 0; left > 0;)
    {
        const auto number = static_cast<std::size_t>(random.Next(static_cast<int>(free.size())));
        const auto offset = [&] {
            return 0.01f * static_cast<float>(random.Within(-Offset, Offset - 1));
        };
        // Braces are evaluated from left to right, so X is drawn before Y and a seed leads to the
        // same places.
        const Vec2 place = free[number]->Position() + Vec2{offset(), offset()};
        if (std::any_of(places.begin(), places.end(),
                        [&](Vec2 taken) { return Distance(taken, place) < distance; }))
        {
            // After 37 failures in a row the distance shrinks by 5%, from 0.64 to 0.608 and so on.
            // Without this, a crowded field could keep the loop going forever.
            if (++rejected > Patience)
            {
                distance *= Closer;
                rejected = 0;
            }
            continue;
        }
        prefab->SpawnAt<Clutter>(place, field.ParentOfDecorations());
        places.push_back(place);
        // A tile carries one piece at most. The index is still right, as nothing has changed the
        // list since the draw.
        free.erase(free.begin() + static_cast<std::ptrdiff_t>(number));
        rejected = 0;
        --left;
    }
}
