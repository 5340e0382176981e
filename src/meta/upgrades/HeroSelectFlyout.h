// Beside the shelf of traps: whose skills shall be shown.
#pragma once

#include "data/types/ProgressTypes.h"
#include "engine/core/Event.h"
#include "engine/scene/Component.h"

#include <vector>

class SizedSprite;
class UIItem;
class UILayoutGroup;

class HeroSelectFlyout : public Component
{
public:
    Event<HeroSkillOwnerType> Chosen;

    void Show(const std::vector<HeroSkillOwnerType>& owners, HeroSkillOwnerType current);
    void Hide();
    bool IsOpen() const;

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    Ref<SizedSprite> _frame;
    Ref<UIItem> _outside; // a click there closes it
    Ref<UILayoutGroup> _heads;
};
