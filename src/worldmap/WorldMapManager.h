// The campaign's map. Every battle leads here, and from here the next one begins. It tells first
// what the last one has brought; all of that is the player's before it is shown. A run has a map of
// its own kind.
#pragma once

#include "engine/scene/Single.h"
#include "profile/world/WorldMapRecords.h"

class StageWindow;
class MapLesson;
class MenuBar;
class RuneSelectionWindow;
class SoulFragmentFlight;
class WindowButton;
class WorldMapBoard;
class WorldMapBottomBar;
class WorldMapButton;
class WorldMapTileHand;
struct StageData;

class WorldMapManager : public Component, public Single<WorldMapManager>
{
public:
    // What a second click on its tower does.
    void Choose(const StageData& stage);

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void Start() override;
    void Update() override;

    // The player has to wait as long as it lives.
    class Hold
    {
    public:
        explicit Hold(WorldMapManager& map);
        Hold(const Hold&) = delete;
        Hold& operator=(const Hold&) = delete;
        ~Hold();

    private:
        Ref<Object> _cover;
    };

    virtual std::string_view MusicOfMap() const { return "WorldMap"; }
    virtual std::string LastStage() const; // that was played
    virtual Routine Coroutine_Visit();
    virtual void OnChosen(const WorldMapButton& tower);
    void OpenMap(); // lays out all that the player has
    Routine Coroutine_FlySoulFragments();
    Routine Coroutine_ShowUnspentAscensionUpgrades(); // once the player has nothing else in hand

    // Given by the scene
    Ref<WorldMapBoard> _board;
    Ref<WorldMapTileHand> _hand;
    Ref<WorldMapBottomBar> _bottomBar;
    Ref<MenuBar> _menuBar;
    Ref<StageWindow> _stageWindow;
    Ref<MapLesson> _lesson;

private:
    Routine Coroutine_ShowExperience();
    Routine Coroutine_ShowWonCards();
    void ChooseRunes(const StageData& stage); // over the stage's window, and back to it
    void TellOfOldMap();                      // that was laid anew
    void AskForReview();
    void FlyGems(const WorldMapTileItem& spell, Vec2 from); // if it has brought some
    Vec2 PlaceOfLastBattle() const;                         // on the interface
    void Refresh(); // the bars, after whatever may have changed them

    Ref<WindowButton> _encyclopedia;
    Ref<SoulFragmentFlight> _soulFragments, _gems;
    Ref<Object> _cover;              // takes all clicks that aren't for what is told
    Ref<RuneSelectionWindow> _runes; // once it was wanted

    bool _areFragmentsFlying = false;
    bool _wasCovered = false; // by a window, or by what is told
};
