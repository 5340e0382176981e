// The lessons that are taught in battles: how to build and begin in the first one, what barricades
// are good for in the second. Each step is set up here, with what it waits for; their order is the
// tutorial's affair.
#pragma once

#include "ui/battle/BattlePanel.h"
#include "ui/tutorial/TutorialManager.h"

class BattleLesson : public BattlePanel
{
public:
    void OnPhaseChanged(BattleState state) override;
    void OnTrapBuilt(Trap& trap) override;
    bool IsTeachingToBuild() const override;

    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override { ShowWhatIsTaught(); }

private:
    void Begin();
    void SetUp(TutorialType type);
    void TakeDown(TutorialType step);
    void OnSkipped();

    TutorialStep StepOf(TutorialType type);
    TutorialStep Speak(std::string_view lines, float delay, std::optional<Vec2> place = {},
                       bool isSkippable = true);
    TutorialStep LeadTo(Cell cell);
    TutorialHighlight::Places PlacesBeforeTheBell();

    void ShowWhatIsTaught();
    void AskWhetherToTeach();
    void OfferBarricades();
    void ReserveBarricades();
    void AskAboutBarricades();
    void GiveBarricadesBack();
    const TileBase* Waiting() const;
    void LookAtGoodPlaces() const;
    void LookAtLongWay() const;
    void LookAtGap() const;

    std::vector<Cell> _walls, _floors, _gaps; // where the lessons let the player build
    Cell _aside;                              // where the familiar waits meanwhile

    Ref<TutorialManager> _tutorial;
    Ref<const TileBase> _advised; // to build on, before the bell
    std::vector<float> _shown;    // of each panel that has to wait for its turn: 1, it is all there
    bool _isDone = false;         // what the step waited for has happened
    int _takenBarricades = 0;     // free ones, as long as nobody knows what they are for
};
