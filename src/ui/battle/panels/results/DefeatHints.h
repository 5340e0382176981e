// Tells somebody who has just lost what lost the battle, what to do about it, and what he owns but
// doesn't use. It names only what can be opened today.
#pragma once

#include "engine/scene/Component.h"

#include <string>
#include <vector>

class DefeatCauses;
class SlicedSprite;
class Sprite;
class TextMesh;
class TopRankers;
class UILayoutGroup;
class UserProfile;

class DefeatHints : public Component
{
public:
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
    void TellCause();
    void Show();

    Ref<SlicedSprite> _window, _inset;
    Ref<Object> _top, _bottom;
    Ref<Sprite> _sign; // of the cause; beside it what happened, below it what to do
    Ref<TextMesh> _cause, _tipText;
    Ref<Object> _before; // heading and list; without hints they aren't there
    Ref<UILayoutGroup> _rows;
    Ref<TopRankers> _rankers;
    std::vector<Hint> _hints;
    Ref<DefeatCauses> _causes;
    bool _wasCovered = false; // by a window, in which he may have followed one
};
