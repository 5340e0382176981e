// The runes for a stage, before its battle: they make it harder, and its victory worth more. From
// here the player goes on to the battle, or back to whoever has opened it.
#pragma once

#include "data/types/ProgressTypes.h"
#include "engine/core/Event.h"
#include "meta/runes/RuneChoice.h"
#include "ui/framework/UIWindow.h"

#include <optional>

class RuneBoard;
class Sprite;
class TextMesh;
class UIButton;
class UICounter;
class UILayoutGroup;

class RuneSelectionWindow : public UIWindow
{
public:
    void Open(const StageData& stage);
    Event<> WentBack;

    bool TryHandleBack() override;

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;
    void OnShowFinished() override;

private:
    void Connect();
    void OnClickRune(DifficultyType rune, bool isRaised);
    void OnClickResetButton();
    void OnClickCheckButton();
    void OnChanged(bool hasChanged);
    void Refresh(bool isNew);
    void ShowEffects();
    void Explain(DifficultyType rune);
    std::string NoteOn(DifficultyType rune) const;

    // Given by the template.
    Ref<RuneBoard> _board;
    Ref<TextMesh> _stageName, _best;
    Ref<UICounter> _learnt, _fragments;
    Ref<UILayoutGroup> _effects;
    Ref<Sprite> _picture;
    Ref<TextMesh> _name, _pays, _text, _note;
    Ref<UIButton> _backButton, _resetButton, _checkButton;

    std::optional<RuneChoice> _choice;
    DifficultyType _explained = DifficultyType::Count;
};
