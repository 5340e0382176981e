#include "balance/Settings.h"

#include "engine/core/ParseNumber.h"

#include <algorithm>
#include <stdexcept>

const char* const Help =
    "usage: balance [options] [stage ...]\n"
    "Lets a bot play the named stages, or all there are, in two styles: one piles up the "
    "strongest\n"
    "machine, one combines.\n"
    "  --seed N      chance of the first game; the next ones follow (1)\n"
    "  --games N     games of each style on each stage (3)\n"
    "  --style S     only 'pile' or 'combine'\n"
    "  --level N     the player's level (as one has it who has won all stages before)\n"
    "  --later N     he comes back after winning so many stages more (0), and tries several "
    "belts first\n"
    "  --mastery N   of all his traps (what his gems buy)\n"
    "  --gold N      more to begin with, or less (0)\n"
    "  --campaign    he has used the world map: land, buildings, shop, sigils, skills\n"
    "  --runes N     mild ones that he carried to each victory before (0)\n"
    "  --ascension N he has won it all so often, and began anew (0); he tries several belts, too\n"
    "  --kit KIT     the stage is the first one of a run\n"
    "  --with THING  he owns it besides, as land:Forest=30, building:Armory, sigil:Rage, "
    "rune:Fort,\n"
    "                skill:Might=20, machine:Bolt, or in a run relic:Common_CreditCard\n"
    "  --worth WHAT  by how much tougher visitors may be with one thing, with each of a kind "
    "(land,\n"
    "                building, sigil, rune, skill, relic, machine) or with each of 'all' kinds, on "
    "the\n"
    "                named stages or on three short ones; relics need --runs\n"
    "  --table       prints what came of each stage as a table, with the map and without\n"
    "  --exam        prints as a table who wins with the map: who buys to the end, who stops in "
    "the\n"
    "                middle, and a person, with the gold that he keeps\n"
    "  --pause N     seconds of battle between two purchases (0; a person takes 16)\n"
    "  --until N     buys nothing more after so many percent of the waves (100)\n"
    "  --strength    looks for the health at which visitors win every other game, in percent of "
    "theirs,\n"
    "                without the map and with it: tells apart what is never lost\n"
    "  --health N    of all visitors, in percent (100)\n"
    "  --jobs N      at a time (1)\n"
    "  --sacrifices N  of 1,000 gold, in the first half of the battle (0)\n"
    "  --runs N      goes on so many runs with each kit instead, or with the one of --kit; with\n"
    "                '--worth relic' or 'all' it tells what relics were worth there\n"
    "  --whole       plays the real game instead, through all its windows: the campaign, an "
    "ascension "
    "and\n"
    "                five runs; tells each warning and dead end. With --kit it plays runs alone, "
    "as\n"
    "                somebody who knows them well\n"
    "  --saves FOLDER  the whole game goes on there\n"
    "  --missions    tries for each mission instead, in games of its own\n"
    "  --traps       also tells what each kind of trap earned, and who got through\n"
    "  --map         also draws what stood where at the end of the last game\n"
    "  --waves       plays nothing, but tells who comes in which wave\n";

static int ReadNumber(const std::string& option, const std::string& text, int least = 0)
{
    const auto number = ParseNumber<int>(text);
    if (!number || *number < least)
        throw std::runtime_error("'" + text + "' is no number for " + option);
    return *number;
}

Settings ReadSettings(const std::vector<std::string>& arguments)
{
    Settings settings;
    for (std::size_t i = 0; i < arguments.size(); ++i)
    {
        const std::string& option = arguments[i];
        const auto value = [&]() -> const std::string& {
            if (i + 1 == arguments.size())
                throw std::runtime_error("a value is missing after " + option);
            return arguments[++i];
        };
        if (option == "--seed")
            settings.Seed = ReadNumber(option, value());
        else if (option == "--games")
            settings.Games = std::max(ReadNumber(option, value()), 1);
        else if (option == "--runs")
            settings.Runs = ReadNumber(option, value(), 1);
        else if (option == "--level")
            settings.Level = ReadNumber(option, value());
        else if (option == "--later")
            settings.StagesMore = ReadNumber(option, value());
        else if (option == "--mastery")
            settings.Mastery = ReadNumber(option, value());
        else if (option == "--gold")
            settings.Gold = ReadNumber(option, value(), -100'000);
        else if (option == "--sacrifices")
            settings.Sacrifices = ReadNumber(option, value());
        else if (option == "--campaign")
            settings.UsesMap = true;
        else if (option == "--table")
            settings.MakesTable = true;
        else if (option == "--exam")
            settings.IsExam = true;
        else if (option == "--pause")
            settings.Pace.Pause = ReadNumber(option, value());
        else if (option == "--until")
            settings.Pace.Until = static_cast<float>(ReadNumber(option, value())) / 100;
        else if (option == "--strength")
            settings.SeeksLimit = true;
        else if (option == "--health")
            settings.Health = static_cast<float>(ReadNumber(option, value(), 1)) / 100;
        else if (option == "--runes")
            settings.Runes = ReadNumber(option, value());
        else if (option == "--ascension")
            settings.Lives = ReadNumber(option, value());
        else if (option == "--jobs")
            settings.Jobs = std::max(ReadNumber(option, value()), 1);
        else if (option == "--kit")
            settings.Kit = value();
        else if (option == "--with")
            settings.Possessions.push_back(Possession::Read(value()));
        else if (option == "--worth")
        {
            for (const Possession& thing : Possession::ReadAll(value()))
                settings.Compared.push_back(thing);
        }
        else if (option == "--whole")
            settings.IsWhole = true;
        else if (option == "--saves")
            settings.Saves = value();
        else if (option == "--missions")
            settings.TriesMissions = true;
        else if (option == "--traps")
            settings.ShowsTraps = true;
        else if (option == "--map")
            settings.ShowsMap = true;
        else if (option == "--waves")
            settings.ShowsWaves = true;
        else if (option == "--style")
        {
            const std::string& style = value();
            if (style != "pile" && style != "combine")
                throw std::runtime_error("there is no style '" + style + "'");
            settings.Styles = {style == "pile" ? Bot::Style::Pile : Bot::Style::Combine};
        }
        else if (option.starts_with("-"))
            throw std::runtime_error("there is no option '" + option + "'\n" + Help);
        else
            settings.Stages.push_back(option);
    }
    if (!settings.Compared.empty() && settings.Stages.empty())
    {
        // Short battles of somebody who can pay for all kinds of machines.
        settings.Stages = {"DangerZone", "ShapersStand", "Octarium"};
        settings.Level = settings.Level > 0 ? settings.Level : 20;
        settings.Mastery = settings.Mastery > 0 ? settings.Mastery : 10;
    }
    constexpr int RunsOfWholeGame = 5;
    if (settings.IsWhole && settings.Runs == 0)
        settings.Runs = RunsOfWholeGame;
    // Relics are found in runs only.
    const bool hasRelics =
        std::ranges::count(settings.Possessions, Possession::Kind::relic, &Possession::What) > 0 ||
        std::ranges::count(settings.Compared, Possession::Kind::relic, &Possession::What) > 0;
    if (hasRelics && settings.Kit.empty() && settings.Runs == 0)
        settings.Kit = "warden";
    return settings;
}
