#include "data/GameConstants.h"

#include <algorithm>
#include <cmath>

namespace
{
// A sound's variants are numbered on from a first one; a single one has no number.
struct SoundGroup
{
    std::string_view Name, Variant;
    int First = 0, Last = -1;
    std::string_view Extra = {};
};
constexpr SoundGroup SoundGroups[] = {
    {"hurt_general", "hurt", 1, 5},
    {"hurt_adventurer", "hurt_adv_", 1, 6},
    {"hurt_heavy", "hurt_heavy_", 1, 13},
    {"hurt_medium", "hurt_medium_", 1, 7},
    {"hurt_peasant", "hurt_peasant_", 1, 9},
    {"hurt_weak", "hurt_weak_", 1, 5},
    {"hurt_wizard", "hurt_wizard_", 1, 3},
    {"hurt_female", "hurt_female_", 1, 9},
    {"death_knight", "death_knight_", 1, 2},
    {"death_peasant", "death_peasant_", 1, 3},
    {"death_warrior", "death_warrior_", 1, 4},
    {"death_assassin", "death_assassin_", 1, 5},
    {"death_wizard", "death_wizard"},
    {"skeleton_death", "skeleton_death"},
    {"death_generic", "death_", 1, 75},
    {"attack_generic", "attackgrunt_", 1, 55},
    {"scared", "scared_peasant_", 1, 3},
    {"hit", "hit", 0, 10},
    {"fall", "fall", 1, 29, "fall_wilhelm"},
    {"fall_female", "fall_female_", 1, 7},
    {"fall_bison", "bison_fall", 1, 3},
    {"doorhit", "doorhit_", 1, 3},
    {"woodsmash", "woodsmash", 1, 3},
    {"smack", "smack", 1, 3},
    {"shatter", "shatter", 1, 2},
    {"coinpickup", "coinpickup", 0, 3},
    {"splash", "splash", 1, 7},
    {"gib", "gib_", 1, 3},
    {"dig", "dig_", 1, 2},
    {"portalguardianattack", "portalguardianattack", 1, 3},
    {"teleporter", "teleporter", 1, 2},
    {"steam", "steam", 1, 2},
    {"bodyfall", "bodyfall_", 1, 7},
};
} // namespace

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
    return {};
}

std::span<const std::string> GameConstants::AnimationName(int look, UnitAnimation animation)
{
    constexpr int Looks = 3, Animations = static_cast<int>(UnitAnimation::Count);
    static const auto names = [] {
        std::array<std::array<std::vector<std::string>, Animations>, Looks> all;
        for (int l = 0; l < Looks; ++l)
            for (int a = 0; a < Animations; ++a)
                all[l][a].push_back(std::string(NameOf(static_cast<UnitAnimation>(a))) + "_" +
                                    std::to_string(l));
        all[0][static_cast<int>(UnitAnimation::Cast0)].push_back("Cast0_01");
        return all;
    }();
    return names.at(look).at(static_cast<int>(animation));
}

const OrderedMap<std::string, std::vector<std::string>>& GameConstants::SFXList()
{
    static const auto list = [] {
        OrderedMap<std::string, std::vector<std::string>> sounds;
        for (const SoundGroup& group : SoundGroups)
        {
            auto& variants = sounds[group.Name];
            for (int number = group.First; number <= group.Last; ++number)
                variants.push_back(std::string(group.Variant) + std::to_string(number));
            if (variants.empty())
                variants.emplace_back(group.Variant);
            if (group.Last > 29) // the two long lists stand in the order of their texts
                std::ranges::sort(variants);
            if (!group.Extra.empty())
                variants.emplace_back(group.Extra);
        }
        return sounds;
    }();
    return list;
}

GameConstants::WallState GameConstants::CalcWallState(bool down, bool right, bool up, bool left)
{
    // By the sides with a neighbour: 1 down, 2 right, 4 up, 8 left.
    using enum WallState::Piece;
    constexpr WallState States[] = {{Single, 0},   {End, 0},        {End, 90},       {Corner, 90},
                                    {End, 180},    {Straight, 90},  {Corner, 180},   {Junction, 90},
                                    {End, 270},    {Corner, 0},     {Straight, 0},   {Junction, 0},
                                    {Corner, 270}, {Junction, 270}, {Junction, 180}, {Cross, 0}};
    return States[down | right << 1 | up << 2 | left << 3];
}

float GameConstants::ToIntPosition(float position)
{
    return std::trunc((position + 0.005f) * 100) / 100;
}

int GameConstants::CalcGemCount(int remainLife, int life)
{
    const auto share = [=](float ratio) {
        return static_cast<int>(std::nearbyint(static_cast<float>(life) * ratio));
    };
    return remainLife >= share(0.95f) ? 3 : remainLife >= share(0.5f) ? 2 : remainLife > 0 ? 1 : 0;
}

float GameConstants::ItemDropRequiredXPPerRoll(float difficultyFactor)
{
    const float f = difficultyFactor;
    return (1400 * f + 50 + 200 * f * f + 15 * f * f * f + 0.2f * f * f * f * f) * 0.1f;
}
