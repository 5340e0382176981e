// What the panel at the top of the screen tells about the thing under the pointer.
#pragma once

#include <string>

class ITopPanelDisplayable
{
public:
    virtual bool IsTopPanelDisplayable() const = 0;
    virtual std::string GetTopPanelNameString() const = 0;
    virtual std::string GetTopPanelLevelString() const { return {}; }

    virtual bool GetTopPanelStatTextVisible() const { return false; }
    virtual std::string GetTopPanelStat1String() const { return {}; }
    virtual std::string GetTopPanelStat2String() const { return {}; }

    // The bar shows hit points, or how far something has come.
    virtual bool GetTopPanelProgressBarVisible() const { return false; }
    virtual std::string GetTopPanelCooldownString() const { return {}; }
    virtual float GetTopPanelCooldownProgress() const { return 1; } // 0 ... 1

protected:
    virtual ~ITopPanelDisplayable() = default;
};
