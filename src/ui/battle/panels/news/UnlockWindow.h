// Celebrates what becomes available in the middle of a battle: a new consumable, or a second place
// for them. Confirmed, it flies to where it will be used, while the music holds its breath.
#pragma once

#include "battle/BattleScreen.h"
#include "battle/control/TimeManager.h"
#include "ui/framework/UIWindow.h"

#include <deque>
#include <set>

class Sprite;
class TextMesh;
class UIButton;

class UnlockWindow : public UIWindow, public BattleScreen
{
public:
    void OnUnlocked(const std::string& key) override;
    void UnlockConsumable(); // the button, or the back key
    bool TryHandleBack() override;
    bool HasTold(ConsumableTrapType type) const { return _told.contains(type); }

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void OnInitialize(bool isFirstTime) override;
    void OnHideFinished() override;
    void OnClickBlackCover() override { UnlockConsumable(); }
    void OnDisable() override;

private:
    void ShowNext();
    Routine Coroutine_Fly();
    Vec2 Target() const; // in the world

    Ref<Object> _icon, _words, _board;
    Ref<Sprite> _iconSprite;
    Ref<TextMesh> _title, _name, _desc;
    Ref<UIButton> _button;

    std::deque<ConsumableTrapType> _waiting; // Count: the second place
    std::set<ConsumableTrapType> _told;      // in this battle
    ConsumableTrapType _consumableType = ConsumableTrapType::Count;
    bool _isShowStarted = false; // it flies
    Vec2 _iconPlace;             // of the template
    TimeManager::Request _pause;
};
