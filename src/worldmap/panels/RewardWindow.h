// Lets the player choose one of three rewards for an objective that he has achieved. The same
// objective always offers the same three, and pays once.
#pragma once

#include "data/stages/StageMissionData.h"
#include "ui/framework/UIWindow.h"

class TextMesh;
class UIButton;
class UILayoutGroup;

class RewardWindow : public UIWindow
{
public:
    void Show(std::string stage, int mission);
    bool TryHandleBack() override; // takes what is chosen; without that, it stays

    static std::vector<StageMissionRewardData> RewardsOf(const std::string& stage, int mission);

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;
    void OnClickBlackCover() override {}

private:
    void Choose(int index);
    void Take();

    // Given by the template
    Ref<TextMesh> _mission;
    Ref<UILayoutGroup> _rows;
    Ref<UIButton> _takeButton;

    std::string _stage = "OriginDepths"; // if it is shown alone
    int _index = 0;                      // of its objective
    int _chosen = -1;
};
