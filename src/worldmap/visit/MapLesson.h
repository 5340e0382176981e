// Teaches on the map, one thing a visit: to lay a dungeon and enter it, what gems are for, and to
// lay land. The player does all of it himself. Else beginners are shown what comes next.
#pragma once

#include "engine/scene/Component.h"
#include "profile/TutorialTypes.h"
#include "ui/tutorial/TutorialManager.h"

class MenuBar;
class WorldMapBoard;
class WorldMapButton;
class WorldMapSession;
class WorldMapTileHand;
struct WorldMapTileItem;

class MapLesson : public Component
{
public:
    void TeachNext();                     // whatever can be taught now; most visits have nothing
    void ShowNext() { _hasBegun = true; } // that alone

    // A tower was chosen.
    enum class Answer { Enter, EnterAtOnce, Stay };
    Answer AnswerTo(std::string_view stage);

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void Update() override;

private:
    TutorialStep StepOf(TutorialType step);
    using Kind = bool (*)(const WorldMapTileItem&);
    TutorialHighlight::Places WhereToLay(Kind isMeant) const;
    TutorialHighlight::Places WhereToEnter() const;
    const WorldMapButton* NextTower(const WorldMapSession& session) const;

    // Given by the scene
    Ref<TutorialManager> _tutorial;
    Ref<WorldMapBoard> _board;
    Ref<WorldMapTileHand> _hand;
    Ref<MenuBar> _menu;

    bool _hasBegun = false;
    double _nextLook = 0;  // in real time
    double _toldUntil = 0; // that land comes first
};
