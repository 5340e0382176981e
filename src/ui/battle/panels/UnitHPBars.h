// The health of creatures that were hurt, above their heads. All bars are drawn at one go, so a
// battle of hundreds doesn't feel them.
#pragma once

#include "engine/render/Renderer.h"
#include "engine/sprites/SerializedSprite.h"

class Unit;

// How one bar is divided: armour stands before health, and takes more room the more there is.
struct UnitHPBar
{
    float ArmorShare = 0; // of the whole length
    float Value = 1;      // how far the bar is filled, armour included

    static UnitHPBar Of(float hp, float maxHP, float armor);
};

class UnitHPBars : public Renderer
{
public:
    Rect LocalBounds() const override;
    void Draw(Canvas& canvas) override;
    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    enum class Manner { Full, Small, Line };
    void Draw(Canvas& canvas, const Unit& unit, Manner manner, Vec2 place) const;
    // In a throng bars keep off faces and off each other. False: there is no room near.
    bool FindRoom(Vec2& place);
    void Fill(Canvas& canvas, Vec2 corner, Vec2 size, Color color) const;

    // Of this frame; they keep their memory.
    std::vector<const Unit*> _hurt;
    std::vector<Vec2> _bodies; // of all
    std::vector<Rect> _taken;  // by bars in throngs

    SerializedSprite _fill; // a plain white one
    Color _enemyColor = Color::FromBytes(0xF0564BFF), _allyColor = Color::FromBytes(0x86D95CFF);
    Color _armorColor = Color::FromBytes(0xCBD6E6FF), _frameColor = Color::FromBytes(0x15101CE0);
    int _crowd = 40; // more bars than these: common creatures have a line, and only when weak
};
