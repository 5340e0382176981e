// What a conqueror's points go into, and out of again: a point for each level, at any time.
#pragma once

#include "ui/framework/UpgradePage.h"

class UILayoutGroup;
class UIRow;
struct ConquerorSkillData;

class ConquerorSkillWindow : public UpgradePage
{
public:
    void Show() override;
    void Reset() override;
    PurseText Purse() const override;
    bool IsOffered() const override; // to conquerors
    bool IsNew() const override;
    bool IsDirty() const override { return _isDirty; }

    void AddSkillLevel(const std::string& skill, int amount); // as far as points and limit reach

    static void Describe(Fields& field);

private:
    void OnChanged();
    void Refresh();
    static void ShowSkill(UIRow& row, const ConquerorSkillData& skill);

    Ref<UILayoutGroup> _skills;
    Ref<Object> _origin; // of the points
    bool _isDirty = false;
};
