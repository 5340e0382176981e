// The title: five slots to play in, and the ways from there into the game. A battle fights itself
// behind it.
#pragma once

#include "data/GameConstants.h"
#include "engine/scene/Single.h"
#include "profile/UserProfile.h"

#include <array>
#include <functional>

class CloudImportWindow;
class TextMesh;
class TitleNewGameSubMenu;
class UIButton;
class UILayoutGroup;
class UIWindow;

class TitleManager : public Component, public Single<TitleManager>
{
public:
    int CurrentSlotIndex() const { return _currentSlotIndex; }
    const UserProfile::SlotInfo& CurrentSlotInfo() const;

    static bool IsRoguelikeUnlocked(); // in the slot whose profile the title has
    bool HasRoguelikeSaveData() const; // a run that can go on

    // The ways out; the first one that is taken counts.
    void GoToStage(); // on with the campaign, or into the first battle
    void GoToRoguelike(std::string kitIndex, int ascension); // no kit: on with the saved run
    void AskForNewGame();                                    // then all in the slot is forgotten
    void Restore() { Leave("DataRecover"); }                 // the slot can't be read

    static void Describe(Fields& field);

protected:
    void Awake() override { Claim(*this); }
    void Start() override;
    void Update() override;

private:
    void Connect(UIButton& button, std::function<void()> action);
    void WarnOfSecondGame(); // that saves where this one does
    void ReadSlots();
    void Select(int slot);
    void ShowSlots();
    void ShowSlot(const UserProfile::SlotInfo& info);
    void OnClickContinue();
    void OpenContinueSubmenu();
    void OnClickNewGame();
    TitleNewGameSubMenu& NewGameSubmenu();
    void OnClickQuitGame();
    void Leave(std::string_view scene);
    bool OpenSlot(); // false: the recovery takes over

    Ref<UIButton> _continueButton, _newGameButton, _restoreButton, _optionsButton, _creditsButton,
        _quitButton, _cloudButton;
    Ref<UILayoutGroup> _slots;
    Ref<Object> _windows; // above all

    std::array<UserProfile::SlotInfo, GameConstants::MaxSlotCount> _slotInfos;
    std::array<const StageData*, GameConstants::MaxSlotCount> _nextStages{};
    std::array<bool, GameConstants::MaxSlotCount> _haveRuns{}, // that can go on
        _areNewToRuns{};                                       // which are open to them by now
    int _currentSlotIndex = 0;
    Ref<UIWindow> _options, _continueSubmenu;
    Ref<TitleNewGameSubMenu> _newGameSubmenu;
    Ref<CloudImportWindow> _copies;
};
