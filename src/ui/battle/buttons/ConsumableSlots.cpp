/*
 * Shows up to two consumables with their charges and lets the player use them in two ways. A
 * button or key goes through Press and FindReady into the hand of TrapPreview, where a tap uses
 * it; holding the pointer on a tile goes through BeginHold and FinishHold and needs no hand.
 * FillEmptySlots and SetConsumable keep the deck in the profile and the skills of the battle in
 * step, and Update redraws the slots from those skills. A second slot earned in battle runs from
 * OpenSecond to OnUnlocked, which fills it.
 */
#include "ui/battle/buttons/ConsumableSlots.h"

#include "battle/control/Battle.h"
#include "battle/control/TimeManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/consumables/ConsumableTrap.h"
#include "data/DataManager.h"
#include "data/options/KeyLabel.h"
#include "data/options/OptionManager.h"
#include "data/traps/ConsumableTrapData.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/core/Format.h"
#include "engine/input/Keys.h"
#include "engine/scene/Template.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/field/TrapPreview.h"
#include "ui/framework/UIBase.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/framework/widgets/UISlot.h"
#include "ui/tooltips/TrapTooltip.h"

COMPONENT(ConsumableSlots);

void ConsumableSlots::Describe(Fields& field) { field("slots", &ConsumableSlots::_slots); }

void ConsumableSlots::Awake()
{
    BattlePanel::Awake();
    if (GameInputManager* input = GameInputManager::Instance())
    {
        input->Held.Add(this, [this](GameInputManager::Hold& hold) { BeginHold(hold); });
        input->HoldFinished.Add(this, [this](Vec2 place) { FinishHold(place); });
    }
}

void ConsumableSlots::Start()
{
    OptionManager::Changed.Add(this, [this] { ShowKeys(); });
    FillEmptySlots();
}

// The second place may be earned during the battle.
void ConsumableSlots::ShowSlots(int count)
{
    const int before = _slots->RowCount();
    _slots->SetRowCount(count);
    // Only the new rows get a handler. Adding one to the earlier rows again would make a single
    // click press them twice.
    for (int i = before; i < count; ++i)
    {
        auto& slot = _slots->Row<UISlot>(i);
        slot.SetRarity("rare");
        slot.Clicked.Add(this, [this, i] { Press(i); });
    }
    ShowKeys();
}

void ConsumableSlots::ShowKeys()
{
    constexpr GameKeyType Keys[] = {GameKeyType::Consumable1, GameKeyType::Consumable2};
    // Keys has two entries, which is enough because Update never asks ShowSlots for more than two
    // rows.
    for (int i = 0; i < _slots->RowCount(); ++i)
        _slots->Row<UISlot>(i).SetKey(KeyLabel(OptionManager::GetKeyCode(Keys[i], 0)));
}

void ConsumableSlots::OpenSecond(Vec2 place)
{
    // Set before the flight begins and cleared in OnUnlocked. If the battle ends on the way,
    // OnUnlocked isn't told from here and the flag stays set for IsSecondUntold.
    _isSecondUntold = true;
    StartRoutine(Coroutine_OpenSecond(place));
}

// Where the battle ends meanwhile, its results tell it.
Routine ConsumableSlots::Coroutine_OpenSecond(Vec2 place)
{
    constexpr double Rest = 0.3; // seconds
    Sound::Play("boulder_smash", place);
    TimeManager::Instance()->SetGameSpeed(1); // and it stays so
    // Kept in a local, so that the request lasts across every wait until the routine ends.
    const GameInputManager::Request hands = GameInputManager::Block();
    if (auto* camera = GetObject().GetInParents<CameraManager>())
    {
        camera->LookAt(place);
        while (camera->IsForceMoving())
            co_await NextFrame();
        co_await RealSeconds(Rest);
        camera->ComeBack();
    }
    if (!GameManager::Instance()->IsOver())
        Battle::Tell(&BattleScreen::OnUnlocked, std::string("SecondConsumableSlot"));
}

// The second place was earned just now.
void ConsumableSlots::OnUnlocked(const std::string& key)
{
    if (key != "SecondConsumableSlot")
        return;
    _isSecondUntold = false;
    FillEmptySlots();
}

void ConsumableSlots::OnConsumableReady(int slot)
{
    constexpr float Size = 0.5f, Seconds = 0.3f;
    // A skill may become ready before Update has made its row, so a slot without one gets no
    // flash.
    if (slot < _slots->RowCount())
        EffectManager::SpawnUIFlasher(_slots->Row(slot).GetTransform().Position(),
                                      "UI/hud_nextwavebutton_flash", Size, Seconds);
}

