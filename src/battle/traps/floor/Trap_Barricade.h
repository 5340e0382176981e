// Closes its tile. Enemies walk around it while they can, and break it where they can't.
#pragma once

#include "battle/grid/ProxyHittableObject.h"
#include "battle/pathfinding/RouteField.h"
#include "battle/traps/Trap.h"

class ObjectHPBar;

class Trap_Barricade : public Trap, public IProxyHittableObjectOwner, public IBarricade
{
public:
    static void Describe(Fields& field);

    static bool BreaksAt(Vec2 place); // somebody stands there who bears its fall

    float HP() const { return _proxy->HP(); }
    void Repair(bool isProtected); // with a moment in which nothing hurts it
    void Protect(float seconds);
    void Crush(); // by what slides over it

    std::vector<OwnNumber> OwnNumbers(float mastery) const override;
    int SellPrice() const override;
    std::string GetTopPanelStat1String() const override;
    std::string GetTopPanelStat2String() const override;
    std::string GetTopPanelCooldownString() const override;
    float GetTopPanelCooldownProgress() const override { return HP() / _maxHP; }

    Vec2 GetBasePosition() const override { return Position(); }
    float GetMaxHP() const override { return _maxHP; }
    bool CountsAsHeadway() const override; // unless it comes again whenever it falls

protected:
    void Awake() override;
    void OnInstalled() override;
    void Start() override;
    void Update() override;
    void Load() override { SetLoaded(true); } // it has nothing to fire
    void OnSkillAction(const AnimationClip::Frame&) override {}
    std::string ClipOf(std::string_view name) const override;
    void OnHPChanged(float currentHP, float lastHP) override;
    void OnTargetingImmuneChanged() override;
    void OnTraitAdded(int tier, int index) override;
    void OnWaveStarted(int wave) override;
    void OnEmpowered() override;

private:
    void BreakDoor();
    bool DropOnCreatures();
    void Reward(int kills);
    float NewMaxHP(float mastery) const; // by what was authored
    static float Permitted(float hp);    // what carries a trap by permit bears little
    void SetMaxHP(float hp);             // and mends it
    void LetCarryTrap();
    void Mend(float seconds);
    void Taunt(float seconds);
    void Fall();
    void ShowFragments(int chips, int planks) const;
    Routine Coroutine_Flash();
    Routine Coroutine_Protect(float seconds);

    Ref<ProxyHittableObject> _proxy; // takes the blows, and holds the hit points
    Ref<ObjectHPBar> _bar;
    float _maxHP = 15;
    float _baseHP = 0; // of which traits and gold add a share
    bool _isFallen = false;
    bool _hasLanded = false; // what it loses before that is no attack
    Running _protection;
    float _mendingTime = 0, _tauntingTime = 0; // seconds since it did so
};
