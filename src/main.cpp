#include "engine/program/Program.h"
#include "scenes/battle/BattleScene.h"

#include <cstdio>
#include <exception>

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
    BattleScene::SelectedStage = options.Stage;
    return program.Run(!options.Scene.empty()   ? options.Scene
                       : !options.Stage.empty() ? "GamePlay"
                                                : "Gallery");
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "%s\n", error.what());
    return 2;
}
