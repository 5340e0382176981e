/*
 * A block that can unlock something for the player when it breaks. Init notes the name of its
 * content, and at the fall FindReward works out what that name means and registers it with the
 * GameManager. DestroyDecoration then runs either a plain collapse or the unlocking scene. Both
 * routines call the base's OnOpen themselves after Fall, because the override here does nothing.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/TimeManager.h"
#include "battle/decorations/Decoration_Block.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/Traps.h"
#include "data/DataManager.h"
#include "data/progress/SigilData.h"
#include "data/stages/StageData.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"

// Keeps something for whoever breaks it. Whoever wins the battle keeps that.
class Decoration_Vault : public Decoration_Block
{
public:
    static void Describe(Fields& field) { Decoration_Block::Describe(field); }

    void Init(Tile* tile, DecorationData data) override
    {
        Decoration_Block::Init(tile, std::move(data));
        // IntProperty serves as the hit points, with at least 1 so that an empty record doesn't
        // give a vault that is broken from the start.
        _maxHP = static_cast<float>(std::max(Data().IntProperty, 1));
        const auto& stage = UserProfile::SelectedStageData;
        // Leaving _content empty is enough: FindReward then finds nothing and the vault merely
        // collapses.
        if (stage && stage->IsCustomMap()) // own maps give nothing away
            return;
        _content = Data().UnlockContent;
        // The trap type counts only where UnlockContent is empty; if both are set, UnlockContent
        // wins.
        if (_content.empty() && Data().UnlockConsumableTrapType != ConsumableTrapType::Count)
            _content = NameOf(Data().UnlockConsumableTrapType);
    }

    void OnHPChanged(float currentHP, float lastHP) override
    {
        GameManager* manager = GameManager::Instance();
        // Once the battle is over the base isn't called either, so a vault whose hit points run
        // out then neither opens nor unlocks anything.
        if (lastHP <= 0 || (manager && manager->IsOver()))
            return;
        Sound::Play("rune_putdown", Center());
        EffectManager::SpawnStoneFragments(Center(), 1, 0.6f, false);
        EffectManager::SpawnExpandingSmoke(
            Center(), {2, 0.4f, 0.7f, 0.4f, 0.1f, 0.05f, 0.1f, 0.05f, 160, 40});
        // Keeps the earliest fall where there are several vaults: after falls at 40 and 65 the
        // record says 40. It is written before the base call, which goes on to the destruction.
        if (currentHP <= 0 && manager)
            manager->Record.VaultDestroyedAt =
                std::min(manager->Record.VaultDestroyedAt, Battle::Now());
        Decoration_Block::OnHPChanged(currentHP, lastHP);
    }

protected:
    void OnOpen() override {} // when it has fallen, and not before

    void DestroyDecoration() override
    {
        // FindReward is const but not without effect, since it unlocks what it finds. Ask it once
        // for each fall and pass the result on.
        if (const std::optional<Reward> reward = FindReward())
            StartRoutine(Coroutine_Unlock(*reward));
        else
            StartRoutine(Coroutine_Destruction());
    }

private:
    // Kind and Key go to Unlock, Message and Name to the screen. Consumable stays at Count for
    // finds of which nothing is scattered.
    struct Reward
    {
        GameManager::Find Kind;
        std::string Key;
        std::string Message, Name; // keys of texts
        ConsumableTrapType Consumable = ConsumableTrapType::Count;
    };

    // What it holds, unless that is nothing known or the player has it already.
    std::optional<Reward> FindReward() const
    {
        GameManager* manager = GameManager::Instance();
        if (_content.empty() || !manager)
            return {};
        std::optional<Reward> reward;
        constexpr std::string_view StagePrefix = "Stage_";
        // The name is tried as a consumable, then as a sigil, then as a stage, and as a charm
        // last. The first match decides, so a name that fits two kinds goes to the earlier one.
        if (const auto consumable = FindValue<ConsumableTrapType>(_content))
            reward = {GameManager::Find::Consumable, _content, "@UI_NewConsumable",
                      fmt::format("@Consumable_{}_Name", _content), *consumable};
        else if (DataManager::GetSigilData(_content))
            reward = {GameManager::Find::Sigil, _content, "@UI_NewSigilGetMsg",
                      "@Sigil_" + _content + "_Name"};
        else if (_content.starts_with(StagePrefix))
        {
            // "Stage_X7" gives the id "X7". An unknown stage, or one whose prerequisite isn't
            // "Hidden", ends without a reward and isn't tried as a charm.
            const std::string id = _content.substr(StagePrefix.size());
            if (const StageData* stage = DataManager::GetStageData(id);
                stage && stage->Prerequisite == "Hidden")
                reward = {GameManager::Find::Stage, id, "@UI_NewHiddneLevelGetMsg", stage->Name};
        }
        else
            reward = FindCharm();
        // Unlock is called only when something was found; if it refuses, the find is dropped and
        // the vault falls without the unlocking scene.
        return reward && manager->Unlock(reward->Kind, reward->Key) ? reward : std::nullopt;
    }

    // "Charm_Spike_0"
    std::optional<Reward> FindCharm() const
    {
        // Reads the name from its end. In "Charm_Spike_0" the last underscore is at 11 and the one
        // before at 5, so the type is "Spike" and the number "0". "Spike_0" gives the same, as a
        // missing prefix lets the type begin at 0.
        const std::size_t last = _content.rfind('_');
        // An underscore at 0 leaves no room for a type, and last - 1 would wrap round.
        if (last == std::string::npos || last == 0)
            return {};
        const std::size_t before = _content.rfind('_', last - 1);
        const std::size_t begin = before == std::string::npos ? 0 : before + 1;
        const auto type = FindValue<TrapType>(_content.substr(begin, last - begin));
        const std::string number = _content.substr(last + 1);
        // One or two digits and nothing else, so std::stoi can neither throw nor overflow.
        const bool isNumber = !number.empty() && number.size() < 3 &&
                              number.find_first_not_of("0123456789") == std::string::npos;
        const CharmData* charm =
            type && isNumber ? DataManager::GetTrapCharmData(*type, std::stoi(number)) : nullptr;
        if (!charm)
            return {};
        return Reward{GameManager::Find::Charm, fmt::format("{}_{}", NameOf(*type), number),
                      "@UI_NewCharmGetMsg", charm->Name()};
    }

    Routine Coroutine_Destruction()
    {
        Sound::Play("boulder_smash", Center());
        // The way stays barred for these three seconds; the ground opens after the fall.
        co_await Coroutine_Crumble(3, 0.33f);
        Fall();
        Decoration_Block::OnOpen();
    }

    // Everything holds its breath. What is cut short here leaves nothing held.
    Routine Coroutine_Unlock(Reward reward)
    {
        Sound::Play("boulder_smash", Center());
        co_await Coroutine_Crumble(2, 0.2f);
        Fall();
        EffectManager::SpawnCoinExplosion(Center(), 30, true);
        EffectManager::SpawnAnimatedStationaryParticle(Center(), "BoulderExplosion");
        Sound::Play("UI_Achievement");
        Decoration_Block::OnOpen();
        {
            // The request lives as long as this block, so time is released before the message
            // appears. The wait is in real seconds because game time is being held.
            const TimeManager::Request breath = TimeManager::Hold(0, 1);
            co_await RealSeconds(1.6);
        }
        Sound::Play("corkpop");
        Battle::Tell(&BattleScreen::ShowMessage, BattleScreen::Message::Reward,
                     TextManager::GetLocalizedText(reward.Message) + " " +
                         TextManager::GetText(reward.Name),
                     3.0f);
        Battle::Tell(&BattleScreen::OnUnlocked, reward.Key);
        if (reward.Consumable != ConsumableTrapType::Count)
            co_await Coroutine_Scatter(reward.Consumable);
    }

    // A few of them jump out and lie around.
    Routine Coroutine_Scatter(ConsumableTrapType type)
    {
        constexpr int Attempts = 10;
        if (type == ConsumableTrapType::Repair || type == ConsumableTrapType::Boost)
            co_return;
        // Ten tries, not ten pieces: a try that finds no suitable tile is lost and takes no time,
        // while each success waits 0.15 seconds. There may be anything from none to ten.
        for (int attempt = 0; attempt < Attempts; ++attempt)
        {
            const Cell step = {Battle::Random().Within(-1, 2), Battle::Random().Within(-2, 1)};
            Tile* tile = Field::Instance()->GetTile(InstalledTile()->GetCell() + step);
            if (tile && tile->IsConsumableInstallEnabled() && Traps::InstallConsumable(*tile, type))
                co_await GameSeconds(0.15);
        }
    }

    std::string _content;
};
COMPONENT(Decoration_Vault);
