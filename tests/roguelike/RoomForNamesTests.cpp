/*
 * Shows trait names and stage windows in each available language and fails when a text is noted as
 * having no room. SpeakAll changes the language, empties the notes in Missing, lets the test show
 * its things and reads what was noted. No frames are run here, so the tests commit each text
 * themselves before they destroy its object.
 */
#include "../data/TablesInUse.h"

#include "data/stages/StageData.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/core/Missing.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/text/TextMesh.h"
#include "meta/upgrades/TraitSelectButton.h"
#include "profile/SamplePlayer.h"
#include "profile/UserProfile.h"
#include "worldmap/panels/StageWindow.h"

// Names and goals on small boards. Whatever had to be written smaller than one likes to read is
// told.
class RoomForNames : public testing::Test
{
protected:
    RoomForNames() { SamplePlayer::OpenCampaign(); }
    ~RoomForNames() override
    {
        // Language and profile are shared by the whole program, so the next test must find them as
        // usual.
        TextManager::SetLanguage(LanguageType::English);
        UserProfile::InitForTitle();
    }

    template <class Show> static void SpeakAll(Show show)
    {
        for (const LanguageType language : TextManager::AvailableLanguageList())
        {
            TextManager::SetLanguage(language);
            // Emptied for each language, or a cramped name would be blamed on the languages after
            // it too.
            Missing::Forget();
            show();
            std::vector<std::string> cramped = Missing::All();
            // Missing gathers other notes as well; only those about room matter here.
            std::erase_if(cramped,
                          [](const auto& thing) { return !thing.starts_with("room for"); });
            EXPECT_EQ(cramped, std::vector<std::string>()) << NameOf(language);
        }
    }

    World TheWorld;
};

TEST_F(RoomForNames, OfTraits)
{
    SpeakAll([this] {
        auto* button = Spawn<TraitSelectButton>("TraitSelectButton", TheWorld.Screen());
        for (const auto& [type, trap] : DataManager::GetTrapDatas())
            for (const auto& [tier, traits] : trap.Traits)
                for (const TrapTraitData& trait : traits)
                {
                    button->SetData(trait, false);
                    button->GetObject().FindChild("Title")->GetComponent<TextMesh>()->Commit();
                }
        button->GetObject().Destroy();
    });
}

TEST_F(RoomForNames, OfStagesAndTheirGoals)
{
    SpeakAll([this] {
        for (const StageData& stage : DataManager::GetStageDatas())
        {
            auto* window = Spawn<StageWindow>("StageWindow", TheWorld.Screen());
            window->Show(stage);
            for (auto* text : window->GetObject().GetAllInChildren<TextMesh>())
                text->Commit();
            window->GetObject().Destroy();
        }
    });
}
