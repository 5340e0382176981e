#include "battle/units/heroes/Familiar.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/ui/UIItem.h"
#include "ui/battle/BattlePanel.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/companions/FamiliarMenu.h"

// The familiar's face beside the belt: a press calls for it.
class FamiliarButton : public BattlePanel
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;
    void LateUpdate() override;

private:
    Ref<UIItem> _button;
    Ref<Sprite> _face;
};

COMPONENT(FamiliarButton, Component, _button, _face);

void FamiliarButton::Start()
{
    _button->Clicked.Add(this, [] { GameUIManager::Panel<FamiliarMenu>()->Show(); });
}

// In the dark as long as it is caged.
void FamiliarButton::LateUpdate()
{
    constexpr Color Caged = {0.35f, 0.35f, 0.4f, 1};
    const Familiar* familiar = Familiar::Instance();
    _face->SetColor(familiar && familiar->IsOn() ? Color() : Caged);
}
