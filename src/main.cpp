#include "data/DataManager.h"
#include "data/options/OptionManager.h"
#include "data/texts/TextManager.h"
#include "engine/program/Program.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"
#include "scenes/battle/BattleScene.h"

#include <cstdio>
#include <exception>
#include <stdexcept>

static void Speak(const std::string& code)
{
    const auto language = TextManager::FindLanguage(code);
    if (!language)
        throw std::runtime_error("the game doesn't speak '" + code + "'");
    TextManager::SetLanguage(*language);
}

static void SelectStage(const std::string& name)
{
    DataManager::Init();
    const StageData* stage = DataManager::GetStageData(name);
    if (!stage)
        throw std::runtime_error("there is no stage '" + name + "'");
    UserProfile::SelectedStageData = *stage;
}

static constexpr const char* StartScene = "Gallery";

static std::string FirstScene(const Options& options)
{
    if (!options.Template.empty())
    {
        if (!Template::Find(options.Template)) // a faulty one tells its faults
            throw std::runtime_error("there is no template '" + options.Template + "'");
        return "GalleryShowcase";
    }
    if (!options.Scene.empty())
        return options.Scene;
    return options.Stage.empty() ? StartScene : "GamePlay";
}

int main(int count, char** arguments)
try
{
    const Options options = Options::Parse({arguments + 1, arguments + count});
    if (options.WantsHelp)
    {
        std::fputs(Options::Help().c_str(), stdout);
        return 0;
    }
    Program program(options);
    program.SetIcon("UI/warden");
    OptionManager::Init();
    TextManager::Init();
    if (!options.Language.empty())
        Speak(options.Language);
    if (!options.Stage.empty())
        SelectStage(options.Stage);
    BattleScene::ReturnScene = StartScene;

    UserProfile::SetEncryption(true);
    World& world = program.GetWorld();
    world.FrameEnding.Add(&world.Lasting(), UserProfile::EndFrame);
    const int answer = program.Run(FirstScene(options));
    UserProfile::Close();
    return answer;
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "%s\n", error.what());
    return 2;
}
