// The campaign's map. Every battle leads here, and from here the next one begins. It tells first
// what the last one has brought; all of that is the player's before it is shown.
#pragma once

#include "engine/scene/Single.h"
#include "profile/world/WorldMapRecords.h"

class DifficultyManager;
class MapLesson;
class MenuBar;
class SoulFragmentFlight;
class WorldMapBoard;
class WorldMapBottomBar;
class WorldMapTileHand;
struct StageData;

class WorldMapManager : public Component, public Single<WorldMapManager>
{
public:
    static void Describe(Fields& field);

protected:
    void Awake() override;
    void Start() override;
    void Update() override;

private:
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

    Routine Coroutine_Visit();
    Routine Coroutine_ShowExperience();
    Routine Coroutine_ShowWonCards();
    Routine Coroutine_FlySoulFragments();
    void TellOfOldMap();            // that was laid anew
    Vec2 PlaceOfLastBattle() const; // on the interface
    void OnChosen(const StageData& stage);

    // Given by the scene
    Ref<WorldMapBoard> _board;
    Ref<WorldMapTileHand> _hand;
    Ref<WorldMapBottomBar> _bottomBar;
    Ref<MenuBar> _menuBar;
    Ref<MapLesson> _lesson;
    Ref<SoulFragmentFlight> _soulFragments;
    Ref<Object> _cover; // takes all clicks that aren't for what is told
    Ref<DifficultyManager> _stageWindow;
};
