// The three trees of skills that are bought with skill points. A click learns, a right click takes
// back: five levels with Shift, as far as possible with Control.
#pragma once

#include "data/types/ProgressTypes.h"
#include "ui/framework/UIWindow.h"

class ItemCard;
class TextMesh;
class UIButton;
class UILayoutGroup;
class UILinks;
class UITabs;

class SkillTreeWindow : public UIWindow
{
public:
    void AddSkillLevel(SkillType type, int amount); // as far as the rules allow
    static bool IsSkillLevelDownAvailable(SkillType type);
    void ResetTree(); // the one that is shown

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;

private:
    void OnSkillLevelUpdated();
    void Refresh();
    void Explain(SkillType type);

    Ref<UITabs> _trees;
    Ref<UILayoutGroup> _skills;
    Ref<UILinks> _links;
    Ref<ItemCard> _card;
    Ref<TextMesh> _remainingSkillPointText;
    Ref<UIButton> _resetButton, _doneButton;

    SkillTreeType _currentTree = SkillTreeType::Brute;
    SkillType _explained = SkillType::Brute_1;
};
