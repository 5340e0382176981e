// The player's gems on a menu. As long as there are some to spend, it glints every other second.
#pragma once

#include "engine/scene/Component.h"

class Renderer;
class TextMesh;

class Gembox : public Component
{
public:
    void RefreshGemCount();
    void UpdateGemCount(int count);
    void StopUpgradeButtonFlashing() { _shouldFlashUpgradeButton = false; }
    void ShowGembox() { Raise(true); } // a little higher
    void HideGembox() { Raise(false); }

    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    void Raise(bool isShown);
    Routine Coroutine_Move(float from, float to);
    Routine Coroutine_Flash();

    Ref<TextMesh> _gemCountText;
    Ref<Renderer> _whiteSprite;

    float _upgradeButtonFlashTimer = 0, _startHeight = 0; // seconds; units
    bool _shouldFlashUpgradeButton = false, _isShown = false;
    Running _move;
};
