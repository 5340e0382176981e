// Marks something on the screen that can be explained, and says which object does so. The tooltips
// find it under the pointer.
#pragma once

#include "data/options/KeySettingData.h"
#include "engine/core/Enum.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <any>
#include <functional>

ENUM(TooltipHorizontalAnchorType, Left, Center, Right);
ENUM(TooltipVerticalAnchorType, Top, Middle, Bottom);

class UIBase : public Component
{
public:
    Ref<Component> TooltipObject;     // its kind chooses the tooltip
    std::any TooltipData;             // whatever that kind wants to know besides
    Ref<Object> Caption;              // which hangs elsewhere, and no tooltip may cover
    bool MobileHoverDisabled = false; // it is explained only while its button is held
    bool HoverDisabled = false;       // not at all

    bool CanShowTooltip() const { return static_cast<bool>(TooltipObject); }

    static void Describe(Fields& field);
};

// One that brings its own words.
class UITooltipObject : public UIBase
{
public:
    std::string Title, Description; // keys or plain texts
    Vec2 Offset = {0, 0.2f};        // units
    bool OverrideAnchor = false;    // else the tooltip stands above, in the middle
    TooltipHorizontalAnchorType HorizontalAnchor = TooltipHorizontalAnchorType::Center;
    TooltipVerticalAnchorType VerticalAnchor = TooltipVerticalAnchorType::Bottom;
    std::function<std::string()> DescriptionProvider; // goes before the description

    virtual std::string GetTitle() const { return Title; }
    virtual std::string GetDescription() const
    {
        return DescriptionProvider ? DescriptionProvider() : Description;
    }

    static void Describe(Fields& field);

protected:
    void Awake() override { TooltipObject = this; }
};

// One that names the key that does the same.
class UITooltipHotKeyObject : public UITooltipObject
{
public:
    ::GameKeyType GameKeyType = GameKeyType::None;

    std::string GetTitle() const override;
    static void Describe(Fields& field);
};
