#include "engine/math/Ease.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/sprites/particles/ParticleSystem.h"
#include "engine/text/TextMesh.h"

#include <algorithm>

// A presentation that plays by itself, for a recording: a wall of fire sweeps by, the game's logo
// flares up and burns away, and its maker's sign comes out of the dark. It stays at its last
// picture.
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

COMPONENT(TitleManager_LogoScene, Component, _stage, _firewall, _fieldFadeSprite, _fadeAwayLogo,
          _makerLogo, _comingSoonText, _logoParticleSystem, _initialDelay);

namespace
{
const ShaderInput TintColor("_TintColor"), DissolveProgress("_DissolveProgress"),
    OutlineThickness("_OutlineThickness");
constexpr float Dissolved = 1.2f; // the progress at which nothing is left

constexpr float PunchTime = 2, PunchLength = 0.1f; // seconds, there and for each of its two ways
} // namespace

void TitleManager_LogoScene::Start()
{
    _passed = -_initialDelay;
    _firewallStart = _firewall->GetTransform().LocalPosition();
    Update();
}

float TitleManager_LogoScene::Share(float begin, float duration) const
{
    return std::clamp((_passed - begin) / duration, 0.0f, 1.0f);
}

void TitleManager_LogoScene::Update()
{
    _passed += Time::Game.Delta;
    _firewall->GetTransform().SetLocalPosition(
        Lerp(_firewallStart, Vec2{6, 0}, EaseOut(Share(1.5f, 1.5f))));
    _fieldFadeSprite->SetAlpha(1 - Share(PunchTime, 0.2f));
    ShowLogo();
    ShowZoom();
    _comingSoonText->SetAlpha(Share(4.5f, 1));
    _makerLogo->GetLook().Set(DissolveProgress, Dissolved * (1 - Share(5, 2)));
}

// It flares up in yellow, and burns away in red.
void TitleManager_LogoScene::ShowLogo()
{
    constexpr float Flash = 1.9f, Burning = 2.15f; // seconds
    Look& look = _fadeAwayLogo->GetLook();
    if (_passed < Burning)
    {
        const float flash = EaseOut(Share(Flash, Burning - Flash));
        look.Set(TintColor, Color{flash, flash, 0, 1});
        look.Set(OutlineThickness, flash);
        return;
    }
    const float burnt = EaseOut(Share(Burning, 0.7f));
    look.Set(TintColor, Color{Lerp(1, 0.5f, burnt), 1 - burnt, 1 - burnt, 1});
    look.Set(OutlineThickness, 1 - burnt);
    look.Set(DissolveProgress, Dissolved * burnt);
}

void TitleManager_LogoScene::ShowZoom()
{
    constexpr int Sparks = 200;
    float zoom = 1;
    if (_passed >= PunchTime + PunchLength)
        zoom = Lerp(0.95f, 1.0f, Share(PunchTime + PunchLength, PunchLength));
    else if (_passed >= PunchTime)
        zoom = Lerp(1.35f, 0.95f, Share(PunchTime, PunchLength));
    _stage->GetTransform().SetLocalScale(zoom);
    if (_passed >= PunchTime + PunchLength && !std::exchange(_hasBurst, true))
    {
        _logoParticleSystem->Play();
        _logoParticleSystem->Emit(Sparks);
    }
}
