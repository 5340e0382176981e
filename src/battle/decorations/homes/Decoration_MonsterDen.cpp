/*
 * Counts game time during a running battle and releases a unit whenever the interval is over. The
 * sale side changes what this release uses: WareOf and PriceOf describe the next lesson of a line,
 * and Hand applies it to the interval, the health or the damage. A lesson in health or damage
 * reaches only units released afterwards, since Update hands the values over at the spawn.
 */
#include "battle/control/GameManager.h"
#include "battle/control/economy/ISeller.h"
#include "battle/decorations/Decoration.h"
#include "battle/units/Units.h"
#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"

// Sends somebody out again and again. The player pays for what they learn: to come faster, to be
// healthier, to hit harder.
class Decoration_MonsterDen : public Decoration, public ISeller
{
public:
    static void Describe(Fields& field)
    {
        Decoration::Describe(field);
        field("animator", &Decoration_MonsterDen::_animator);
    }

    void Init(Tile* tile, DecorationData data) override
    {
        Decoration::Init(tile, std::move(data));
        if (Data().SpawnerInterval > 0) // else it keeps the den's own
            _interval = Data().SpawnerInterval;
    }

    bool GetTopPanelProgressBarVisible() const override { return true; }
    std::string GetTopPanelCooldownString() const override
    {
        return SecondsText(std::max(_interval - _passed, 0.0f));
    }
    float GetTopPanelCooldownProgress() const override { return _passed / _interval; }

    // A choice is a line; each has three lessons.
    int WareCount() const override { return Lines; }
    Ware WareOf(int line) const override
    {
        // _learnt counts finished lessons, so the text is that of the next one; with all 3 learnt,
        // the cap keeps showing the third.
        const std::string key =
            fmt::format("@UI_MonsterDen_Trait{}_{}", std::min(_learnt[line] + 1, Lessons), line);
        constexpr std::string_view Icons[Lines] = {"UI/icon_speed", "UI/icon_plus",
                                                   "UI/icon_damage"};
        return {std::string(Icons[line]), TextManager::GetLocalizedText(key + "_Name"),
                TextManager::GetLocalizedText(key + "_Desc")};
    }
    int PriceOf(int line) const override
    {
        constexpr int Prices[Lessons] = {150, 300, 450};
        // The range is tested before _learnt is read. A line costs 150, 300, then 450, and -1
        // means that there is nothing to buy.
        const bool isOpen = line >= 0 && line < Lines && _learnt[line] < Lessons;
        return isOpen ? Prices[_learnt[line]] : -1;
    }
    Vec2 PlaceOfSale() const override { return Position(); }

    void Hand(int line) override
    {
        constexpr float Sooner = 1.5f, Soonest = 0.5f; // seconds
        constexpr float Healthier = 0.2f;
        // Neither the line nor the count is checked here, so a caller must make sure first that
        // PriceOf isn't -1.
        ++_learnt[line];
        // From 3 seconds the lessons lead to 1.5, 0.5 and 0.5. An interval already below 0.5 stays
        // as it is, so it never grows or reaches 0, by which the panel's progress is divided.
        if (line == 0)
            _interval = std::max(_interval - Sooner, std::min(_interval, Soonest));
        else if (line == 1)
            _moreHealth += Healthier;
        else
            ++_moreDamage;
    }

protected:
    void Update() override
    {
        const GameManager* manager = GameManager::Instance();
        // The order matters: _passed grows in the last test, so time stands still before the
        // battle starts and after it is over.
        if (!manager || !manager->IsStarted() || manager->IsOver() ||
            (_passed += Time::Game.Delta) <= _interval)
            return;
        _passed = 0;
        _animator->PlayFromStart("Skill");
        Unit* unit =
            Units::Spawn(Data().UnitType, PlaceBeside(PlaceOfRelease()), Data().SpawnerRouteIndex);
        if (!unit)
            return;
        unit->IsRewarded = false;
        unit->ComesForEver = true;
        unit->IncreaseMaxHP(_moreHealth);
        if (unit->Side() == SideType::Player)
            unit->AddDamage(_moreDamage);
    }

private:
    static constexpr int Lines = 3, Lessons = 3;

    Ref<Animator> _animator;
    float _interval = 1, _passed = 0; // seconds
    int _learnt[Lines] = {};
    float _moreHealth = 1, _moreDamage = 0;
};
COMPONENT(Decoration_MonsterDen);
