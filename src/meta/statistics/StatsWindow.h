// A life in numbers: battles, and what each kind of trap has done.
#pragma once

#include "ui/framework/UIWindow.h"

#include <string>
#include <vector>

class UILayoutGroup;
class UIStack;

class StatsWindow : public UIWindow
{
public:
    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;

private:
    Ref<UILayoutGroup> _blocks; // each has a row of two cards
    Ref<UIStack> _stack;
};
