#include "ui/framework/UIBase.h"

#include "data/texts/TextManager.h"
#include "engine/scene/Template.h"

COMPONENT(UIBase, Component, TooltipObject, MobileHoverDisabled, HoverDisabled);
COMPONENT(UITooltipObject, UIBase, Title, Description, Offset, OverrideAnchor, HorizontalAnchor,
          VerticalAnchor);
COMPONENT(UITooltipHotKeyObject, UITooltipObject, TooltipIndex);

std::string UITooltipHotKeyObject::GetTitle() const { return TextManager::GetText(Title); }
