// Helps somebody who has just lost: a tip, and what he owns but doesn't use. It names only what can
// be opened today.
#pragma once

#include "battle/BattleScreen.h"
#include "engine/scene/Component.h"

#include <map>
#include <string>
#include <vector>

class SlicedSprite;
class TextMesh;
class TopRankers;
class UILayoutGroup;
class UserProfile;

class DefeatHints : public Component, public BattleScreen
{
public:
    void OnEnemyEntered(Unit& who) override;
    void Fill();

    struct Hint
    {
        std::string Icon, Text;
        bool operator==(const Hint&) const = default;
    };
    static std::vector<Hint> Of(const UserProfile& profile, const std::string& stage);

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void Update() override;

private:
    std::string TipForLoser() const;
    void Show();

    Ref<SlicedSprite> _window, _inset;
    Ref<Object> _top, _bottom;
    Ref<TextMesh> _tipText;
    Ref<Object> _before; // heading and list; without hints they aren't there
    Ref<UILayoutGroup> _rows;
    Ref<TopRankers> _rankers;
    std::vector<Hint> _hints;
    bool _wasCovered = false;               // by a window, in which he may have followed one
    std::map<std::string, int> _missedTips; // how many got through whom each would have stopped
};
