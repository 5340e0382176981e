/*
 * Breaks open a vault and hands over what it holds. DestroyDecoration asks TakeReward, which at
 * once unlocks the content or adds it to the battle's record; after that a routine only shows what
 * has been won. With a reward the view, the input and the time are taken over for a short scene,
 * without one the vault just crumbles. Both end in Open, which clears the way, and if the battle
 * ends during the scene, Update cuts it short and opens the vault itself. Content comes from the
 * level, or from a draw at the start if the profile doesn't keep its winnings.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/TimeManager.h"
#include "battle/decorations/barriers/Decoration_Block.h"
#include "battle/decorations/treasures/RunVault.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/consumables/ConsumableTrap.h"
#include "data/DataManager.h"
#include "data/levels/VaultContent.h"
#include "data/options/OptionManager.h"
#include "data/progress/SigilData.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/stages/StageData.h"
#include "data/texts/TextManager.h"
#include "data/traps/CharmData.h"
#include "data/traps/TrapData.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "profile/UserProfile.h"
#include "ui/framework/input/GameInputManager.h"

#include <numbers>

namespace
{
// What was found jumps out, is seen for a moment, and rises away.
class RuneDropEffect : public Component
{
public:
    void Init(std::string_view picture)
    {
        constexpr int AboveSmoke = 30;
        _picture = &GetObject().Add<Sprite>();
        _picture->SetSprite(picture);
        _picture->SetOrder(AboveSmoke);
        // Starts as next to nothing, since the routine only begins to enlarge it in Start.
        _picture->SetScale(0.01f);
    }

protected:
    void Start() override { StartRoutine(Coroutine_Live()); }

private:
    Routine Coroutine_Live()
    {
        constexpr float Jumping = 0.2f, Staying = 0.75f, Fading = 0.2f; // seconds
        constexpr float TooLarge = 0.3f, Rise = 0.2f;                   // units a second
        // The sine hurries the growth: half way through, the scale is 0.5 + 0.3 = 0.8, and towards
        // the end the sine falls back to 0, so that the scale nears 1. Real time keeps the effect
        // independent of the game's speed.
        for (Passage way(Time::Real, Jumping); way.GoesOn(); co_await NextFrame())
            _picture->SetScale(way + TooLarge * std::sin(way * std::numbers::pi_v<float>));
        co_await RealSeconds(Staying);
        for (Passage way(Time::Real, Fading); way.GoesOn(); co_await NextFrame())
        {
            _picture->SetAlpha(1 - way);
            Transform& place = GetObject().GetTransform();
            place.SetLocalPosition(place.LocalPosition() + Vec2{0, Rise * Time::Real.Delta});
        }
        GetObject().Destroy();
    }

    Ref<Sprite> _picture;
};
} // namespace

// Keeps something for whoever breaks it. Whoever wins the battle keeps that.
class Decoration_Vault : public Decoration_Block
{
public:
    void Init(Tile* tile, DecorationData data) override
    {
        Decoration_Block::Init(tile, std::move(data));
        // Read from Data(), as the argument has been moved away, and set after the base has done
        // its part. A level value of 0 or less still gives one point.
        _maxHP = static_cast<float>(std::max(Data().IntProperty, 1));
    }

protected:
    void Start() override
    {
        Decoration_Block::Start();
        const UserProfile* profile = UserProfile::Instance();
        // The same test on the profile as in TakeReward, so a draw is made just where it will be
        // asked for.
        if (GameManager::Instance() && profile && !profile->KeepsWinnings())
            _ofRun = RunVault::Draw(*profile);
    }

    void Update() override
    {
        Decoration_Block::Update();
        const GameManager* manager = GameManager::Instance();
        // Only the reward scene is kept in _opening; a plain destruction is not cut short here.
        if (!_opening || !manager || !manager->IsOver())
            return;
        // The end of the battle waits for nobody.
        StopRoutine(_opening);
        // The stopped routine can't reach its own ComeBack any more. The blocked input and the
        // held time need no such care, as their requests are given back when the routine's locals
        // are destroyed.
        if (IBattleView::Present)
            IBattleView::Present->ComeBack();
        // The scene may have been stopped before or after its own call of Open. As long as the
        // tile still names this vault, the opening has yet to happen.
        if (InstalledTile()->InstalledDecoration() == this)
            Open();
    }

    void OnHit() override
    {
        Decoration_Block::OnHit();
        EffectManager::SpawnExpandingSmoke(Center(),
                                           {2, 0.4f, 0.7f, 0.4f, 0.1f, 0.05f, 0.1f, 0.05f});
    }

    void OnOpen() override {} // when it has fallen, and not before

    void DestroyDecoration() override
    {
        // With several vaults in a battle, the time of the first one destroyed is kept.
        if (GameManager* manager = GameManager::Instance())
            manager->Record.VaultDestroyedAt =
                std::min(manager->Record.VaultDestroyedAt, Battle::Now());
        // Asking has an effect: it unlocks or records the reward, so it must happen once per
        // vault. The reward is secured before the scene begins, and cutting the scene short
        // doesn't take it back.
        if (const std::optional<Reward> reward = TakeReward())
            _opening = StartRoutine(Coroutine_Unlock(*reward));
        else
            StartRoutine(Coroutine_Destruction());
    }

private:
    struct Reward
    {
        std::string Message = {}; // in words; consumables have a window of their own
        std::string Key;          // of what is unlocked; empty: nothing
        // Count stands for no consumable, and Coroutine_Unlock tests for it before scattering.
        ConsumableTrapType Consumable = ConsumableTrapType::Count;
        std::string Picture = {};
    };

    // None if it holds nothing that is known, or that the player has already.
    std::optional<Reward> TakeReward() const
    {
        GameManager* manager = GameManager::Instance();
        const auto& stage = UserProfile::SelectedStageData;
        const UserProfile* profile = UserProfile::Instance();
        if (!manager || manager->IsOver() || (stage && stage->IsCustomMap()))
            return {}; // own maps give nothing away
        if (profile && !profile->KeepsWinnings())
            return TakeRewardOfRun(*manager);

        // Unlocks first and builds the reward only if that succeeded; a refusal gives an empty
        // result, and the vault then breaks like one without content. Consumables pass no message
        // and no picture, so neither is shown for them here.
        const auto take = [&](GameManager::Find kind, const std::string& key,
                              std::string_view message, std::string_view name, std::string picture,
                              ConsumableTrapType consumable = ConsumableTrapType::Count) {
            if (!manager->Unlock(kind, key))
                return std::optional<Reward>();
            Reward reward = {.Key = key, .Consumable = consumable, .Picture = std::move(picture)};
            if (!message.empty())
                reward.Message = TextManager::Format(message, TextManager::GetText(name));
            return std::optional(reward);
        };
        using enum GameManager::Find;
        const VaultContent content(Data());
        switch (content.What)
        {
        case VaultContent::Kind::Consumable:
            return take(Consumable, content.Name, {}, {}, {}, content.Consumable);
        case VaultContent::Kind::Sigil:
        {
            const SigilData* sigil = DataManager::GetSigilData(content.Name);
            // A sigil without data still unlocks, but its picture stays empty, and the scene then
            // leaves out the drop effect.
            return take(Sigil, content.Name, "@UI_NewSigilGetMsg",
                        fmt::format("@Sigil_{}_Name", content.Name),
                        sigil ? "UI/" + sigil->SigilSprite : "");
        }
        case VaultContent::Kind::Stage:
        {
            const StageData* found = DataManager::GetStageData(content.Name);
            // Stages which are open anyway are no find, so they are turned away before anything is
            // unlocked.
            if (!found || !found->MustBeFound())
                return {};
            return take(Stage, content.Name, "@UI_NewHiddneLevelGetMsg", found->Name,
                        "WorldMap/building_tower");
        }
        case VaultContent::Kind::Charm:
        {
            const CharmData& charm =
                *DataManager::GetTrapCharmData(content.Trap, content.CharmIndex);
            // Trap and index together make the key, as the index alone would be the same for
            // charms of different traps.
            return take(Charm, fmt::format("{}_{}", NameOf(content.Trap), content.CharmIndex),
                        "@UI_NewCharmGetMsg", charm.Name(), "UI/" + charm.Icon());
        }
        case VaultContent::Kind::Nothing:
            break;
        }
        return {};
    }

    std::optional<Reward> TakeRewardOfRun(GameManager& manager) const
    {
        // Fragments go before a relic: if the draw holds any, the relic isn't looked at. They are
        // only added to the record, so the key stays empty and no unlocking is announced.
        if (_ofRun.SoulFragments > 0)
        {
            manager.Record.ShopGoldFound += _ofRun.SoulFragments;
            return Reward{TextManager::Format("@UI_ShopGoldGetMsg", _ofRun.SoulFragments),
                          {},
                          ConsumableTrapType::Count,
                          "UI/soulfragment_icon_big"};
        }
        const RelicItemData* relic = RoguelikeDataManager::GetRelicItemData(_ofRun.Relic);
        if (!relic || !manager.Unlock(GameManager::Find::Relic, relic->Index))
            return {};
        return Reward{
            TextManager::Format("@UI_NewRelicGetMsg", TextManager::GetText(relic->Name())),
            relic->Index, ConsumableTrapType::Count, "UI/" + relic->Icon()};
    }

    void Open()
    {
        // The base's OnOpen is called by name, because the override in this class is empty and
        // would do nothing.
        Fall();
        Decoration_Block::OnOpen();
    }

    Routine Coroutine_Destruction()
    {
        Sound::Play("boulder_smash", Center());
        co_await Coroutine_Crumble(3, 0.33f);
        Open();
    }

    // All look there, and everything holds its breath. What is cut short here leaves nothing held.
    Routine Coroutine_Unlock(Reward reward)
    {
        Sound::Play("boulder_smash", Center());
        {
            // The request lasts until the end of this inner block, so input is free again before
            // the find is shown. The same goes for the held time further down.
            const GameInputManager::Request hands = GameInputManager::Block();
            if (TimeManager* time = TimeManager::Instance())
                time->SetGameSpeed(1); // and it stays so
            if (IBattleView::Present)
                IBattleView::Present->LookAt(Center());
            co_await Coroutine_Crumble(2, 0.2f, true);
            Open();
            EffectManager::SpawnCoinExplosion(Center(), 30, true);
            EffectManager::SpawnAnimatedStationaryParticle(
                Center(), "BoulderExplosion",
                {.Rotation = static_cast<float>(Looks::Random().Next(360))});
            Sound::Play("UI_Achievement");
            // Counted in real seconds, as is the wait below, during which game time is held and a
            // wait for game seconds might not end.
            co_await RealSeconds(0.3);
            const TimeManager::Request breath = TimeManager::Hold(0, 1);
            co_await RealSeconds(1.3);
        }
        if (IBattleView::Present)
            IBattleView::Present->ComeBack();
        Sound::Play("corkpop");
        if (!reward.Picture.empty() && OptionManager::ShowItemDropEffect())
        {
            // Hung on the battle's object and not on the vault, so it doesn't depend on the vault
            // staying there. It destroys itself when its routine is done.
            Object& found = Battle::Instance()->GetObject().AddChild("Found");
            found.GetTransform().SetPosition(Center());
            found.Add<RuneDropEffect>(reward.Picture);
        }
        if (!reward.Message.empty())
            Battle::Tell(&BattleScreen::ShowMessage, BattleScreen::Message::Discovery,
                         reward.Message, 3.0f);
        if (!reward.Key.empty())
            Battle::Tell(&BattleScreen::OnUnlocked, reward.Key);
        if (reward.Consumable != ConsumableTrapType::Count)
            co_await Coroutine_Scatter(reward.Consumable);
    }

    // A few of them jump out and lie around.
    Routine Coroutine_Scatter(ConsumableTrapType type)
    {
        constexpr int Attempts = 10;
        const ConsumableTrap* thing = ConsumableTrap::Of(type);
        // These two kinds are never scattered, though the unlocking itself has already taken
        // place.
        if (!thing || type == ConsumableTrapType::Repair || type == ConsumableTrapType::Boost)
            co_return;
        // Ten tries, not ten things: a step that leads off the field or to an unsuitable tile uses
        // up its try. Only a success is followed by a pause, so the whole takes at most about 1.5
        // seconds of game time.
        for (int attempt = 0; attempt < Attempts; ++attempt)
        {
            // Braces fix the order of the two draws, column before row, so equal random states
            // give equal steps.
            const Cell step = {Battle::Random().Within(-1, 2), Battle::Random().Within(-2, 1)};
            Tile* tile = Field::Instance()->GetTile(InstalledTile()->GetCell() + step);
            if (tile && thing->IsUsableOn(*tile) && thing->UseOn(*tile, false))
                co_await GameSeconds(0.15);
        }
    }

    RunVault _ofRun;
    Running _opening;
};
COMPONENT(Decoration_Vault);
