// Every stage that the player may enter, also those that are won.
#pragma once

#include "ui/framework/UIWindow.h"

class UILayoutGroup;
struct StageData;

class StageList : public UIWindow
{
public:
    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;

private:
    void Play(std::size_t index);

    Ref<UILayoutGroup> _rows;
    std::vector<const StageData*> _stages;
};
