/*
 * Registers the tooltip components with their fields, and builds the title that names a hotkey.
 */
#include "ui/framework/UIBase.h"

#include "data/options/KeyLabel.h"
#include "data/options/OptionManager.h"
#include "data/texts/TextManager.h"
#include "engine/scene/Template.h"

COMPONENT(UIBase, Component, TooltipObject, MobileHoverDisabled, HoverDisabled);
COMPONENT(UITooltipObject, UIBase, Title, Description, Offset, OverrideAnchor, HorizontalAnchor,
          VerticalAnchor);
COMPONENT(UITooltipHotKeyObject, UITooltipObject, GameKeyType);

std::string UITooltipHotKeyObject::GetTitle() const
{
    // Asked on each call, so a changed key shows in the next title. Without a key the brackets are
    // left out.
    const KeyCode key = OptionManager::GetKeyCode(GameKeyType, 0);
    return TextManager::GetText(Title) + (key == KeyCode::None ? "" : " (" + KeyLabel(key) + ")");
}
