/*
 * Reads the command line, sets up the program and the game's world, carries out what the player
 * asked for, and runs the first scene. The helpers throw when they are given a name they don't
 * know, and the handler at the end of main shows the message and returns 2. Language, stage and
 * sample player are dealt with before the scene starts, because it is to find them in place.
 */
#include "data/DataManager.h"
#include "data/options/OptionManager.h"
#include "data/texts/TextManager.h"
#include "engine/core/GameName.h"
#include "engine/program/Program.h"
#include "engine/render/Window.h"
#include "engine/scene/Template.h"
#include "profile/SamplePlayer.h"
#include "profile/UserProfile.h"
#include "scenes/OpenGame.h"
#include "scenes/gallery/GalleryShowcase.h"
#include "ui/framework/input/MouseCursor.h"
#include "ui/framework/transitions/BattleRoad.h"

#include <cstdio>
#include <exception>
#include <stdexcept>

static void Speak(const std::string& code)
{
    // Gives nothing for an unknown code, which is then named in the error.
    const auto language = TextManager::FindLanguage(code);
    if (!language)
        throw std::runtime_error("the game doesn't speak '" + code + "'");
    TextManager::Speak(*language);
}

static void SelectStage(const std::string& name)
{
    // The stages are looked up in this data, so it comes first. OpenSamplePlayer does the same, as
    // either option may be given without the other.
    DataManager::Init();
    const StageData* stage = DataManager::GetStageData(name);
    if (!stage)
        throw std::runtime_error("there is no stage '" + name + "'");
    BattleRoad::Choose(*stage);
}

static void OpenSamplePlayer(const std::string& kind)
{
    DataManager::Init();
    if (kind == "run")
        SamplePlayer::OpenRun();
    else if (kind == "run-won" || kind == "run-lost")
        SamplePlayer::OpenEndOfRun(kind == "run-won");
    else if (kind == "campaign")
    {
        SamplePlayer::OpenCampaign();
        SamplePlayer::LayWorld();
    }
    else if (kind == "new")
        UserProfile::InitForTitle();
    else
        throw std::runtime_error("there is no player '" + kind + "'");
    // Reached with a known kind only; any other has thrown by now.
    UserProfile::IsShow = true;
}

static constexpr const char* StartScene = "Splash";

// What the player may ask for beside the engine's own options.
struct Wishes
{
    std::string Stage, Template, Player, Language;

    std::vector<Options::Own> AsOptions()
    {
        // Makes a setter that writes into the given member. It holds a reference, so these Wishes
        // must outlive the options made from them.
        const auto into = [](std::string& wish) {
            return [&wish](const std::string& value) { wish = value; };
        };
        return {{"--stage", "NAME", "begin with a battle on this stage", into(Stage)},
                {"--show", "TEMPLATE", "show one window or thing alone", into(Template)},
                {"--player", "KIND",
                 "a sample one, who is never saved: new, campaign, run,\n"
                 "                                  run-won or run-lost",
                 into(Player)},
                {"--language", "CODE", "en, de, ...", into(Language)}};
    }
};

static std::string FirstScene(const Options& options, const Wishes& wishes)
{
    // A template goes before a scene, and a scene before a stage: with both --show and --stage,
    // the gallery opens. With none of them it is the StartScene.
    if (!wishes.Template.empty())
    {
        if (!Template::Find(wishes.Template)) // a faulty one tells its faults
            throw std::runtime_error("there is no template '" + wishes.Template + "'");
        // Some templates can't be shown alone; the answer is empty for those that can.
        if (const auto need = GalleryShowcase::NeedOf(wishes.Template); !need.empty())
            throw std::runtime_error(wishes.Template + " needs " + std::string(need));
        GalleryShowcase::ShownTemplate = wishes.Template;
        return "GalleryShowcase";
    }
    if (!options.Scene.empty())
        return options.Scene;
    return wishes.Stage.empty() ? StartScene : "GamePlay";
}

int main(int count, char** arguments)
try
{
    GameName = "Tarnholt";
    Wishes wishes;
    // The first argument is the program's own name and is left out.
    const Options options = Options::Parse({arguments + 1, arguments + count}, wishes.AsOptions());
    // Answered before the Program is made, so asking for help starts nothing.
    if (options.WantsHelp)
    {
        std::printf("Defend your lair with traps. Without options, the game begins.\n\n%s",
                    Options::Help(wishes.AsOptions()).c_str());
        return 0;
    }
    Program program(options);
    program.SetIcon("UI/warden");
    MouseCursor::Set(CursorType::Default);
    OpenGame(program.GetWorld());
    // A width from the command line wins over the remembered display, and without a window there
    // is nothing to set.
    if (!options.Width && options.HasWindow)
        OptionManager::RecallDisplay();
    if (!wishes.Language.empty())
        Speak(wishes.Language);
    if (!wishes.Stage.empty())
        SelectStage(wishes.Stage);
    // A template shown alone gets the campaign player unless another was asked for. This must
    // stand before the check below, which opens the player.
    if (!wishes.Template.empty() && wishes.Player.empty())
        wishes.Player = "campaign";
    if (!wishes.Player.empty())
        OpenSamplePlayer(wishes.Player);
    // FirstScene is worked out before Run begins, so a wrong template name ends the program before
    // any scene runs.
    const int answer = program.Run(FirstScene(options, wishes));
    UserProfile::Close();
    return answer;
}
catch (const std::exception& error)
{
    // This handler belongs to the whole function, so the program and the other locals are already
    // destroyed here.
    Window::ShowFailure(error.what());
    return 2;
}
