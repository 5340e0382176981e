/*
 * Polls two numbers each frame, the count of enemies and that of spawns still to come, and
 * rewrites text and tooltip only when one of them has changed. A starting wave leaves its own text
 * here and makes the remembered count invalid, so that the next Update builds the tooltip around
 * it. Once a change has shown the panel, nothing here hides it again.
 */
#include "battle/control/waves/SpawnManager.h"
#include "battle/units/Units.h"
#include "data/texts/TextManager.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "ui/battle/BattlePanel.h"
#include "ui/framework/UIBase.h"
#include "ui/tooltips/WaveTooltip.h"

class UITooltipObject;

// How many enemies are here, and how many are announced, from the first one on. It tells who
// belongs to the present wave.
class EnemyCounter : public BattlePanel
{
public:
    void OnWaveStarted(int, bool) override
    {
        const SpawnManager& spawner = *SpawnManager::Instance();
        // Past the last wave the last one stands in: with 10 waves, a present wave of 10 gives
        // index 9. Without waves the index is -1 and nothing is looked up.
        const int index = std::min(spawner.CurrentWave(), spawner.WaveCount() - 1);
        const auto wave = index >= 0 ? spawner.Waves()[static_cast<std::size_t>(index)] : nullptr;
        if (!wave)
            return;
        TooltipText words = WaveTooltip::ShortOf(*wave, index + 1 + spawner.WaveOffset());
        _words->Title = std::move(words.Title);
        _wave = words.Text;
        // No real count is -1, so Update writes the description anew even if both numbers stay the
        // same.
        _here = -1;
    }

    static void Describe(Fields& field);

protected:
    void Update() override
    {
        const SpawnManager* spawner = SpawnManager::Instance();
        const int here = Units::EnemyCount(), coming = spawner ? spawner->RemainingSpawnCount() : 0;
        if (here == _here && coming == _coming)
            return;
        _here = here;
        _coming = coming;
        _panel->SetActive(true);
        _text->SetText(Format("{0}^CB9A9D8FF/{1}", here, coming));
        _words->Description =
            Format("{0}\n\n{1}", _wave,
                   TextManager::Format("@UI_HUD_RemainingEnemyCounter_Desc", here, coming));
    }

private:
    Ref<Object> _panel;
    Ref<TextMesh> _text;
    Ref<UITooltipObject> _words;
    std::string _wave;          // what is told of it
    int _here = 0, _coming = 0; // that are shown
};
COMPONENT(EnemyCounter, Component, _panel, _text, _words);
