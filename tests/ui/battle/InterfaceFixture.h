// A battle as the player has it before him, without a window.
#pragma once

#include "../../battle/BattleFixture.h"
#include "engine/core/Format.h"
#include "ui/battle/GameUIManager.h"
#include "ui/framework/widgets/UISlot.h"

struct Interface : BattleFixture
{
    explicit Interface(std::vector<std::string> rows = {"11111", "A0009", "11111"})
        : Interface(LevelOf(std::move(rows)))
    {}
    explicit Interface(FieldData level)
        : BattleFixture(std::move(level)), Rules(Rule()),
          Hub(*::Spawn<GameUIManager>("HUD", TheWorld.Screen()))
    {
        Wait(0.1f);
    }

    void Tap(Cell cell)
    {
        Hub.Tap(At(cell).Position());
        Wait(0.1f);
    }
    UISlot* Choice(int number) const // of the ring that is open; none: it has fewer
    {
        for (std::string_view ring : {"BuildMenu", "TrapMenu", "SellerMenu"})
            if (const Object* found =
                    Hub.GetObject().FindChild(Format("{0}/Ring/Choice{1}", ring, number));
                found && found->IsActive())
                return found->GetComponent<UISlot>();
        return nullptr;
    }
    void Press(int choice)
    {
        Choice(choice)->Click();
        Wait(0.25f); // no double click
    }
    Trap* TrapOn(Cell cell) const { return dynamic_cast<Trap*>(At(cell).InstalledTrap()); }

    GameManager& Rules;
    GameUIManager& Hub;
};
