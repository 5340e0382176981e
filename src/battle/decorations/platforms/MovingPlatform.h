// A block of ground or wall that slides over the field, back and forth, round and round, or when
// somebody presses a button. Its floor carries whoever stands on it; its walls push people along
// and crush them against others. One that only hides a part of the field waits for something to
// happen, and is gone.
#pragma once

#include "battle/decorations/platforms/MovingTile.h"
#include "battle/grid/TileOccupants.h"
#include "data/levels/MovingPlatformData.h"
#include "engine/audio/SoundLoop.h"
#include "engine/math/Grid.h"

class Unit;

class MovingPlatform : public Component, public IMovingPlatform
{
public:
    void Init(MovingPlatformData data); // it stands below the field

    void Activate(); // a button was pressed, or what it waited for has happened
    MovingTile* GetTile(Cell place) const
    {
        return _tiles.Contains(place) ? _tiles[place] : nullptr;
    }
    Cell FirstCell() const { return {_data.Col, _data.Row}; } // of its lower left tile
    const TilesetData& Tileset() const { return *_tileset; }
    // Whether the wall of this tile goes on at a side. What hides something joins the rock around.
    bool HasWall(const MovingTile& tile, Neighbour side) const;
    bool IsBeside(Cell cell) const; // one of its walls is, as it stands now

    const std::vector<Cell>& OverlappedTiles() const override { return _overlapped; }
    bool IsMoving() const override;
    bool IsFakeWall() const override
    {
        return _data.CoverObjectsBelow && !_data.UncoverConditions.empty();
    }
    bool WaitsForGold() const override;
    bool IsBlockingFieldTile(Cell cell) const override;
    std::vector<Vec2> WallPlaces() const override;
    TileBase* TileAt(Vec2 place) const override;

protected:
    void LateStep() override;
    StepPhase PhaseOfStep() const override { return StepPhase::Platforms; }
    void OnDestroy() override;

private:
    bool IsManual() const { return _data.IsManuallyActivated; }
    bool IsWaiting() const // for its conditions
    {
        return !_data.UncoverConditions.empty() && !_isUncovered && (IsFakeWall() || IsManual());
    }
    bool IsWall(Cell place) const;
    int LastCheckPoint() const { return static_cast<int>(_checkPoints.size()) - 1; }
    Vec2 PlaceAt(float cursor) const;
    float StepsPerSecond() const;
    void Move(float seconds);
    void Turn();
    void Rest();
    void WaitForActivation();
    void FindOverlapped();
    std::vector<Ref<Unit>> Riders() const;
    void Push(Vec2 way);
    void Crush(Vec2 way);
    void ShowDust(Vec2 way, float speed);
    void PlaySound();
    void CheckConditions();
    void CheckEndless();
    Routine Coroutine_Uncover();

    MovingPlatformData _data;
    const TilesetData* _tileset = nullptr;
    Grid<MovingTile*> _tiles;
    std::vector<Vec2> _checkPoints; // places of its lower left tile
    std::vector<Cell> _overlapped;  // by its walls, as far as one could walk there

    float _cursor = 0; // on its way, in steps
    bool _isGoingBack = false;
    float _waitingTime = 0; // seconds
    bool _isWaitingForActivation = false;
    bool _isStopped = false; // for good
    bool _isUncovered = false;
    float _dust = 0; // that is owed
    int _crushed = 0;
    float _crushTime = 0; // seconds since the first of them
    LoopingSound _rumble;
};
