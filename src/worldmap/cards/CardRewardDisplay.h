// Shows cards in front of the map: all that the player gets, or several of which he takes one. They
// fly in, wait for his answer under a title, and go into his hand. Stands below that.
#pragma once

#include "ui/framework/input/IControllerWindow.h"
#include "worldmap/cards/WorldMapTileCard.h"

#include <functional>
#include <optional>

class Renderer;
class StretchedSprite;
class TextMesh;
class UIButton;
class UIPrice;

class CardRewardDisplay : public Component, public IControllerWindow
{
public:
    struct Offer
    {
        std::string Title; // or a key
        std::vector<WorldMapCard> Cards;
        Vec2 From = {}; // where they come from, on the interface
        // All that is shown is the player's already. Of a choice, the chosen one becomes his here,
        // before it flies.
        std::function<void(int)> Choose = {};
        std::optional<Vec2> To = {};         // where the chosen one goes; else into the hand
        std::optional<int> RerollPrice = {}; // in soul fragments
        bool GoesByItself = false;           // when he has seen it
    };
    // Over when they are on their way.
    Running Show(Offer offer);

    bool IsAnimating() const override { return _phase != Phase::Waiting; }
    bool TryHandleBack() override;

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void Update() override;

private:
    enum class Phase { Coming, Waiting, Going };

    void Point(int number);
    void Fade(float shown);
    Routine Coroutine_Show(Offer offer);
    Routine Coroutine_FadeIn();

    // Given by the template
    Ref<StretchedSprite> _cover;
    Ref<Object> _cards;
    Ref<TextMesh> _title;
    Ref<UIButton> _okay, _reroll;
    Ref<Object> _menu; // who is asked may leave
    Ref<UIPrice> _rerollPrice;

    std::vector<Ref<WorldMapTileCard>> _shown;
    Phase _phase = Phase::Going;
    bool _isChoice = false, _isAnswered = false, _wantsOthers = false;
    int _chosen = -1;
    float _fade = 0, _opacity = 0; // how much is seen of cover and title; of the cover at rest
};
