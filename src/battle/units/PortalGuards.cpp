/*
 * Gives each portal tile a post with the same number of guardians. Start visits the tiles of the
 * field and then listens to TilesDirty, so portals that appear later pass through Visit too. Visit
 * and Add both end in AddTo, which spawns; kills raise a shared bonus that newcomers get through
 * CalcDamage.
 */
#include "battle/units/PortalGuards.h"

#include "battle/control/Battle.h"
#include "battle/grid/Field.h"
#include "battle/units/PortalGuardian.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"

void PortalGuards::Start()
{
    _count = static_cast<int>(Battle::Stats().Amount(StatType::PortalGuardianCount));
    Field& field = *Field::Instance();
    for (const Tile* tile : field.Tiles())
        Visit(*tile);
    field.TilesDirty.Add(this, [this](const std::vector<Tile*>& tiles) {
        for (const Tile* tile : tiles)
            Visit(*tile);
    });
}

void PortalGuards::Visit(const Tile& tile)
{
    // A tile can be reported more than once; without this check its portal would get a second set
    // of guardians.
    const bool isKnown = std::any_of(_posts.begin(), _posts.end(),
                                     [&](const Post& post) { return post.Portal == &tile; });
    if (!tile.IsPortal() || isKnown)
        return;
    _posts.push_back({&tile, {}});
    AddTo(_posts.back(), _count, 0);
}

void PortalGuards::Add(int count, float damage)
{
    // Counts even while there is no portal, so one that comes later starts with these too.
    _count += count;
    for (Post& post : _posts)
        AddTo(post, count, damage);
}

void PortalGuards::AddTo(Post& post, int count, float damage)
{
    if (count <= 0)
        return;
    const Vec2 place =
        post.Portal->Position() + Field::Instance()->GetPortalState(post.Portal->GetCell()).Offset;
    _lastDamage = damage > 0 ? damage : CalcDamage();
    for (int i = 0; i < count; ++i)
        post.Guardians.emplace_back(
            SpawnAt<PortalGuardian>("PortalGuardian", place, GetObject(), place, _lastDamage));

    // Everybody at the portal is placed anew: 3 stand at 0, 120 and 240 degrees. A guardian that
    // is gone keeps its share, which leaves a gap.
    const float turn = 360 / static_cast<float>(post.Guardians.size());
    for (std::size_t i = 0; i < post.Guardians.size(); ++i)
        if (post.Guardians[i])
            post.Guardians[i]->TakePost(turn * static_cast<float>(i));
}

float PortalGuards::CalcDamage() const
{
    const UserProfile* profile = UserProfile::Instance();
    const int level = profile ? std::max(profile->HelperLevel(), 1) : 1;
    return Battle::Stats().Of(StatType::PortalGuardianDamage).Apply(static_cast<float>(level)) +
           _moreDamage;
}

void PortalGuards::OnKill()
{
    const auto more =
        static_cast<float>(Battle::Stats().Whole(StatType::PortalGuardianDamageUpByKill));
    if (more < 1)
        return;
    _moreDamage += more;
    for (Post& post : _posts)
        for (const Ref<PortalGuardian>& guardian : post.Guardians)
            if (guardian)
            {
                guardian->IncreaseDamage(more);
                _lastDamage = guardian->Damage();
            }
}
