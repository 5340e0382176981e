/*
 * Turns the counters of the player's profile into cards of facts. AllBlocks first builds plain
 * Block and Card values, with the stages summed up in front and the traps two by two behind them.
 * OnInitialize then makes a row of each block, gives both its cards the same height, and lets the
 * stack arrange the rows last, when their contents are in place.
 */
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/stages/StageData.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/scene/Template.h"
#include "engine/ui/UILayoutGroup.h"
#include "meta/statistics/StatsWindowItem.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "ui/framework/UIWindow.h"
#include "ui/framework/widgets/UIBlock.h"
#include "ui/framework/widgets/UIStack.h"
#include "ui/tooltips/ItemFace.h"

#include <algorithm>
#include <string>
#include <vector>

// A life in numbers: battles, and what each kind of trap has done.
class StatsWindow : public UIWindow
{
public:
    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;

private:
    Ref<UILayoutGroup> _blocks; // each has a row of two cards
    Ref<UIStack> _stack;
};

COMPONENT(StatsWindow, UIWindow, _blocks, _stack);

namespace
{
using Card = StatsWindowItem::Card;
using Fact = StatsWindowItem::Fact;

// A block without a heading goes on with the one above it.
struct Block
{
    std::string Heading;
    std::vector<Card> Cards; // two at most
};

constexpr int Tenths = 10; // in which they are stored

// A stage counts as won as soon as one of its three gem counters is above zero.
bool IsWon(const UserStatProfile& stats, const std::string& stageID)
{
    using enum StageCommonStatKey;
    return stats.GetStageCommonStat(stageID, ClearGem1) +
               stats.GetStageCommonStat(stageID, ClearGem2) +
               stats.GetStageCommonStat(stageID, ClearGem3) >
           0;
}

Block StagesBlock(const UserStatProfile& stats)
{
    std::vector<Fact> facts;
    constexpr int Last = static_cast<int>(StageCommonStatKey::TotalEndlessEXPGain);
    // Walks the enum by number, so the keys from Start to TotalEndlessEXPGain must follow each
    // other without gaps. A key added behind the last one wouldn't be shown.
    for (int i = static_cast<int>(StageCommonStatKey::Start); i <= Last; ++i)
    {
        const auto key = static_cast<StageCommonStatKey>(i);
        std::int64_t sum = 0;
        for (const StageData& stage : DataManager::GetStageDatas())
            sum += stats.GetStageCommonStat(stage.UniqueID, key);
        // Divided after summing, so that fractions add up: three stages with 5 tenths each give 15
        // / 10 = 1, where dividing each one first would give 0.
        facts.push_back(Fact::Of(Format("@Stats_Stage_{0}", key), sum / Tenths));
    }
    int ethereal = 0, unique = 0;
    for (const auto& [stageID, counted] : stats.StageCommonStats)
        if (IsWon(stats, stageID))
        {
            // A bool adds 0 or 1 here. One stage may count for both numbers.
            ethereal += stageID.starts_with("Random");
            unique += DataManager::GetStageDataForUniqueMapToken(stageID) != nullptr;
        }
    const auto all = DataManager::GetStageDatasForUniqueMapToken().size();
    if (ethereal > 0)
        facts.push_back(Fact::Of("@Stats_Stage_ClearedEtherealMaps", ethereal));
    if (unique > 0)
        facts.push_back({"@Stats_Stage_ClearedUniqueMaps", Format("{0} / {1}", unique, all)});
    // With an odd number the left card gets one more: 7 facts are split into 4 and 3. The iterator
    // is taken after the last push_back, which could have made it invalid.
    const auto half = facts.begin() + (std::ssize(facts) + 1) / 2;
    return {"@Stats_Stage", {{.Facts = {facts.begin(), half}}, {.Facts = {half, facts.end()}}}};
}

Card CardOf(const UserStatProfile& stats, const TrapData& trap)
{
    Card card = {.Title = trap.Name, .Picture = ItemFace::Of(trap.Type).Picture};
    const auto& row = stats.TrapStats[static_cast<std::size_t>(trap.Type)];
    for (const auto& [key, own] : trap.AnalysisStats)
    {
        // The key Count marks a counter of the trap's own. Those lie behind the common columns:
        // own number 2 is read from column Count + 2, while other keys are their own column.
        const bool isOwn = key == TrapCommonStatKey::Count;
        const auto column = static_cast<std::size_t>(static_cast<int>(key) + (isOwn ? own : 0));
        // A row that is too short for the column counts as 0.
        card.Facts.push_back(
            Fact::Of(isOwn ? Format("@Stats_{0}_{1}", trap.Type, own) : Format("@Stats_{0}", key),
                     column < row.size() ? row[column] / Tenths : 0));
    }
    return card;
}

std::vector<Block> AllBlocks(const UserStatProfile& stats)
{
    // The trap block starts out empty but with its heading. Later blocks are added without one, so
    // five traps give blocks of 2, 2 and 1 under a single heading.
    std::vector<Block> blocks = {StagesBlock(stats), {"@Stats_Trap", {}}};
    for (const TrapType type : GameConstants::OrderedTrapList)
    {
        if (blocks.back().Cards.size() == 2)
            blocks.emplace_back();
        // Every type in the ordered list needs its data, as the pointer is used untested.
        blocks.back().Cards.push_back(CardOf(stats, *DataManager::GetTrapData(type)));
    }
    return blocks;
}
} // namespace

void StatsWindow::OnInitialize(bool)
{
    _blocks->Fill<UIBlock>(
        AllBlocks(*UserProfile::StatProfile()), [](UIBlock& row, const Block& block) {
            row.Tell(block.Heading, {}, UIColors::Gold);
            // The taller card decides, so that both frames in a row end at the same line.
            float height = 0;
            for (const Card& card : block.Cards)
                height = std::max(height, StatsWindowItem::HeightOf(card));
            constexpr float Heading = 22; // base pixels
            row.Rows().ItemSize = {StatsWindowItem::Width, -height};
            // X is turned into pixels and back, and so stays as the template has it. Y is the
            // middle of the cards below the top of the row: for a height of 100 it is -50, or -72
            // under a heading.
            row.Rows().GetTransform().SetLocalPosition(
                Vec2{row.Rows().GetTransform().LocalPosition().X * PixelsPerUnit,
                     -height / 2 - (block.Heading.empty() ? 0 : Heading)} /
                PixelsPerUnit);
            row.Rows().Fill<StatsWindowItem>(
                block.Cards,
                [height](StatsWindowItem& item, const Card& card) { item.Init(card, height); });
        });
    _stack->Refresh();
}
