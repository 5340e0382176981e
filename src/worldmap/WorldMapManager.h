// The campaign's map. Every battle leads here, and from here the next one begins.
#pragma once

#include "engine/scene/Single.h"

class DifficultyManager;
class StageListWindow;
class UIItem;
class UILayoutGroup;
class WorldMapBoard;
class ShopVisit;
class WorldMapTileHand;
struct StageData;

class WorldMapManager : public Component, public Single<WorldMapManager>
{
public:
    static void Describe(Fields& field);

protected:
    void Awake() override { Claim(*this); }
    void Start() override;
    void Update() override;

private:
    void Enter(const StageData& stage);
    void EnterPlaced(const StageData& stage); // that stands on the board
    void ShowStages();
    void GoToTitle();

    Ref<WorldMapBoard> _board;
    Ref<WorldMapTileHand> _hand;
    Ref<UILayoutGroup> _stages; // a row for each that may be entered and has no tower yet
    Ref<UIItem> _backButton;
    Ref<DifficultyManager> _stageWindow;
    Ref<ShopVisit> _shop;
    Ref<StageListWindow> _list;
    Ref<UIItem> _listButton;
};
