// A relic that the player holds in a run. It keeps the record as it was when the run was saved.
#pragma once

#include "data/roguelike/RelicItemData.h"
#include "data/roguelike/RelicName.h"

#include <optional>

class Json;
class Reading;

struct RelicItem
{
    RelicItemData Data;
    int Level = 0;
    float StatusValue = 0; // what the relic counts down
    bool Disabled = false;
    bool IsDisabledInBattle = false; // not saved: for the battle at hand only
    std::optional<float> NextStatus; // likewise: what a victory makes of it

    RelicItem() = default;
    RelicItem(std::string_view index, int level); // fails for a relic that does not exist

    const std::string& Index() const { return Data.Index; }
    bool Is(RelicName relic) const { return relic == Data.Index; }
    std::string Name() const { return Data.Name(); }
    std::string Desc() const { return Data.DescDetailed(); }
    std::string Icon() const { return Data.Icon(); }
    std::string DisabledIcon() const { return Data.DisabledIcon(); }
    RuneRarityType RarityType() const { return Data.RarityType; }
    const StatMap* Values() const; // at its level; none if the relic has none

    static void Describe(Fields& field);

private:
    std::optional<StatMap> WrittenValues() const;
};

// Held relics come from saves: one that neither the catalog nor the save describes is left out.
void Read(const Json& json, std::vector<RelicItem>& relics, Reading& reading);
