// A presentation that plays by itself, for a recording: a wall of fire sweeps by, the game's logo
// flares up and burns away, and its maker's sign comes out of the dark. It stays at its last
// picture.
#pragma once

#include "engine/scene/Component.h"

class ParticleSystem;
class Sprite;
class TextMesh;

class TitleManager_LogoScene : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    float Share(float begin, float duration) const; // 0 before, 1 afterwards
    void ShowLogo();
    void ShowZoom();

    Ref<Object> _stage; // all that the camera sees; its scale is the zoom
    Ref<Object> _firewall;
    Ref<Sprite> _fieldFadeSprite; // black, before the background
    Ref<Sprite> _fadeAwayLogo, _makerLogo;
    Ref<TextMesh> _comingSoonText;
    Ref<ParticleSystem> _logoParticleSystem;
    float _initialDelay = 8; // seconds, before anything happens

    float _passed = 0; // seconds since then
    Vec2 _firewallStart;
    bool _hasBurst = false;
};
