// Shows on the field where a trap would stand and what it would reach, with the numbers of the trap
// itself: what is seen here is what it will strike. Stands below a FieldOverlay.
#pragma once

#include "data/types/Directions.h"
#include "engine/scene/Component.h"
#include "engine/sprites/SerializedSprite.h"

#include <optional>
#include <vector>

class ConsumableTrap;
class SizedSprite;
class Sprite;
class TileBase;
class Trap;
struct TrapData;
struct TrapRange;

class TrapPreviewRange : public Component
{
public:
    // To whether it may stand there. Not yet: the gold is missing.
    enum class Answer { Yes, Careful, NotYet, No };

    // One reach for each way it may look; that of the chosen one is brighter.
    void Show(const TrapData& trap, const TileBase& tile, const std::vector<Facing>& turns,
              std::optional<Facing> chosen = {}, Answer answer = Answer::Yes);
    void Show(const Trap& standing);                                  // what it reaches now
    void ShowTile(const TileBase& tile, Answer answer = Answer::Yes); // nothing but the place
    void Show(const SerializedSprite& picture, const TileBase& tile, Answer answer);
    void Show(const ConsumableTrap& asked, const SerializedSprite& picture, const TileBase& tile,
              Answer answer);
    void Hide();

    static SerializedSprite Picture(const TrapData& trap, Facing facing);

    static void Describe(Fields& field);

protected:
    void Update() override;

private:
    void ShowRing(float reach);
    void ShowRange(std::size_t index, Vec2 centre, const TrapRange& range, float alpha);
    void ShadeHidden(const Trap& trap, const TileBase& tile, const TrapRange& range);
    void HideRanges();

    Ref<Sprite> _ghost;
    Ref<Object> _frame;                    // of the tile
    std::vector<Ref<SizedSprite>> _ranges; // one for each way to look
    std::vector<Ref<SizedSprite>> _flights;
    std::vector<Ref<Object>> _shades; // on tiles that walls hide from it
    Ref<Sprite> _ring;                // of what reaches equally far to all sides
    Ref<Object> _flag;                // where creatures gather
    Ref<const TileBase> _tile;        // which may ride on a platform
};
