// A stage of a run in a line: how it went, and what it brought.
#pragma once

#include "engine/scene/Component.h"
#include "profile/run/RoguelikeStageInfo.h"

class Sprite;
class TextMesh;
class UILayoutGroup;

class RunStageRow : public Component
{
public:
    void Show(const RoguelikeStageInfo& stage);

    static void Describe(Fields& field);

private:
    static std::string WhyLost(const RoguelikeStageInfo& stage);

    // Given by the template
    Ref<TextMesh> _number, _name, _exp, _soulFragments, _reason;
    std::vector<Ref<Sprite>> _gems;
    Ref<Object> _won; // all that only a victory brings
    Ref<UILayoutGroup> _runes;
};
