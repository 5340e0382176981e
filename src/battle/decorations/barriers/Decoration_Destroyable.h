// A decoration that can be hit: a stand-in on the layer of objects takes the blows, so that
// creatures, traps and shots aim at it like at anybody else.
#pragma once

#include "battle/decorations/Decoration.h"
#include "battle/grid/ProxyHittableObject.h"

class ObjectHPBar;

class Decoration_Destroyable : public Decoration, public IProxyHittableObjectOwner
{
public:
    static void Describe(Fields& field);

    float HP() const { return _proxyHittableObject->HP(); }
    float MaxHP() const { return _maxHP; }
    bool IsDead() const { return _proxyHittableObject->IsDead(); }
    ProxyHittableObject& Hittable() const { return *_proxyHittableObject; }

    void OnHPChanged(float currentHP, float lastHP) override;
    Vec2 GetBasePosition() const override { return Position(); }
    float GetMaxHP() const override { return _maxHP; }
    void OnTileDestroyed() override { _proxyHittableObject->SetHP(0); }

    bool IsTopPanelDisplayable() const override;
    bool GetTopPanelProgressBarVisible() const override { return true; }
    std::string GetTopPanelCooldownString() const override;
    float GetTopPanelCooldownProgress() const override { return HP() / _maxHP; }

protected:
    void Start() override;
    void Update() override;

    virtual void OnHit() {}             // a blow has told, perhaps the last one
    virtual void DestroyDecoration() {} // it has no hit points any more
    virtual void OnOpen();              // its ground is free again
    void ShowHPBar();
    void ShowSplinters();     // and it wobbles
    void ShowRubble();        // of stone; what is left lies flat
    void CallForHelp() const; // an icon at the screen's edge points here
    void ShowDamagingEffect(float magnitude);
    void ShowDamageFlash() { StartRoutine(Coroutine_Flash()); }

    Ref<ProxyHittableObject> _proxyHittableObject;
    float _maxHP = 50;

private:
    Routine Coroutine_Flash();

    bool _openOnDestroy = true;
    int _bonusXP = 0;
    Ref<ObjectHPBar> _hpBar;
    float _scaleNoise = 0;
    bool _isMissionTarget = false;
};
