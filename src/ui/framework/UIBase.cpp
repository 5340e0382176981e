#include "ui/framework/UIBase.h"

#include "data/texts/TextManager.h"
#include "engine/scene/Template.h"

COMPONENT(UIBase);
COMPONENT(UITooltipObject);
COMPONENT(UITooltipHotKeyObject);

void UIBase::Describe(Fields& field)
{
    field("tooltipObject", &UIBase::TooltipObject);
    field("mobileHoverDisabled", &UIBase::MobileHoverDisabled);
    field("hoverDisabled", &UIBase::HoverDisabled);
}

void UITooltipObject::Describe(Fields& field)
{
    UIBase::Describe(field);
    field("title", &UITooltipObject::Title);
    field("description", &UITooltipObject::Description);
    field("offset", &UITooltipObject::Offset);
    field("overrideAnchor", &UITooltipObject::OverrideAnchor);
    field("horizontalAnchor", &UITooltipObject::HorizontalAnchor);
    field("verticalAnchor", &UITooltipObject::VerticalAnchor);
}

void UITooltipHotKeyObject::Describe(Fields& field)
{
    UITooltipObject::Describe(field);
    field("tooltipIndex", &UITooltipHotKeyObject::TooltipIndex);
}

std::string UITooltipHotKeyObject::GetTitle() const { return TextManager::GetText(Title); }
