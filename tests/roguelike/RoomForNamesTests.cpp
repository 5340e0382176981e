#include "../data/TablesInUse.h"

#include "data/progress/SigilData.h"
#include "data/roguelike/RoguelikeDataManager.h"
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
#include "ui/framework/widgets/UIRow.h"
#include "worldmap/panels/StageWindow.h"
#include "worldmap/panels/WorldMapShopWindow.h"

// Names on small boards. Whatever had to be written smaller than one likes to read is told.
class RoomForNames : public testing::Test
{
protected:
    RoomForNames() { SamplePlayer::OpenCampaign(); }
    ~RoomForNames() override
    {
        TextManager::SetLanguage(LanguageType::English);
        UserProfile::InitForTitle();
    }

    static void MeasureTitle(const Object& board)
    {
        board.FindChild("Title")->GetComponent<TextMesh>()->Commit();
    }

    template <class Show> static void SpeakAll(Show show)
    {
        for (const LanguageType language : TextManager::AvailableLanguageList())
        {
            TextManager::SetLanguage(language);
            Missing::Forget();
            show();
            std::vector<std::string> cramped = Missing::All();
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
                    MeasureTitle(button->GetObject());
                }
        button->GetObject().Destroy();
    });
}

TEST_F(RoomForNames, OfGoods)
{
    std::vector<std::string> names;
    for (const auto& [key, relic] : *RoguelikeDataManager::GetRelicItemDatas())
        names.push_back(relic.Name());
    for (const auto& [key, sigil] : DataManager::GetSigilDatas())
        names.push_back(sigil.Name());
    for (const auto& [type, trap] : DataManager::GetTrapDatas())
        for (const CharmData& charm : trap.CharmDatas)
            names.push_back(charm.Name());
    SpeakAll([&] {
        auto* shop = Spawn<WorldMapShopWindow>("WorldMapShopWindow", TheWorld.Screen());
        auto* row = shop->GetObject().FindChild("Contents/Curiosities/View/Rows/Good");
        for (const std::string& name : names)
        {
            row->GetComponent<UIRow>()->Tell({.Title = name});
            MeasureTitle(*row);
        }
        shop->GetObject().Destroy();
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
