/*
 * Turns the words of the command line into one Settings value. ReadSettings looks each word up in
 * two tables, one of plain switches and one of whole numbers, then in a chain of options that need
 * a reading of their own; a word that doesn't begin with a dash is a stage. Complete runs only
 * when everything is read, so it can tell what was left open whatever the order of the options.
 * WithoutWindow makes the options of the real game from the same values.
 */
#include "balance/Settings.h"

#include "engine/core/ParseNumber.h"

#include <algorithm>
#include <iterator>
#include <stdexcept>

// A raw string, so line breaks and indents come out as they stand here. It also follows the
// message about an unknown option. The defaults in brackets are typed by hand: who changes Games =
// 3 in Settings must change the (3) here, too.
const char* const Help = R"(usage: balance [options] [stage ...]
Lets a bot play the named stages, or all there are, in two styles: one piles up the strongest
machine, one combines.
  --seed N      chance of the first game; the next ones follow (1)
  --games N     games of each style on each stage (3)
  --style S     only 'pile' or 'combine'
  --level N     the player's level (as one has it who has won all stages before)
  --later N     he comes back after winning so many stages more (0), and tries several belts first
  --mastery N   of all his traps (what his gems buy)
  --gold N      more to begin with, or less (0)
  --campaign    he has used the world map: land, buildings, shop, sigils, skills
  --runes N     mild ones that he carried to each victory before (0)
  --ascension N he has won it all so often, and began anew (0); he tries several belts, too
  --kit KIT     the stage is the first one of a run
  --with THING  he owns it besides, as land:Forest=30, building:Armory, sigil:Rage, rune:Fort,
                skill:Might=20, machine:Bolt, or in a run relic:Common_CreditCard
  --worth WHAT  by how much tougher visitors may be with one thing, with each of a kind (land,
                building, sigil, rune, skill, relic, machine) or with each of 'all' kinds, on the
                named stages or on three short ones; relics need --runs
  --table       prints what came of each stage as a table, with the map and without
  --exam        prints as a table who wins with the map: who buys to the end, who stops in the
                middle, and a person, with the gold that he keeps
  --pause N     seconds of battle between two purchases (0; a person takes 16)
  --until N     buys nothing more after so many percent of the waves (100)
  --strength    looks for the health at which visitors win every other game, in percent of theirs,
                without the map and with it: tells apart what is never lost
  --health N    of all visitors, in percent (100)
  --jobs N      at a time (1)
  --sacrifices N  of 1,000 gold, in the first half of the battle (0)
  --runs N      goes on so many runs with each kit instead, or with the one of --kit; with
                '--worth relic' or 'all' it tells what relics were worth there
  --whole       plays the real game instead, through all its windows: the campaign, an ascension and
                five runs; tells each warning and dead end. With --kit it plays runs alone, as
                somebody who knows them well
  --killed      plays the real game by lot, --games times, and ends it at any moment; tells what
                somebody who comes back has lost, or has only in part
  --saves FOLDER  the whole game goes on there
  --missions    tries for each mission instead, in games of its own
  --traps       also tells what each kind of trap earned, and who got through
  --things      also tells what the things of the level lost by accident, and when they broke
  --map         also draws what stood where at the end of the last game
  --waves       plays nothing, but tells who comes in which wave
  --promises    puts each machine, or the one of --with, before a steady crowd without and with each
                of its traits and charms, and each sigil, skill and relic; lists what does nothing,
                weakens, or grows without bounds
)";

