// What there is to say of a thing on the battlefield, beside its name and its numbers.
#pragma once

#include <string>

class ITopPanelDisplayable;
class Trap;
class Unit;
struct TrapInstallInfo;

namespace ObjectTooltip
{
std::string Describe(const ITopPanelDisplayable& target); // any of them, as it is at this moment

std::string DescribeTrap(const Trap& trap); // what it has done, and what it has learnt
std::string DescribeUnit(const Unit& unit);

// What copying this trap means, and what a copy that was taken before would give it.
std::string DescribeCopy(const Trap& trap, const TrapInstallInfo* copied);
} // namespace ObjectTooltip
