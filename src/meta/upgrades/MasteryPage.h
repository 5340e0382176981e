// The mastery of traps: all of them in a grid, and what the chosen one has learnt, may learn and
// would gain from it. In its place stand what heroes learn, or the builds that the player keeps.
// Whatever is bought or picked is saved at once.
#pragma once

#include "data/types/ProgressTypes.h"
#include "data/types/TrapTypes.h"
#include "ui/framework/UpgradePage.h"

#include <string>
#include <vector>

class AvailableTrapButton;
class BuildSwitcherPanel;
class HeroSelectFlyout;
class HeroUpgradeWindow;
struct CharmData;
class TextMesh;
class TierCover;
class UIButton;
class UILayoutGroup;
class UIProgressBar;
class VideoPlayer;

class MasteryPage : public UpgradePage
{
public:
    void Show() override;
    void Reset() override;            // asks first
    PurseText Purse() const override; // gems, or soul fragments for heroes
    bool IsDirty() const override { return _isDirty; }
    bool TryHandleBack() override;
    void Refresh();
    TrapType CurrentTrapType() const { return _currentTrapType; }

    void OnClickTrapButton(TrapType type); // a second click buys
    void OnClickPlusButton();
    void OnClickMinusButton();
    void OnRightClickTrapButton(TrapType type); // gives back
    void OnClickHeroSelectTile();
    void OnClickHeroUpgradeButton(HeroSkillOwnerType owner);
    void OnClickBuildButton(); // the presets, or no longer

    static std::string GetCharmUnlockText(const CharmData& charm); // where it comes from

    static void Describe(Fields& field);

private:
    void Connect();
    static void PlaceButtons(UIButton& first, UIButton& other, bool areBoth);
    void ShowBeside(const Component* panel); // none: the chosen trap
    void OnBuildChanged();
    void SelectTrap(TrapType type);
    void Commit();
    void RevealTiers(int highestBefore);
    Routine Coroutine_ExplainTraits();
    Routine Coroutine_FillGauges(float from, float to);
    void OnClickTrapUnlockButton();
    void OnClickTrapUnlockOK();
    void OnTraitSelectButtonClicked(int tier, int index);
    void OnCharmSlotClicked(int index);
    void ExplainLocked();
    void Explain(const std::string& title, const std::string& text);
    void ExplainCharm(int index);
    void ShowGrid();
    void ShowHeroTile(AvailableTrapButton& tile);
    void ShowNumbers(bool isUnlocked);
    void ShowTraits(bool isUnlocked);
    void ShowGauges(float level);
    void ShowCharms(bool isUnlocked);

    // Given by the template.
    Ref<UILayoutGroup> _trapButtons, _charmButtons;
    std::vector<Ref<UILayoutGroup>> _tiers; // of traits
    std::vector<Ref<UIProgressBar>> _gauges;
    std::vector<Ref<TierCover>> _covers;
    Ref<VideoPlayer> _film; // its screen is there only with it
    Ref<TextMesh> _title, _price, _labels, _numbers, _level, _explainedTitle, _explanation;
    Ref<UIButton> _plusButton, _minusButton, _unlockButton, _resetButton, _presetsButton,
        _doneButton, _discardButton;
    Ref<Object> _detail;
    Ref<HeroUpgradeWindow> _heroes;
    Ref<HeroSelectFlyout> _flyout;
    Ref<BuildSwitcherPanel> _presets;

    std::vector<TrapType> _orderedAvailableTraps;
    TrapType _currentTrapType = TrapType::Count;
    std::optional<double> _chosenAt; // by a click; real time
    HeroSkillOwnerType _currentHeroSkillOwnerType = HeroSkillOwnerType::Count; // then a trap is
    bool _isInitialized = false;
    bool _isDirty = false;
    float _shownLevel = 0; // by the gauges
    Running _filling;
};