namespace
{
// Ties a word to a bool of Settings by a pointer to member, so that a new switch needs a line in
// the table and no branch in ReadSettings.
struct Switch
{
    std::string_view Option;
    bool Settings::*IsOn;
};
constexpr Switch Switches[] = {
    {"--campaign", &Settings::UsesMap}, {"--table", &Settings::MakesTable},
    {"--exam", &Settings::IsExam},      {"--strength", &Settings::SeeksLimit},
    {"--whole", &Settings::IsWhole},    {"--missions", &Settings::TriesMissions},
    {"--traps", &Settings::ShowsTraps}, {"--map", &Settings::ShowsMap},
    {"--waves", &Settings::ShowsWaves}, {"--promises", &Settings::TriesPromises},
    {"--killed", &Settings::IsKilled},  {"--things", &Settings::ShowsThings},
};

// Like a Switch, but for an int that is read from the next word. A number below Least is refused.
struct Count
{
    std::string_view Option;
    int Settings::*Number;
    int Least = 0;
};
// Runs begin at 1 here, so a Runs of 0 means that nobody asked for any, which Complete relies on.
// Gold alone may be negative, for a poorer start.
constexpr Count Counts[] = {
    {"--seed", &Settings::Seed},           {"--games", &Settings::Games, 1},
    {"--runs", &Settings::Runs, 1},        {"--level", &Settings::Level},
    {"--later", &Settings::StagesMore},    {"--mastery", &Settings::Mastery},
    {"--gold", &Settings::Gold, -100'000}, {"--sacrifices", &Settings::Sacrifices},
    {"--runes", &Settings::Runes},         {"--ascension", &Settings::Lives},
    {"--jobs", &Settings::Jobs, 1},
};

// Text that doesn't parse and a number below least throw the same message: --games 0 gives "'0' is
// no number for --games".
int ReadNumber(const std::string& option, const std::string& text, int least = 0)
{
    const auto number = ParseNumber<int>(text);
    if (!number || *number < least)
        throw std::runtime_error("'" + text + "' is no number for " + option);
    return *number;
}

// The least is in percent, like the text: --health 1 gives 0.01, and --health 0 is refused. The
// cast comes before the division, since whole numbers would turn 80 into 0 instead of 0.8.
float ReadPercent(const std::string& option, const std::string& text, int least = 0)
{
    return static_cast<float>(ReadNumber(option, text, least)) / 100;
}

Bot::Style ReadStyle(const std::string& style)
{
    if (style != "pile" && style != "combine")
        throw std::runtime_error("there is no style '" + style + "'");
    return style == "pile" ? Bot::Style::Pile : Bot::Style::Combine;
}

// What follows from the rest where it wasn't asked for.
void Complete(Settings& settings)
{
    if (!settings.Compared.empty() && settings.Stages.empty())
    {
        // Short battles of somebody who can pay for all kinds of machines.
        settings.Stages = {"DangerZone", "ShapersStand", "Octarium"};
        // A level of 0 counts as not given, so even an explicit --level 0 becomes 20; the same
        // goes for the mastery below. Where stages are named, neither is touched.
        settings.Level = settings.Level > 0 ? settings.Level : 20;
        settings.Mastery = settings.Mastery > 0 ? settings.Mastery : 10;
    }
    // Has to come before the choice of a kit below: --whole sets Runs to 5, and with runs to play
    // no kit is put in for the sake of relics. A number given by --runs stays.
    constexpr int RunsOfWholeGame = 5;
    if (settings.IsWhole && settings.Runs == 0)
        settings.Runs = RunsOfWholeGame;
    // Relics are found in runs only.
    const auto hasRelics = [](const std::vector<Possession>& things) {
        return std::ranges::count(things, Possession::Kind::relic, &Possession::What) > 0;
    };
    // With a relic and neither --kit nor --runs, the stage becomes the first one of a run with
    // this kit. With --runs 4 the kit stays empty, as there are runs already.
    if ((hasRelics(settings.Possessions) || hasRelics(settings.Compared)) && settings.Kit.empty() &&
        settings.Runs == 0)
        settings.Kit = "warden";
}
} // namespace

Settings ReadSettings(const std::vector<std::string>& arguments)
{
    Settings settings;
    for (std::size_t i = 0; i < arguments.size(); ++i)
    {
        // Still refers to the same word after value() has moved i on, so messages name the option
        // and not its value.
        const std::string& option = arguments[i];
        // Takes the next word whatever it looks like, so --gold -500 works, and moves i, so that
        // the loop doesn't read that word as an option. Each call uses up a word.
        const auto value = [&]() -> const std::string& {
            if (i + 1 == arguments.size())
                throw std::runtime_error("a value is missing after " + option);
            return arguments[++i];
        };
        // Names must match in full: --games=5 is in neither table and ends as an unknown option.
        // In settings.*known->IsOn the arrow binds first: the table gives the member, which is
        // then applied to settings.
        if (const auto known = std::ranges::find(Switches, option, &Switch::Option);
            known != std::end(Switches))
            settings.*known->IsOn = true;
        else if (const auto count = std::ranges::find(Counts, option, &Count::Option);
                 count != std::end(Counts))
            settings.*count->Number = ReadNumber(option, value(), count->Least);
        else if (option == "--pause")
            settings.Pace.Pause = ReadNumber(option, value());
        else if (option == "--until")
            settings.Pace.Until = ReadPercent(option, value());
        else if (option == "--health")
            settings.Health = ReadPercent(option, value(), 1);
        else if (option == "--kit")
            settings.Kit = value();
        else if (option == "--with")
            settings.Possessions.push_back(Possession::Read(value()));
        else if (option == "--worth")
            std::ranges::copy(Possession::ReadAll(value()), std::back_inserter(settings.Compared));
        else if (option == "--saves")
            settings.Saves = value();
        else if (option == "--return") // said by --killed alone
            settings.Return = value();
        else if (option == "--style")
            settings.Styles = {ReadStyle(value())};
        else if (option.starts_with("-"))
            throw std::runtime_error("there is no option '" + option + "'\n" + Help);
        else
            settings.Stages.push_back(option);
    }
    Complete(settings);
    return settings;
}

Options Settings::WithoutWindow() const
{
    Options options;
    options.HasWindow = false;
    options.IsSilent = true;
    options.Width = 640; // as plays count
    options.Height = 360;
    options.Saves = Saves;
    options.AreSavesForgotten = true;
    options.Seed = Seed;
    return options;
}
