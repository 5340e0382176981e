// How a run begins: one of the kits, and how hard it is to be. Pointing at a kit tells what is in
// it, pressing it begins.
#pragma once

#include "engine/core/Event.h"
#include "ui/framework/UIWindow.h"

class ItemSlot;
class RoguelikeRunHistoryWindow;
class Sprite;
class TextMesh;
class UIButton;
class UIChooser;
class UILayoutGroup;
class UITooltipObject;
struct RoguelikeKitData;

class KitSelectionWindow : public UIWindow
{
public:
    void Show(int slotIndex); // whose runs are told

    Event<const std::string&, int> Chosen; // a kit and an ascension

    inline static bool IsWanted = false; // as soon as the title is there, for another run

    static std::string GetAscensionEffectsText(int level);
    static int MaxAscension(); // that the player may choose

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;

private:
    void Tell(const RoguelikeKitData& kit);
    void SetAscensionLevel(int level);
    int BestScore() const;

    // Given by the template
    Ref<UILayoutGroup> _kits;
    Ref<UIChooser> _ascension;
    Ref<UITooltipObject> _ascensionWords;
    Ref<UIButton> _historyButton, _backButton;
    Ref<Sprite> _icon; // of the kit that is told
    Ref<TextMesh> _name, _desc, _gold, _life, _anima, _traps, _relicName, _relicText,
        _bestAscension, _bestScore;
    Ref<ItemSlot> _relic;

    int _slotIndex = -1, _selectedAscensionLevel = 0;
    Ref<RoguelikeRunHistoryWindow> _history;
};