// Who has never chosen one begins with what he knows. What a stage has lent stays there.
void ConsumableSlots::FillEmptySlots()
{
    const UserStageProfile* stage = UserProfile::StageProfile();
    if (!stage || !UserProfile::Instance()->KeepsWinnings())
        return;
    const std::vector<ConsumableTrapType> offered =
        UserProfile::GameProfile()->OfferedConsumables(UserProfile::SelectedStage());
    for (int slot = 0; slot < stage->ConsumableDeckSize(); ++slot)
    {
        // Read anew for each slot, because SetConsumable replaces the deck and the search below
        // must see what earlier slots received.
        const auto& deck = stage->CurrentConsumableDeck();
        const auto index = static_cast<std::size_t>(slot);
        const ConsumableTrapType present =
            index < deck.size() ? deck[index] : ConsumableTrapType::Count;
        const bool isFoundJustNow = GameManager::Instance()->IsStarted();
        // During the battle any filled slot is kept; before it, only one whose consumable is
        // offered for this stage.
        if (present != ConsumableTrapType::Count && (isFoundJustNow || Contains(offered, present)))
            continue;
        // Takes the first offered type that is nowhere in the deck, so none is given twice. With A
        // and B offered and a deck of X and A, the first slot changes from X to B and the second
        // keeps A.
        const auto free = std::ranges::find_if(
            offered, [&](ConsumableTrapType type) { return stage->GetConsumableIndex(type) < 0; });
        if (free != offered.end())
            SetConsumable(slot, *free);
        else if (present != ConsumableTrapType::Count)
            SetConsumable(slot, ConsumableTrapType::Count);
    }
}

void ConsumableSlots::SetConsumable(int slot, ConsumableTrapType type)
{
    const auto index = static_cast<std::size_t>(slot);
    if (UserStageProfile* stage = UserProfile::StageProfile())
    {
        std::vector<ConsumableTrapType> deck = stage->CurrentConsumableDeck();
        // Slots skipped over are padded with Count: setting slot 1 in an empty deck gives Count,
        // then the type.
        if (deck.size() <= index)
            deck.resize(index + 1, ConsumableTrapType::Count);
        deck[index] = type;
        stage->SetCurrentConsumableDeck(std::move(deck));
    }
    // The battle is told even without a stage profile; only the remembered deck is skipped then.
    GameManager::Instance()->SetConsumableSkill(slot, type);
}

void ConsumableSlots::Update()
{
    const auto& skills = GameManager::Instance()->Consumables();
    // Rows are added but never removed here; a row whose skill is missing is hidden below.
    if (const int count = std::min(static_cast<int>(skills.size()), 2); count > _slots->RowCount())
        ShowSlots(count);
    for (int i = 0; i < _slots->RowCount(); ++i)
    {
        auto& slot = _slots->Row<UISlot>(i);
        const auto index = static_cast<std::size_t>(i);
        const ConsumableSkill* skill =
            index < skills.size() && skills[index] ? &*skills[index] : nullptr;
        slot.GetObject().SetActive(skill);
        if (!skill)
            continue;
        if (const ConsumableTrapData* data = DataManager::GetConsumableTrapData(skill->Type()))
        {
            slot.SetIcon(SerializedSprite("UI/" + data->Icon));
            auto& words = *slot.GetObject().GetComponent<UITooltipObject>();
            words.Title = data->Name;
            // The type is copied into the provider, so it doesn't depend on the skill pointer,
            // which is only fetched for this frame.
            words.DescriptionProvider = [type = skill->Type()] {
                return TrapTooltip::Of(type).Text;
            };
        }
        // Those that cost no waiting are used first.
        const int free = GameManager::Instance()->FreeConsumableUses(skill->Type());
        const bool isReady = free > 0 || skill->IsUsable();
        // Two free uses show as "+2" and hide the stack; without them the stack is shown, and
        // nothing while it recharges.
        slot.SetCount(free > 0  ? Format("+{0}", free)
                      : isReady ? Format("{0}", skill->Stack())
                                : "");
        // The cover is what is still missing: a progress of 0.25 leaves 0.75. A free use lifts it
        // even while the skill itself is recharging.
        slot.SetCooldown(isReady ? 0 : 1 - skill->Progress(), skill->RemainingTime());
    }
}

