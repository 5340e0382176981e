/*
 * Draws a coloured rim along the screen's edge, and is enabled only while there is something to
 * see. Awake registers it with the battle, whose calls then set _life and _pain; Update lets the
 * pain fade and switches the rim off after it. Draw turns both values into one opacity and paints
 * four quads that fade towards the middle.
 */
#include "battle/BattleScreen.h"
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"
#include "engine/sprites/SerializedSprite.h"

#include <cmath>

// The edge of the screen flashes when a life is lost, wherever that happens, and glows at the last
// one, in the beat of a heart.
class DangerRim : public Renderer, public BattleScreen
{
public:
    void OnLifeChanged(int life) override;
    void OnPhaseChanged(BattleState state) override;

    Rect LocalBounds() const override;
    void Draw(Canvas& canvas) override;

protected:
    void Awake() override;
    void Update() override;

private:
    int _life = 0;
    float _pain = 0;        // 1 when a life is lost, then it fades
    SerializedSprite _fill; // a plain white one
};

COMPONENT(DangerRim);

void DangerRim::Awake()
{
    _fill = SerializedSprite("InGame/fill");
    if (Battle* battle = Battle::Instance())
        battle->AddScreen(*this);
    const GameManager* rules = GameManager::Instance();
    _life = rules ? rules->Life() : 0;
    SetEnabled(_life == 1);
}

void DangerRim::OnLifeChanged(int life)
{
    // The exchange stores the new number and compares it with the old: 3 to 2 hurts, 2 to 3
    // doesn't.
    if (life < std::exchange(_life, life))
        _pain = 1;
    SetEnabled(life == 1 || _pain > 0);
}

void DangerRim::Update()
{
    constexpr float PainTime = 0.7f; // seconds
    // It fades evenly, to 0.5 after 0.35 seconds.
    _pain = std::max(_pain - Time::Real.Delta / PainTime, 0.f);
    SetEnabled(_life == 1 || _pain > 0);
}

void DangerRim::OnPhaseChanged(BattleState state)
{
    // The end of the battle, won or lost, puts out the glow of the last life.
    SetEnabled(_life == 1 && state != BattleState::Won && state != BattleState::Lost);
}

Rect DangerRim::LocalBounds() const { return Rect::Around({}, {100, 100}); } // any screen

void DangerRim::Draw(Canvas& canvas)
{
    constexpr float Width = 0.7f, Beat = 1.1f; // units, seconds
    const Camera* camera = Camera::Showing(GetObject());
    if (!camera)
        return;
    const float phase = std::fmod(static_cast<float>(Time::Real.Now), Beat) / Beat;
    // Each beat starts at 0.5 and sinks quickly towards 0.25. The stronger of glow and pain
    // counts, not their sum, so the factor stays within 0.5.
    const float glow = _life == 1 ? 0.25f + 0.25f * std::exp(-4 * phase) : 0;
    const Color outer = GetColor() * Color{1, 1, 1, std::max(glow, 0.5f * _pain)};
    const Color inner = outer.WithAlpha(0);
    const Rect edge = camera->VisibleArea(), middle = edge.Grown(-Width);
    const auto cornersOf = [](const Rect& area) {
        return Canvas::Corners{
            area.Min, {area.Max.X, area.Min.Y}, area.Max, {area.Min.X, area.Max.Y}};
    };
    const Canvas::Corners out = cornersOf(edge), in = cornersOf(middle);
    // All corners take the same point of the white sprite, so the colour comes from the vertices
    // alone.
    const Vec2 white = _fill.Frame().Uv.Centre();
    Use(canvas, *_fill.Frame().Page);
    for (std::size_t i = 0; i < out.size(); ++i)
    {
        // After the last corner comes the first again, which closes the ring.
        const std::size_t next = (i + 1) % out.size();
        canvas.AddQuad({out[i], out[next], in[next], in[i]}, {white, white, white, white},
                       {outer, outer, inner, inner});
    }
}
