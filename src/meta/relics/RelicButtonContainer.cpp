#include "battle/BattleScreen.h"
#include "battle/control/Battle.h"
#include "battle/control/waves/SpawnManager.h"
#include "data/texts/TextManager.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/ProfileLinks.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "ui/tooltips/ItemSlot.h"

// The relics that the player holds in his run, with what they count down. It stands in battles and
// on the run's map. In a campaign's battle there is only what his gifts have brought him.
class RelicButtonContainer : public Component, public BattleScreen
{
public:
    void Show(); // as things are now

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void Start() override { Show(); }

    void OnRelicsChanged() override { Show(); }
    void OnRelicStatusChanged(Relic&) override { ShowNumbers(); }
    void OnWaveStarted(int, bool) override { ShowNumbers(); }
    void OnBonusChanged(const std::string& key, float value) override;

private:
    void ShowNumbers();

    Ref<UILayoutGroup> _buttons;
    // What the player was given for this battle: gold, and what is left of the consumables.
    int _gold = 0, _reloads = 0;
};

COMPONENT(RelicButtonContainer, Component, _buttons);

// Two relics count only where it means something.
static bool IsCounting(const RelicItem& relic)
{
    const SpawnManager* battle = SpawnManager::Instance();
    if (relic.Is("Common_SecretStash"))
        return !battle || battle->IsFinalWave();
    return !relic.Is("Uncommon_ScrollofTownPortal") || battle;
}

static std::span<const RelicItem> HeldRelics()
{
    const RoguelikeRun* run = UserProfile::RunProfile();
    return run ? run->HeldRelics() : std::span<const RelicItem>();
}

void RelicButtonContainer::Awake()
{
    if (Battle* battle = Battle::Instance())
        battle->AddScreen(*this);
    ProfileLinks::RelicsChanged.Add(this, [this] { Show(); });
    if (const UserProfile* player = UserProfile::Instance(); player && player->KeepsWinnings())
    {
        _gold = player->Game.Gift().Gold;
        _reloads = player->Game.Gift().Reloads;
    }
}

void RelicButtonContainer::OnBonusChanged(const std::string& key, float value)
{
    if (key == "bonus_reload")
        _reloads = static_cast<int>(value);
    Show();
}

void RelicButtonContainer::Show()
{
    std::vector<ItemFace> faces;
    const auto give = [&faces](int count, const char* picture, const char* name, std::string text) {
        if (count > 0)
            faces.push_back({.Picture = SerializedSprite(picture),
                             .Name = TextManager::GetLocalizedText(name),
                             .Text = std::move(text)});
    };
    for (const RelicItem& relic : HeldRelics())
        faces.push_back(ItemFace::OfRelic(relic.Index()));
    give(_gold, "WorldMap/relic_DailyBonus_GoldChest", "@GoldBonus_Name",
         TextManager::Format("@GoldBonus_Desc", _gold));
    give(_reloads, "WorldMap/relic_DailyBonus_ConsumableCrate", "@UI_Mastery_Consumables",
         TextManager::Count("@DailyBonus_Desc_ConsumableTrap", _reloads));
    ItemSlot::ShowAll(*_buttons, faces);
    ShowNumbers();
}

void RelicButtonContainer::ShowNumbers()
{
    int row = 0;
    for (const RelicItem& relic : HeldRelics())
    {
        if (row == _buttons->RowCount())
            return; // it will be shown in a moment
        auto& button = _buttons->Row<ItemSlot>(row++);
        const float number = relic.NextStatus.value_or(relic.StatusValue);
        button.SetCount(number > 0 && IsCounting(relic) ? Format("{0:F0}", number) : std::string());
        button.SetDim(relic.Disabled || relic.IsDisabledInBattle);
    }
    for (const int count : {_gold, _reloads}) // none in a run
        if (count > 0)
            _buttons->Row<ItemSlot>(row++).SetCount(std::to_string(count));
}
