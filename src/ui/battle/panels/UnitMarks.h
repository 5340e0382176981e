// In a throng, pins over those whom one must find: who heals, drums or bursts, and who is nearest
// to each portal. A small battle needs none, and they fade in as it grows.
#pragma once

#include "data/units/EnemyData.h"
#include "engine/render/Renderer.h"
#include "engine/sprites/SerializedSprite.h"

class Unit;

class UnitMarks : public Renderer
{
public:
    Rect LocalBounds() const override;
    void Draw(Canvas& canvas) override;

protected:
    void Awake() override;
    void LateUpdate() override;

private:
    struct Leader
    {
        int FinishPoint;
        Ref<const Unit> Who;
        int Distance; // as of now
    };
    void FindLeaders();
    void Draw(Canvas& canvas, const Unit& unit, CrowdMark mark) const;

    SerializedSprite _pins[static_cast<std::size_t>(CrowdMark::Count)];
    std::vector<Leader> _leaders;
    float _strength = 0;
};
