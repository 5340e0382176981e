/*
 * A block that lets out a batch of units when its hit points are gone. Init turns the record into
 * a level bonus and, for a later wave, an opening condition; Update watches that condition and
 * empties the hit points when it is met. Destruction by blows and by the wave therefore share one
 * end, DestroyDecoration, whose routine crumbles, spawns and finally falls.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/decorations/Decoration_Block.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/units/Units.h"
#include "data/DataManager.h"
#include "data/levels/InGameEventData.h"
#include "data/texts/TextManager.h"
#include "data/units/EnemyData.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

// Holds a troop that comes out when it breaks, or when its wave has come.
class Decoration_Tomb : public Decoration_Block
{
public:
    static void Describe(Fields& field) { Decoration_Block::Describe(field); }

    void Init(Tile* tile, DecorationData data) override
    {
        Decoration_Block::Init(tile, std::move(data));
        // FloatProperty counts levels from 1, _level from 0. A value of 3 gives _level 2 and
        // doubles the hit points (1 + 0.5 * 2); 1 or less adds nothing.
        _level = std::max(0, static_cast<int>(std::nearbyint(Data().FloatProperty)) - 1);
        _maxHP *= 1 + 0.5f * static_cast<float>(_level);
        // The wave is kept one lower than in the record: IntProperty 5 becomes Value 4, and the
        // tooltip adds the 1 back. With 1 or less no condition is set here.
        if (Data().IntProperty > 1)
        {
            _opening.EventCondition = InGameEventData::EventConditionType::Wave;
            _opening.Value = Data().IntProperty - 1;
        }
    }

    void OnHPChanged(float currentHP, float lastHP) override
    {
        // The base makes the same test, but sound and fragments come before its call and would
        // otherwise play for a tomb already broken.
        if (lastHP <= 0)
            return;
        Sound::Play("rune_putdown", Center());
        EffectManager::SpawnStoneFragments(Center(), 1, 2.5f, false);
        Decoration_Block::OnHPChanged(currentHP, lastHP);
    }

    std::string GetTopPanelStat1String() const override
    {
        const EnemyData* data = DataManager::GetEnemyData(Data().UnitType);
        std::string text = TextManager::GetText(_desc);
        if (data)
            text += fmt::format("\n\n^CFFFFFFFF{} {} {} ^C888888FFx^CFFFFFFFF {}",
                                TextManager::GetLocalizedText("@UI_Level"), UnitLevel(),
                                TextManager::GetText(data->Name[0]), Data().SpawnerUnitCount);
        if (_opening.Value >= 1)
            text += "\n\n^CFF3333FF" +
                    TextManager::Format("@Tooltip_Tomb_DestructionOnWave", _opening.Value + 1);
        return text;
    }

protected:
    void Update() override
    {
        Decoration_Block::Update();
        if (IsDead() || _opening.Value < 1 || !GameManager::Instance())
            return;
        const InGameEventSource& battle = GameManager::Conditions();
        if (_opening.Check(battle))
            return _proxyHittableObject->SetHP(0);
        // One wave before, it begins to tremble.
        constexpr float BlinkInterval = 3; // seconds
        // The timer runs down only while the warning holds, because the second test is skipped
        // otherwise. It starts at 3, so the first tremble comes about three seconds into the
        // warning.
        if (!_opening.CheckForWarning(battle) || (_untilBlink -= Time::Game.Delta) > 0)
            return;
        _untilBlink = BlinkInterval;
        ShowDamagingEffect(1);
        ShowDamageFlash();
    }

    void DestroyDecoration() override { StartRoutine(Coroutine_Spawn()); }

private:
    int UnitLevel() const
    {
        return std::max(Field::Instance()->GetFieldData().EnemyBaseLevel, 1) + _level;
    }

    Routine Coroutine_Spawn()
    {
        Sound::Play("boulder_smash", Center());
        Sound::Play("warcry", Center());
        const float interval = std::max(Data().SpawnerInterval, 0.1f);
        // The wait comes before each unit: three units at an interval of 2 appear after about 2, 4
        // and 6 seconds. A count of 0 still gives one unit.
        for (int left = std::max(Data().SpawnerUnitCount, 1); left > 0; --left)
        {
            co_await Coroutine_Crumble(interval, 0.66f);
            // Asked anew after each wait, since the battle may have ended meanwhile. The break
            // skips the remaining units, but the tomb still crumbles and falls.
            const GameManager* manager = GameManager::Instance();
            if (manager && manager->IsOver())
                break;
            Unit* unit = Units::Spawn(Data().UnitType, Center(), Data().SpawnerRouteIndex);
            if (unit)
                unit->IsRewarded = false;
        }
        co_await Coroutine_Crumble(3, 0.2f);
        Fall();
    }

    int _level = 0;
    InGameEventData _opening;
    float _untilBlink = 3; // seconds
};
COMPONENT(Decoration_Tomb);
