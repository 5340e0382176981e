/*
 * Gives either side a stronghold to defend and makes the player's one a shop. Init sets its
 * health, marks its tile as the goal of a march and prepares a time of next sale for each ware of
 * the level. A choice is an index into ManualSpawnItems and into _nextSales alike, so both must
 * keep the same length and order. Hand closes a sale: it starts the wait that IsReady checks and
 * sends the fighter off.
 */
#include "battle/control/Battle.h"
#include "battle/control/economy/ISeller.h"
#include "battle/decorations/ConqueredLand.h"
#include "battle/decorations/barriers/Decoration_Destroyable.h"
#include "battle/grid/Field.h"
#include "battle/units/Units.h"
#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/units/EnemyData.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"

// A stronghold of one of both sides. Creatures march from one to the other, and the player's sells
// him fighters; whoever loses his last one has lost the battle.
class Decoration_Building : public Decoration_Destroyable, public ISeller
{
public:
    static void Describe(Fields& field);
    void Init(Tile* tile, DecorationData data) override;

    bool IsActivated() const override { return !IsDead(); }
    // Before the first wave nobody defends it, and boulders can be rolled for hours.
    bool CanBeDamaged() const override { return Battle::IsRunning(); }

    // The level lists whom it sells.
    int WareCount() const override
    {
        // The times exist for both sides, so the side and its health decide here whether there is
        // a shop at all.
        return IsOurs() && !IsDead() ? static_cast<int>(_nextSales.size()) : 0;
    }
    Ware WareOf(int choice) const override;
    int PriceOf(int choice) const override;
    bool IsReady(int choice) const override
    {
        // The index is not checked, so ask only for choices below WareCount. The times begin at
        // zero, which makes a ware ready from the start.
        return Time::Game.Now >= _nextSales[static_cast<std::size_t>(choice)];
    }
    bool IsUnitForSale(int) const override { return true; }
    void Hand(int choice) override;
    Vec2 PlaceOfSale() const override { return Position(); }
    std::string GetTopPanelStat1String() const override;

protected:
    void Update() override;
    void OnHit() override;
    void DestroyDecoration() override;

private:
    bool IsOurs() const { return _proxyHittableObject->Side() == SideType::Player; }

    Ref<Animator> _animator;
    Ref<Object> _marks;
    float _range = 1.5f; // units
    ConqueredLand _land;
    std::vector<double> _nextSales; // by choice, in game time
};

COMPONENT(Decoration_Building, Decoration_Destroyable, _animator, _marks, _range);

static constexpr int OurFinish = PathfindingManager::SPECIAL_BUILDING,
                     TheirFinish = PathfindingManager::SPECIAL_BUILDING + 1;

void Decoration_Building::Init(Tile* tile, DecorationData data)
{
    constexpr Color Ours = {0, 1, 0, 0.25f};
    // Zero or less keeps the health of the template. This has to come before the base's Init,
    // which takes the data away and should find the final value.
    if (data.IntProperty > 0)
        _maxHP = static_cast<float>(data.IntProperty);
    Decoration_Destroyable::Init(tile, std::move(data));
    tile->SetFinishPointID(IsOurs() ? OurFinish : TheirFinish);
    _nextSales.resize(Field::Instance()->GetFieldData().ManualSpawnItems.size());
    if (!IsOurs())
        return;
    tile->SetFinishPoint(true);
    _land.Mark(*_marks, *tile, _range, Ours);
    _land.Conquer(Ours);
}

void Decoration_Building::Update()
{
    Decoration_Destroyable::Update();
    // Either one shows its land under the cursor; the player's also does so while he is building.
    _land.Show(IsPointedAt() || (IsOurs() && Battle::Ask(&BattleScreen::IsPlayerBuilding)));
}

void Decoration_Building::OnHit()
{
    Sound::Play("doorhit", Position());
    ShowSplinters();
    if (IsOurs())
        CallForHelp();
}

void Decoration_Building::DestroyDecoration()
{
    ShowRubble();
    _land.Show(false);
    // Ours is 0 and theirs is 1, in the same order as the two finish points. The object itself is
    // not destroyed here and stays behind as a ruin.
    Field::Instance()->RemoveBuildingTile(IsOurs() ? 0 : 1, *InstalledTile());
    _animator->Play("Dead");
}

std::string Decoration_Building::GetTopPanelStat1String() const
{
    const std::string text = TextManager::GetText(_desc);
    return WareCount() > 0
               ? text + "\n" + TextManager::GetLocalizedText("@UI_Decoration_Building_Sells")
               : text;
}

ISeller::Ware Decoration_Building::WareOf(int choice) const
{
    const UnitType type =
        Field::Instance()->GetFieldData().ManualSpawnItems[static_cast<std::size_t>(choice)].Type;
    const EnemyData* data = DataManager::GetEnemyData(type);
    // A type without data still gets its picture, with empty texts.
    return {fmt::format("UI/head_{}", NameOf(type)),
            data ? TextManager::GetText(data->Name[0]) : std::string(),
            data ? TextManager::GetText(data->Desc) : std::string()};
}

int Decoration_Building::PriceOf(int choice) const
{
    const auto& items = Field::Instance()->GetFieldData().ManualSpawnItems;
    const auto index = static_cast<std::size_t>(choice);
    // -1 means not for sale: the other side's, a fallen one, or an index outside the list. With
    // three items, choices 0 to 2 have a price and 3 has none.
    return IsOurs() && !IsDead() && choice >= 0 && index < items.size() ? items[index].Price : -1;
}

void Decoration_Building::Hand(int choice)
{
    constexpr Vec2 Beside = {0.24f, 0};
    const auto index = static_cast<std::size_t>(choice);
    const ManualSpawnItem& item = Field::Instance()->GetFieldData().ManualSpawnItems[index];
    // Sold at 40 with a cooldown of 15, it is ready again at 55. Neither price nor readiness is
    // looked at here, so the caller has to ask for both first.
    _nextSales[index] = Time::Game.Now + static_cast<double>(item.Cooldown);
    Units::Spawn(item.Type, PlaceBeside(Position() + Beside), TheirFinish);
}
