#include "data/stages/StageData.h"
#include "engine/input/Input.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "profile/UserProfile.h"

// For whoever draws rooms: one labyrinth after the other, a new one at each press of the space key.
class MapGeneratorSceneManager : public Component
{
public:
    static void Describe(Fields&) {}

protected:
    void Awake() override
    {
        constexpr int MostSeeds = 10000;
        StageData stage;
        stage.UniqueID = "MapGenerator";
        stage.BaseDifficultyFactor = 1;
        stage.BaseRandomSeed = Looks::Random().Next(MostSeeds);
        stage.IsLabyrinth = true;
        stage.Name = "Seed " + std::to_string(stage.BaseRandomSeed);
        UserProfile::SelectedStageData = stage;
    }
    void Update() override
    {
        if (Input::IsPressed(KeyCode::Space))
            GetObject().GetWorld().ChangeScene("MapGenerator");
    }
};

COMPONENT(MapGeneratorSceneManager);
