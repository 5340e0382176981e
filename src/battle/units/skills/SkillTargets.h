// Whom a skill finds. The kinds stand in SkillTargets_*.cpp; templates name them without their
// family.
#pragma once

#include "battle/grid/HittableObject.h"
#include "engine/physics/Layers.h"

#include <string_view>
#include <vector>

class Tile;

class SkillTargets
{
public:
    struct Search
    {
        Unit& Who;
        float MinimumRange, MaximumRange; // units
        LayerMask Layers;
    };
    // Whether there is something to act upon, and the first of it, if that is an object.
    struct Found
    {
        bool IsAny = false;
        HittableObject* First = nullptr;
        Found() = default;
        Found(HittableObject* object) : IsAny(object), First(object) {}
        explicit Found(bool isAny) : IsAny(isAny) {}
    };
    using Targets = std::vector<Ref<HittableObject>>; // an empty one stands for a place

    virtual ~SkillTargets() = default;
    virtual Targets Find(const Search& search) const = 0;
    virtual Found Check(const Search& search) const = 0;                     // asked often
    virtual SideType SideFor(SideType own) const { return OpponentOf(own); } // whom it looks for

    static SideType OpponentOf(SideType side);
    static SideType AllyOf(SideType side);

    static const SkillTargets& Of(std::string_view name);
    static bool Register(std::string_view name, const SkillTargets& targets);

protected:
    // Those in plain sight, of the side that it looks for.
    struct Candidate
    {
        HittableObject* Who;
        Vec2 Way; // to where one attacks it
        float Distance;
    };
    std::vector<Candidate> Around(const Search& search) const; // perhaps behind a wall
    static bool IsInSight(const Search& search, const Candidate& candidate);
    // The nearest one that is wanted and in sight.
    template <class F> HittableObject* Nearest(const Search& search, F isWanted) const
    {
        std::vector<Candidate> all = Around(search);
        std::erase_if(all, [&](const Candidate& one) { return !isWanted(one); });
        while (!all.empty())
        {
            const auto nearest =
                std::min_element(all.begin(), all.end(), [](const auto& one, const auto& other) {
                    return one.Distance < other.Distance;
                });
            if (IsInSight(search, *nearest))
                return nearest->Who;
            *nearest = all.back();
            all.pop_back();
        }
        return nullptr;
    }
    static Targets Only(HittableObject* one) { return one ? Targets{one} : Targets{}; }
    // The tiles whose middle is in range, row by row from below.
    static std::vector<Tile*> TilesAround(const Unit& who, float range);

    friend class SkillEffect;
};

#define SKILL_TARGETS(Name)                                                                        \
    static const SkillTargets_##Name Name##Targets;                                                \
    [[maybe_unused]] static const bool Are##Name##TargetsKnown =                                   \
        SkillTargets::Register(#Name, Name##Targets)
