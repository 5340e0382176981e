/*
 * Answers small rule questions from fixed tables and arithmetic: the effect of a subbuff, the clip
 * names of an animation, the piece of wall for a set of neighbours and the stars of a victory. The
 * functions don't call each other, and each result follows from the arguments alone. The clip
 * names are the one table built at run time; the first request fills it and later ones share it.
 */
#include "data/GameConstants.h"

#include <algorithm>
#include <cmath>

BuffEffect GameConstants::SubbuffEffect(SubbuffType type)
{
    switch (type)
    {
    case SubbuffType::AmplifyElectricity:
        return {BuffEffectType::AmplifyElectricity, 1.3f};
    case SubbuffType::FrostAttackSpeed:
        return {BuffEffectType::AttackSpeed, 0.8f};
    case SubbuffType::LureDamageAmplify:
    case SubbuffType::FrostDamageAmplify:
        return {BuffEffectType::DamageMultiplier, 1.3f};
    case SubbuffType::ShockwaveSlow:
    case SubbuffType::InfernoSlow:
        return {BuffEffectType::MoveSpeed, 0.8f};
    // Armor entries hold signed whole numbers, while speeds and multipliers hold ratios, so a
    // figure can't move to another effect type unchanged.
    case SubbuffType::TarArmorBreaking:
        return {BuffEffectType::Armor, -2};
    case SubbuffType::SpikePreventHealing:
        return {BuffEffectType::HealMultiplier, 0};
    case SubbuffType::SpringSlow:
        return {BuffEffectType::MoveSpeed, 0.7f};
    case SubbuffType::SpringGold:
        return {BuffEffectType::Gold, 10};
    case SubbuffType::PoisonGold:
    case SubbuffType::FreezingGold:
        return {BuffEffectType::Gold, 3};
    case SubbuffType::HarvesterPreventHealing:
        return {BuffEffectType::HealMultiplier, 0.5f};
    case SubbuffType::LureSpeedBoost:
        return {BuffEffectType::MoveSpeed, 1.5f};
    case SubbuffType::LureAttackDamageDecrease:
        return {BuffEffectType::AttackDamageMultiplier, 0.5f};
    case SubbuffType::FreezingDoubleDamageOnce:
        return {BuffEffectType::FreezingTrapDoubleDamageOnce, 2};
    case SubbuffType::Curse:
        return {BuffEffectType::DamageMultiplier, 1.5f};
    case SubbuffType::SnareSlow:
        return {BuffEffectType::MoveSpeed, 0.2f};
    case SubbuffType::Silence:
        return {BuffEffectType::Silence, 0};
    case SubbuffType::IceShatter:
        return {BuffEffectType::IceShatter, 0};
    case SubbuffType::Fear:
        return {BuffEffectType::Fear, 0};
    case SubbuffType::SpikeDamageAmplify:
        return {BuffEffectType::DamageMultiplier, 1.2f};
    case SubbuffType::PoisonDeathPetrified:
        return {BuffEffectType::Armor, 3};
    case SubbuffType::TarPoisonDamageMultiplier:
        return {BuffEffectType::PoisonDamageMultiplier, 1.5f};
    case SubbuffType::TarFlameDamageMultiplier:
        return {BuffEffectType::FlameDamageMultiplier, 1.5f};
    case SubbuffType::InfernoDamageAmplify:
        return {BuffEffectType::DamageMultiplier, 1.1f};
    case SubbuffType::TeleportGold: // the teleporter pays for it itself
    case SubbuffType::Count:
        break;
    }
    // Kinds without an entry above end here with a value-initialized effect.
    return {};
}

// The span looks into a static table, so callers may keep it without copying the names. A look
// outside 0 to 2, or Count as the animation, throws std::out_of_range through at().
std::span<const std::string> GameConstants::AnimationName(int look, UnitAnimation animation)
{
    constexpr int Looks = 3, Animations = static_cast<int>(UnitAnimation::Count);
    static const auto names = [] {
        std::array<std::array<std::vector<std::string>, Animations>, Looks> all;
        for (int l = 0; l < Looks; ++l)
            for (int a = 0; a < Animations; ++a)
                all[l][a].push_back(std::string(NameOf(static_cast<UnitAnimation>(a))) + "_" +
                                    std::to_string(l));
        // Appended after the loops so that the generated name stays first in its list; this pair
        // alone has two clips.
        all[0][static_cast<int>(UnitAnimation::Cast0)].push_back("Cast0_01");
        return all;
    }();
    return names.at(look).at(static_cast<int>(animation));
}

GameConstants::WallState GameConstants::CalcWallState(bool down, bool right, bool up, bool left)
{
    // By the sides with a neighbour: 1 down, 2 right, 4 up, 8 left.
    using enum WallState::Piece;
    // The position in the table is the sum of the sides, so entries can't be reordered. Right and
    // left give 2 + 8 = 10, a Straight at 0; down and right give 3, a Corner at 90.
    constexpr WallState States[] = {{Single, 0},   {End, 0},        {End, 90},       {Corner, 90},
                                    {End, 180},    {Straight, 90},  {Corner, 180},   {Junction, 90},
                                    {End, 270},    {Corner, 0},     {Straight, 0},   {Junction, 0},
                                    {Corner, 270}, {Junction, 270}, {Junction, 180}, {Cross, 0}};
    return States[down | right << 1 | up << 2 | left << 3];
}

int GameConstants::CalcGemCount(int remainLife, int life)
{
    const auto share = [=](float ratio) {
        return static_cast<int>(std::nearbyint(static_cast<float>(life) * ratio));
    };
    // The highest threshold is tested first, since a count that meets it meets the lower ones too.
    return remainLife >= share(0.95f) ? 3 : remainLife >= share(0.5f) ? 2 : remainLife > 0 ? 1 : 0;
}
