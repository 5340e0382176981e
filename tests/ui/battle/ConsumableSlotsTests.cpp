/*
 * Presses consumable slots in a running battle and checks what comes into the hand and what lands
 * on a tile. The profile says which consumables are known, the rules hold them by slot, and the
 * HUD's panels turn a press and a tap into an installed trap. The profile is shared by the whole
 * program, so it is filled before the battle starts and reset afterwards.
 */
#include "../../battle/BattleFixture.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/ConsumableSlots.h"
#include "ui/battle/field/TrapPreview.h"

#include <gtest/gtest.h>

namespace
{
using enum ConsumableTrapType;

// The interface of a player who knows some consumables.
struct Player : BattleFixture
{
    explicit Player(const std::vector<ConsumableTrapType>& known)
        : BattleFixture({"11111", "A0009", "11111"}), Rules(Rule())
    {
        UserProfile::InitForTitle();
        for (ConsumableTrapType type : known)
            UserProfile::GameProfile()->UnlockConsumableTrap(type);
        // Spawned here and not in the initializer list, so that the profile is already filled when
        // the HUD is made.
        Hub = ::Spawn<GameUIManager>("HUD", TheWorld.Screen());
        Wait(0.1f);
        Rules.StartBattle();
    }
    ~Player() { UserProfile::InitForTitle(); }

    // Count stands for nothing here, whether the slot lies beyond the list or is there but empty.
    ConsumableTrapType In(std::size_t slot) const
    {
        const auto& slots = Rules.Consumables();
        return slot < slots.size() && slots[slot] ? slots[slot]->Type() : Count;
    }

    GameManager& Rules;
    GameUIManager* Hub = nullptr;
};
} // namespace

TEST(ConsumableSlots, PutWhatTheyHoldIntoTheHandAndThenOnATile)
{
    Player player({Snare});
    ASSERT_EQ(player.In(0), Snare);
    auto& slots = *GameUIManager::Panel<ConsumableSlots>();
    auto& hand = *GameUIManager::Panel<TrapPreview>();
    slots.Press(0);
    EXPECT_EQ(hand.HeldSlot(), 0);
    player.Hub->Tap(player.At({2, 2}).Position());
    EXPECT_EQ(hand.HeldSlot(), 0) << "no use in a wall: it stays in the hand";
    player.Hub->Tap(player.At({2, 1}).Position());
    EXPECT_TRUE(player.At({2, 1}).InstalledConsumableTrap());
    // A negative slot means an empty hand.
    EXPECT_LT(hand.HeldSlot(), 0);
    slots.Press(0);
    EXPECT_LT(hand.HeldSlot(), 0) << "it has to recharge";
}

TEST(ConsumableSlots, GiveWhatTheirButtonShows)
{
    Player player({Snare, Frost});
    UserProfile::GameProfile()->DefeatBossFrog = true;
    Battle::Tell(&BattleScreen::OnUnlocked, std::string("SecondConsumableSlot"));
    player.Wait(0.1f);
    auto& slots = *GameUIManager::Panel<ConsumableSlots>();
    const auto& hand = *GameUIManager::Panel<TrapPreview>();
    const auto& skills = player.Rules.Consumables();
    // Uses up the second one while the first stays untouched, so a press that asked the wrong slot
    // would be noticed.
    while (skills[1]->IsUsable())
        player.Rules.Consumables()[1]->Use();
    slots.Press(1);
    EXPECT_LT(hand.HeldSlot(), 0) << "it has to recharge, whatever the first one does";
}

TEST(ConsumableSlots, OpenASecondOneInTheMidstOfABattle)
{
    // Both are known from the start, yet Frost gets no slot until the frog is beaten and the
    // battle is told of it.
    Player player({Bomb, Frost});
    EXPECT_EQ(player.In(0), Bomb);
    EXPECT_EQ(player.In(1), Count);
    UserProfile::GameProfile()->DefeatBossFrog = true;
    Battle::Tell(&BattleScreen::OnUnlocked, std::string("SecondConsumableSlot"));
    EXPECT_EQ(player.In(0), Bomb);
    EXPECT_EQ(player.In(1), Frost);
}
