// What there is to say of a thing on the battlefield, as it is at this moment.
#pragma once

#include <optional>
#include <string>
#include <vector>

class ITopPanelDisplayable;
class Trap;
class Unit;
struct TrapInstallInfo;

// One frame of the battle's information. What is empty takes no room.
struct ObjectInfo
{
    std::string Title, Level, Stats, Text;
    std::optional<float> Progress = {}; // none: no bar
    std::string ProgressText = {};
};

namespace ObjectTooltip
{
// The thing, and what else there is on the same tile.
std::vector<ObjectInfo> Of(const ITopPanelDisplayable& target);

// What a click would do while Control is held: copy the trap, or teach it what was copied before.
ObjectInfo OfCopy(const Trap& trap, const TrapInstallInfo* copied);
ObjectInfo OfPaste(const TrapInstallInfo& copied); // build one on free ground

std::string DescribeUnit(const Unit& unit);
} // namespace ObjectTooltip
