// All help pages to look up again: their titles on the left, the chosen one on the right.
#pragma once

#include "profile/TutorialTypes.h"
#include "ui/framework/UpgradePage.h"

#include <vector>

class ProtipWindow;
class TextMesh;
class TutorialPage;
class UIButton;
class UILayoutGroup;

class TipsPage : public UpgradePage
{
public:
    void Show() override;
    bool IsListed(StandaloneTutorialType page) const;
    void Choose(StandaloneTutorialType page);

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    std::vector<StandaloneTutorialType> _tutorials; // in the order of the list
    Ref<UILayoutGroup> _buttons;
    Ref<TextMesh> _heading;
    Ref<TutorialPage> _page;
    Ref<UIButton> _tipsButton; // on the page that has more to tell

    std::vector<StandaloneTutorialType> _listed; // by button
    StandaloneTutorialType _chosen = StandaloneTutorialType::Count;
    Ref<ProtipWindow> _tips;
};
