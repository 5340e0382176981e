// The board on which runes lie: a small one for the first four, later a large one for all. What is
// new is shown there, too: the large board when it comes, and a rune that was unlocked.
#pragma once

#include "data/types/ProgressTypes.h"
#include "engine/core/Event.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <vector>

class RuneChoice;
class RuneStone;
class SizedSprite;
class Sprite;
class TextMesh;
class UILinks;

class RuneBoard : public Component
{
public:
    Event<DifficultyType> PointedAt, Raised, Lowered;
    Event<> NewsShown;

    void Open();                            // lays them out, but for those that are new
    void Refresh(const RuneChoice& choice); // which are chosen
    void ShowNews();                        // before the player's eyes
    bool IsShowingNews() const { return static_cast<bool>(_showing); }
    void GoOn() { _isSeen = true; } // the player has seen enough

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    void FindNews();
    void LayOut(bool isLarge);
    RuneStone& StoneOf(DifficultyType rune) const;
    Routine Coroutine_ShowNews();
    Routine Coroutine_BringLargeBoard();
    Routine Coroutine_Move(Ref<RuneStone> stone, Vec2 home);
    Routine Coroutine_ShowNewRune();
    Wait Rest(double seconds) const;
    void Settle(const Transform& place); // with dust

    // Given by the template.
    Ref<SizedSprite> _frame;
    Ref<UILinks> _links;
    Ref<Object> _veil;    // over all of it while something new is shown
    Ref<Object> _newRune; // in large
    Ref<Sprite> _newPicture;
    Ref<Object> _newWords;
    Ref<TextMesh> _newName, _newText;

    std::vector<Ref<RuneStone>> _stones; // in the order of GameConstants::AllRunes
    bool _isLarge = false, _isLargeNew = false;
    DifficultyType _unlocked = DifficultyType::Count; // since the last time
    bool _isSeen = false;
    Vec2 _rest; // where the window stands when nothing that falls into its place shakes it
    Running _showing;
};
