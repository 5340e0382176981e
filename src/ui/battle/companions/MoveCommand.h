// Asks where the hero or the familiar shall go; the next tap on the field sends him there.
#pragma once

#include "ui/battle/field/FieldTool.h"

class HeroicUnit;
class TrapPreviewRange;

class MoveCommand : public FieldTool
{
public:
    enum class Who { None, Hero, Familiar };
    void Ask(Who who); // nothing if he isn't there
    Who Asked() const { return _who; }

    static HeroicUnit* LivingHero(); // none: there is none now
    static bool CanHeroGo(const TileBase* tile);
    static void SendHero(const TileBase& tile); // or tells why he waits

    bool IsOpen() const override { return IsThere(_who); }
    void Close() override;
    bool TakeTap(Vec2 place, TileBase* tile) override;

protected:
    void Awake() override;
    void Update() override;

private:
    bool IsThere(Who who) const;
    bool CanGo(const TileBase* tile) const;
    void ShowOn(const TileBase* tile);

    Ref<TrapPreviewRange> _range;
    Who _who = Who::None;
};