// ------------------------------------------------------------------------------------------- use

bool ConsumableSlots::IsUsableOn(ConsumableTrapType type, const TileBase& tile)
{
    const ConsumableTrap* asked = ConsumableTrap::Of(type);
    return asked && asked->IsUsableOn(tile);
}

static bool IsReady(const ConsumableSkill& skill)
{
    return skill.IsUsable() || GameManager::Instance()->FreeConsumableUses(skill.Type()) > 0;
}

// Tries the cheapest way first: the wanted slot if it is ready, then the second in place of the
// first where a reset has no price, then a reset paid in gold. Only when all of these fail is the
// player warned.
int ConsumableSlots::FindReady(int slot)
{
    constexpr float WholeRecharge = 1000; // seconds
    GameManager& battle = *GameManager::Instance();
    auto& skills = battle.Consumables();
    const auto at = [&](int i) {
        const auto index = static_cast<std::size_t>(i);
        return index < skills.size() && skills[index] ? &*skills[index] : nullptr;
    };
    ConsumableSkill* wanted = at(slot);
    if (!wanted)
        return -1;
    const int price = Battle::Stats().Whole(StatType::ConsumableCooldownResetCost);
    if (IsReady(*wanted))
        return slot;
    if (const ConsumableSkill* second = at(1);
        slot == 0 && price <= 0 && second && second->IsUsable())
        return 1;
    if (price > 0 && battle.CanPay(price))
    {
        battle.AddGold(static_cast<float>(-price), GoldChangeReason::SkillTacticalSpending);
        // Pushes the recharge forward by 1000 seconds at once. The gold is spent at this point,
        // before a tile has been chosen.
        wanted->Update(WholeRecharge);
        return slot;
    }
    Warn("@UI_NotReady");
    return -1;
}

void ConsumableSlots::Press(int slot)
{
    auto* hand = GameUIManager::Panel<TrapPreview>();
    if (!hand || !MayBuildNow(TrapType::Count))
        return;
    // Asked before FindReady, which may spend gold, so putting a consumable back costs nothing.
    if (hand->HeldSlot() == slot) // pressed again, it is put back
        return hand->Close();
    if (const int ready = FindReady(slot); ready >= 0)
        hand->HoldConsumable(ready);
}

bool ConsumableSlots::TakeCommand(const GameInputManager::Command& command)
{
    if (command.What != BattleCommand::Consumable)
        return false;
    Press(command.Index);
    return true;
}

// The first one that is ready and has a use there.
void ConsumableSlots::BeginHold(GameInputManager::Hold& hold)
{
    using enum GameInputManager::Hold::Answer;
    const TileBase* tile = Field::Instance()->GetTopTile(hold.Place);
    if (!tile || !GameUIManager::Instance()->IsPlayerIdle())
        return;
    const auto& skills = GameManager::Instance()->Consumables();
    const auto isReady = [](const auto& skill) { return skill && IsReady(*skill); };
    const bool isNoneReady = std::ranges::none_of(skills, isReady);
    // If any consumable is ready, those that aren't are passed over. If none is, the first that
    // would work on this tile is still noted, but answered with TooEarly.
    for (std::size_t i = 0; i < skills.size() && hold.Use == NoUse; ++i)
        if ((isNoneReady || isReady(skills[i])) && skills[i] &&
            IsUsableOn(skills[i]->Type(), *tile))
        {
            _heldSlot = static_cast<int>(i);
            hold.Use = isNoneReady ? TooEarly : Begun;
        }
    if (hold.Use != NoUse && !MayBuildNow(TrapType::Count))
        hold.Use = NoUse;
}

void ConsumableSlots::FinishHold(Vec2 place)
{
    if (!MayBuildNow(TrapType::Count)) // any longer
        return;
    TileBase* tile = Field::Instance()->GetTopTile(place);
    // Relies on the _heldSlot that BeginHold noted. Readiness is asked again, since the skill may
    // have recharged or been used while the pointer was held.
    const auto& skill = GameManager::Instance()->Consumables()[static_cast<std::size_t>(_heldSlot)];
    if (!skill || !IsReady(*skill))
        Warn("@UI_NotReady");
    else if (tile && GameManager::Instance()->UseConsumable(_heldSlot, *tile))
        if (auto* camera = GetObject().GetInParents<CameraManager>())
            camera->WhiteFlash();
}
