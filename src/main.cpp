#include "data/texts/TextManager.h"
#include "engine/program/Program.h"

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

static std::string FirstScene(const Options& options)
{
    if (!options.Template.empty())
        return "GalleryShowcase";
    return options.Scene.empty() ? "Gallery" : options.Scene;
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
    TextManager::Init();
    if (!options.Language.empty())
        Speak(options.Language);
    return program.Run(FirstScene(options));
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "%s\n", error.what());
    return 2;
}
