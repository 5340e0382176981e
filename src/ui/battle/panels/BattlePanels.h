// What a battle shows beside its belt and rings: it holds the panels, each of which listens to the
// battle by itself, and hands them the keys.
#pragma once

#include "engine/scene/Component.h"

class PauseMenu;

class BattlePanels : public Component
{
public:
    PauseMenu& Pause() const { return *_pause; }

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    Ref<PauseMenu> _pause;
};
