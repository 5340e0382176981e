/*
 * Shows the picture of an unlocked item at the place on the field where a decoration was destroyed
 * last. OnDecorationDestroyed only notes that place; OnUnlocked takes it up and starts the routine
 * that lets the picture grow, stay, rise and fade. The destruction must therefore be told before
 * the unlocking, or the picture stands at an older place.
 */
#include "battle/control/Battle.h"
#include "battle/grid/TileBase.h"
#include "data/DataManager.h"
#include "data/options/OptionManager.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "profile/CharmKey.h"
#include "ui/framework/UIEasing.h"
#include "ui/framework/input/IBattleView.h"
#include "ui/tooltips/ItemFace.h"

namespace
{
SerializedSprite PictureOf(const std::string& key)
{
    // The kinds are tried one after another, and the first that recognises the key gives the
    // picture. Stages have none of their own here: they share one.
    if (const auto charm = CharmKey::Parse(key))
        return ItemFace::OfCharm(charm->Trap, charm->Index).Picture;
    if (const ItemFace sigil = ItemFace::OfSigil(key))
        return sigil.Picture;
    if (const ItemFace relic = ItemFace::OfRelic(key))
        return relic.Picture;
    if (DataManager::GetStageData(key))
        return SerializedSprite("WorldMap/building_tower");
    return SerializedSprite(key == "SoulFragments" ? "UI/soulfragment_icon_big" : "");
}

// What lay in a vault rises out of it, so that one sees what the words tell of. Consumables lie
// around themselves.
class RuneDropEffect : public Component, public BattleScreen
{
public:
    static void Describe(Fields& field) { field("picture", &RuneDropEffect::_picture); }

protected:
    void Awake() override
    {
        if (Battle* battle = Battle::Instance())
            battle->AddScreen(*this);
    }

    void OnDecorationDestroyed(TileBase& tile) override { _positionOnField = tile.Position(); }

    void OnUnlocked(const std::string& key) override
    {
        const SerializedSprite picture = PictureOf(key);
        if (!picture.IsNonEmpty() || !OptionManager::ShowItemDropEffect())
            return;
        _picture->SetSprite(picture);
        // One sprite serves for whatever is found, so a picture still on its way is stopped first.
        // Two routines would move and fade it against each other.
        StopRoutine(_life);
        _life = StartRoutine(Coroutine_Life(_positionOnField));
    }

private:
    // It keeps its place on the field, however the player looks around.
    void StandAt(Vec2 place) const
    {
        if (IBattleView::Present)
            _picture->GetTransform().SetPosition(IBattleView::Present->FieldToInterface(place));
    }

    // The place is a copy: another decoration that breaks meanwhile doesn't move a picture already
    // showing.
    Routine Coroutine_Life(Vec2 place)
    {
        constexpr float Appearing = 0.2f, Staying = 0.75f, Fading = 0.2f; // seconds
        constexpr float Rise = 0.2f;                                      // units a second
        constexpr float Overshoot = 2.5f;
        // A routine that was stopped halfway may have left the sprite half faded.
        _picture->GetObject().SetActive(true);
        _picture->SetAlpha(1);
        for (Passage way(Time::Real, Appearing); way.GoesOn(); co_await NextFrame())
        {
            StandAt(place);
            _picture->GetTransform().SetLocalScale(
                UIEasing::Easing(UIEasingType::EaseOutBack, way, 1, 0, 1, Overshoot));
        }
        for (Passage way(Time::Real, Staying); way.GoesOn(); co_await NextFrame())
            StandAt(place);
        for (Passage way(Time::Real, Fading); way.GoesOn(); co_await NextFrame())
        {
            // In 0.2 seconds at 0.2 units a second it climbs about 0.04 units.
            place.Y += Rise * Time::Real.Delta;
            StandAt(place);
            _picture->SetAlpha(1 - way);
        }
        _picture->GetObject().SetActive(false);
    }

    Ref<Sprite> _picture;
    Vec2 _positionOnField; // where something was broken last
    Running _life;
};
COMPONENT(RuneDropEffect);
} // namespace
