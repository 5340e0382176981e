// What the familiar and the heroes can learn, one skill after the other, for soul fragments. The
// first click chooses a skill, the second one buys it.
#pragma once

#include "data/types/ProgressTypes.h"
#include "engine/core/Event.h"
#include "engine/scene/Component.h"

#include <string>

class Sprite;
class TextMesh;
class UIButton;
class UILayoutGroup;
class UILinks;
class UIPrice;
struct HeroSkillData;

class HeroUpgradeWindow : public Component
{
public:
    Event<> Learnt;

    void Show(HeroSkillOwnerType owner);
    bool TryLearn(const std::string& skill);

    static std::string NameOfOwner(HeroSkillOwnerType owner);
    static std::string PictureOf(HeroSkillOwnerType owner); // of his head

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    void Choose(const std::string& skill);
    void Refresh();
    void ShowNumbers();
    void Explain(const std::string& skill);
    static std::string TextOf(const HeroSkillData& skill);
    static std::string WhyLocked(const HeroSkillData& skill);
    const std::string& Wanted() const { return _chosen.empty() ? _explained : _chosen; }

    // Given by the template.
    Ref<Sprite> _picture;
    Ref<TextMesh> _title, _labels, _numbers, _skillName, _skillLevel, _skillText;
    Ref<UILayoutGroup> _skills;
    Ref<UILinks> _links;
    Ref<UIButton> _learnButton;
    Ref<UIPrice> _price;

    HeroSkillOwnerType _owner = HeroSkillOwnerType::Familiar;
    std::string _explained, _chosen; // what he points at; what he has clicked
};
