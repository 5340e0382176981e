/*
 * Turns the text of a score into notes with times in seconds. The reader first goes through all
 * lines and collects players, sections with their chords, and parts, which stay plain text. Only
 * then does it play the sections in their order: each part is read into beats against the
 * section's chords, and each beat becomes a note with swing, accents and small random deviations.
 * Errors are thrown deep inside and gain the line, or the section and player, on their way out.
 */
#include "Score.h"

#include "engine/math/Random.h"

#include <fmt/core.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <sstream>
#include <stdexcept>

namespace
{
using Words = std::vector<std::string>;

Words Split(const std::string& text)
{
    std::istringstream stream(text);
    Words words;
    for (std::string word; stream >> word;)
        words.push_back(word);
    return words;
}

// Marked noreturn so that functions with a result may end in it without a return.
[[noreturn]] void Fail(const std::string& reason) { throw std::runtime_error(reason); }

// The try around the whole body turns what std::stod throws, for no number as for one out of
// range, into a message with the word in it.
double NumberIn(const std::string& word)
try
{
    return std::stod(word);
}
catch (const std::exception&)
{
    Fail("'" + word + "' is no number");
}

// Program numbers of General MIDI, counted from 0. Names for drums are kept apart, because there
// the number is a key and not a program.
const std::map<std::string, int> Programs{
    {"piano", 0},     {"harpsichord", 6},  {"celesta", 8},       {"glockenspiel", 9},
    {"musicbox", 10}, {"vibraphone", 11},  {"marimba", 12},      {"xylophone", 13},
    {"bells", 14},    {"organ", 19},       {"accordion", 21},    {"guitar", 24},
    {"violin", 40},   {"viola", 41},       {"cello", 42},        {"contrabass", 43},
    {"tremolo", 44},  {"pizzicato", 45},   {"harp", 46},         {"timpani", 47},
    {"strings", 48},  {"slowstrings", 49}, {"choir", 52},        {"trumpet", 56},
    {"trombone", 57}, {"tuba", 58},        {"mutedtrumpet", 59}, {"horn", 60},
    {"brass", 61},    {"oboe", 68},        {"englishhorn", 69},  {"bassoon", 70},
    {"clarinet", 71}, {"piccolo", 72},     {"flute", 73},        {"recorder", 74},
    {"ocarina", 79}};

const std::map<std::string, int> Drums{
    {"kick", 36},     {"stick", 37},      {"snare", 38},       {"clap", 39},      {"lowtom", 41},
    {"hat", 42},      {"midtom", 45},     {"openhat", 46},     {"hightom", 48},   {"crash", 49},
    {"ride", 51},     {"tambourine", 54}, {"cowbell", 56},     {"vibraslap", 58}, {"cabasa", 69},
    {"maracas", 70},  {"guiro", 73},      {"claves", 75},      {"highblock", 76}, {"lowblock", 77},
    {"triangle", 81}, {"shaker", 82},     {"sleighbells", 83}, {"castanets", 85}};

// The index is the letter counted from c, as LetterAt returns it, not from a.
constexpr int Scale[] = {0, 2, 4, 5, 7, 9, 11}; // semitones of c d e f g a b

// Both are needed: the nearest octave is chosen by letters, where c and cs are the same step,
// while the key carries the sign and is what sounds.
struct Pitch
{
    int Step = 0; // letters since the lowest c
    int Key = 0;
};

// Reads a letter with its sign, and goes on behind it.
int LetterAt(const std::string& word, std::size_t& at, int& sign)
{
    const int letter = at < word.size() ? word[at] - 'a' : -1;
    if (letter < 0 || letter > 6)
        Fail("'" + word + "' is no note");
    ++at;
    sign = 0;
    for (; at < word.size() && (word[at] == 's' || word[at] == 'f'); ++at)
        sign += word[at] == 's' ? 1 : -1;
    // An a is 0 in the alphabet and becomes 5, a c is 2 and becomes 0.
    return (letter + 5) % 7; // counted from c
}

// For "d3" the octave is 3 + 1 = 4, so the step is 4 * 7 + 1 = 29 and the key 4 * 12 + 2 = 50. A
// word without an octave fails in NumberIn.
Pitch AbsolutePitch(const std::string& word) // "d3"
{
    std::size_t at = 0;
    int sign = 0;
    const int letter = LetterAt(word, at, sign);
    const int octave = static_cast<int>(NumberIn(word.substr(at))) + 1;
    return {octave * 7 + letter, octave * 12 + Scale[letter] + sign};
}

// Takes the letter in the octave where it lies at most three letters from the note before; signs
// don't count. After d3, step 29, a "b" first gives 28 + 6 = 34, which is 5 above, so it falls to
// 27, the b below, with key 47. One correction is enough, as the first guess is at most six
// letters off.
Pitch NearestPitch(const std::string& word, std::size_t& at, Pitch before)
{
    int sign = 0;
    const int letter = LetterAt(word, at, sign);
    int step = before.Step - before.Step % 7 + letter;
    if (step - before.Step > 3)
        step -= 7;
    else if (before.Step - step > 3)
        step += 7;
    // Marks move on from the nearest octave, and the next note is measured from where they lead.
    for (; at < word.size() && (word[at] == '\'' || word[at] == ','); ++at)
        step += word[at] == '\'' ? 7 : -7;
    return {step, step / 7 * 12 + Scale[step % 7] + sign};
}

struct Chord
{
    int Root = 0, Bass = 0; // semitones above c
    std::vector<int> Tones; // above the root
};

Chord ReadChord(const std::string& word)
{
    // Each kind has at least three tones, and KeysOf relies on that when it takes the second and
    // third without a check. Keep to it when adding one.
    static const std::map<std::string, std::vector<int>> kinds{{"", {0, 4, 7}},
                                                               {"m", {0, 3, 7}},
                                                               {"7", {0, 4, 7, 10}},
                                                               {"m7", {0, 3, 7, 10}},
                                                               {"maj7", {0, 4, 7, 11}},
                                                               {"6", {0, 4, 7, 9}},
                                                               {"m6", {0, 3, 7, 9}},
                                                               {"dim", {0, 3, 6, 9}},
                                                               {"aug", {0, 4, 8}},
                                                               {"sus4", {0, 5, 7}},
                                                               {"mM7", {0, 3, 7, 11}},
                                                               {"m7f5", {0, 3, 6, 10}},
                                                               {"7f9", {0, 4, 7, 10, 13}},
                                                               {"5", {0, 7, 12}}};
    const auto toneAt = [&](std::size_t& at) {
        std::string lower = word;
        // Only the letter is lowered, on a copy: case matters in the rest of the word, where "m7"
        // and "mM7" differ.
        lower[at] = static_cast<char>(std::tolower(lower[at]));
        // In chords a flat is b and a sharp #, so that "Bf" isn't needed beside "Bm".
        int sign = 0;
        const int letter = (lower[at] - 'a' + 5) % 7;
        if (lower[at] < 'a' || lower[at] > 'g')
            Fail("'" + word + "' is no chord");
        for (++at; at < word.size() && (word[at] == 'b' || word[at] == '#'); ++at)
            sign += word[at] == '#' ? 1 : -1;
        // The 12 keeps a flattened c from going negative: "Cb" gives (0 - 1 + 12) % 12 = 11.
        return (Scale[letter] + sign + 12) % 12;
    };
    std::size_t at = 0;
    Chord chord;
    chord.Root = chord.Bass = toneAt(at);
    std::size_t slash = word.find('/', at);
    // What lies between the root and the slash is the kind. In "F#m7/C#" the root takes two
    // letters and gives 6, the kind is "m7", and the bass behind the slash is 1. Without a slash
    // the kind reaches to the end and the bass stays the root.
    const auto kind = kinds.find(word.substr(at, slash == word.npos ? slash : slash - at));
    if (kind == kinds.end())
        Fail("'" + word + "' is no chord");
    chord.Tones = kind->second;
    if (slash != word.npos)
        chord.Bass = toneAt(++slash);
    return chord;
}

struct Section
{
    // One entry for each bar, with the chords that share it equally. Their number sets the length
    // of the section.
    std::vector<std::vector<Chord>> Bars;
    // Kept as text until the section is played, so that a section made like another can change the
    // chords and have the same patterns follow them.
    std::map<std::string, std::string> Parts; // by player
};

// A note in beats from the beginning of the section.
struct Beat
{
    int Key = 0;
    double Begin = 0, Length = 0;
    // Added to the strength of the note, so below 0 it is softer.
    int Accent = 0;
    bool IsShort = false;
};

struct Dynamics
{
    // What holds for a part that names no dynamics. The strength runs from one to the other over
    // the section.
    double Begin = 76, End = 76;
};

// An unknown word is no error here, since that is how ReadBeats learns that a part starts with its
// notes.
std::optional<int> StrengthOf(const std::string& word)
{
    static const std::map<std::string, int> known{{"pp", 40}, {"p", 52}, {"mp", 64},
                                                  {"mf", 77}, {"f", 93}, {"ff", 112}};
    const auto found = known.find(word);
    return found == known.end() ? std::nullopt : std::optional(found->second);
}

std::optional<Dynamics> ReadDynamics(const std::string& word)
{
    // "p<f" goes from 52 to 93. The way follows from the two names, not from the sign between
    // them. A chord such as "<c" has nothing before its sign and so isn't taken for dynamics.
    const std::size_t way = word.find_first_of("<>");
    const auto begin = StrengthOf(word.substr(0, way));
    const auto end = way == word.npos ? begin : StrengthOf(word.substr(way + 1));
    if (!begin || !end)
        return std::nullopt;
    return Dynamics{static_cast<double>(*begin), static_cast<double>(*end)};
}

// All the work is done in the constructor, so a reader that exists has a complete score.
class Reader
{
public:
    Reader(const std::string& text, int seed) : _random(seed)
    {
        std::istringstream lines(text);
        int number = 0;
        for (std::string line; std::getline(lines, line);)
        {
            ++number;
            // A # begins a comment only at the start of the line or after a space, so that chords
            // like F#m stay whole.
            line = line.substr(0, line.find('#') == 0 ? 0 : line.find(" #"));
            try
            {
                if (Words words = Split(line); !words.empty())
                    ReadLine(words);
            }
            catch (const std::exception& error)
            {
                Fail(fmt::format("line {}: {}", number, error.what()));
            }
        }
        if (_order.empty())
            Fail("nothing is played");
        // Playing waits until all lines are read, so players, tempo and swing may stand anywhere
        // in the text. There is one tempo for the whole score, the last that was read.
        double begin = 0; // in beats
        for (const std::string& name : _order)
        {
            // A section may be played several times; the loop goes back to its first time.
            if (name == _loop && _score.LoopFrom < 0)
                _score.LoopFrom = Seconds(begin);
            begin += Play(name, begin);
        }
        _score.Seconds = Seconds(begin);
        if (!_loop.empty() && _score.LoopFrom < 0)
            Fail("the loop begins at a section that isn't played");
        // Notes were added section by section and player by player. Stable, so that those which
        // begin together keep that order.
        std::stable_sort(
            _score.Notes.begin(), _score.Notes.end(),
            [](const Note& one, const Note& other) { return one.Begin < other.Begin; });
    }

    // Moves the score out, and therefore can be called only on a reader that is about to go.
    Score Result() && { return std::move(_score); }

private:
    double Seconds(double beats) const { return beats * 60 / _tempo; }

    void ReadLine(const Words& words)
    {
        const std::string& first = words[0];
        const auto number = [&] { return words.size() > 1 ? NumberIn(words[1]) : 0; };
        if (first == "tempo")
            _tempo = number();
        else if (first == "beats")
            _beats = number();
        else if (first == "swing")
            _swing = number();
        else if (first == "loudness")
            _score.Loudness = number();
        else if (first == "hall")
            _score.HallSeconds = number();
        else if (first == "lowers")
            _score.LowersMusic = number();
        else if (first == "player")
            ReadPlayer(words);
        else if (first == "section")
        {
            // The chords and parts that follow belong to this section. Clearing _named lets the
            // first line of each name replace what was copied by "like", and further lines add to
            // it. The section copied must stand earlier in the text.
            _open = words.at(1);
            _named.clear();
            if (words.size() > 3 && words[2] == "like")
                _sections[_open] = FindSection(words[3]);
            else
                _sections[_open] = {};
        }
        else if (first == "play")
            _order.assign(words.begin() + 1, words.end());
        else if (first == "loop")
            _loop = words.at(1);
        else if (first == "chords")
            ReadChords(words);
        else
            ReadPart(words);
    }

    void ReadPlayer(const Words& words)
    {
        Player player;
        player.Name = words.at(1);
        const std::string& sound = words.at(2);
        // Searching backwards from 0 looks at the beginning only. For "drum:kick" the name behind
        // the five letters is looked up among the drums.
        const bool isDrum = sound.rfind("drum:", 0) == 0;
        const auto& known = isDrum ? Drums : Programs;
        const auto found = known.find(isDrum ? sound.substr(5) : sound);
        if (found == known.end())
            Fail("there is no instrument '" + sound + "'");
        (isDrum ? player.DrumKey : player.Program) = found->second;
        // What follows the sound comes in pairs of a name and a value, in any order.
        for (std::size_t i = 3; i + 1 < words.size(); i += 2)
            if (words[i] == "around")
                player.Around = AbsolutePitch(words[i + 1]).Key;
            else if (words[i] == "volume")
                player.Volume = NumberIn(words[i + 1]);
            else if (words[i] == "pan")
                player.Pan = NumberIn(words[i + 1]);
            else if (words[i] == "room")
                player.Room = NumberIn(words[i + 1]);
            else if (words[i] == "short")
                player.Short = NumberIn(words[i + 1]);
            else if (words[i] == "loose")
                player.Loose = NumberIn(words[i + 1]);
            else
                Fail("a player has no '" + words[i] + "'");
        _score.Players.push_back(player);
    }

    // The reference stays valid while sections are added, as a map doesn't move its entries.
    // Before the first section line _open is empty, and chords or parts fail here.
    Section& FindSection(const std::string& name)
    {
        const auto found = _sections.find(name);
        if (found == _sections.end())
            Fail("there is no section '" + name + "'");
        return found->second;
    }

    // The place in the list is the player's number in the notes.
    int FindPlayer(const std::string& name) const
    {
        for (std::size_t i = 0; i < _score.Players.size(); ++i)
            if (_score.Players[i].Name == name)
                return static_cast<int>(i);
        Fail("there is no player '" + name + "'");
    }

    void ReadChords(const Words& words)
    {
        auto& bars = FindSection(_open).Bars;
        if (_named.insert({"chords", true}).second)
            bars.clear();
        // Each chords line starts a new bar, and a | at its end opens no further one: "chords C |
        // G |" makes two. Two | in a row leave a bar empty, which is refused below.
        bars.emplace_back();
        for (std::size_t i = 1; i < words.size(); ++i)
            if (words[i] != "|")
                bars.back().push_back(ReadChord(words[i]));
            else if (i + 1 < words.size())
                bars.emplace_back();
        for (const auto& bar : bars)
            if (bar.empty())
                Fail("a bar has no chord");
    }

    // Several lines of one player in one section are one after the other.
    void ReadPart(const Words& words)
    {
        // Called only for its failure: a line whose first word is neither a command nor a player
        // ends here.
        FindPlayer(words[0]);
        std::string& part = FindSection(_open).Parts[words[0]];
        // Later lines are joined with a |, so in written notes a line that another follows must
        // not end in one itself, or ReadNotes finds a bar without beats.
        if (_named.insert({words[0], true}).second)
            part.clear();
        else
            part += "| ";
        for (std::size_t i = 1; i < words.size(); ++i)
            part += words[i] + " ";
    }

    double Play(const std::string& name, double begin)
    {
        const Section& section = FindSection(name);
        if (section.Bars.empty())
            Fail("section " + name + " has no chords");
        // Chords alone decide how long a section is, in beats. A part that is just "-" is passed
        // over, which silences a player taken over from another section.
        const double length = static_cast<double>(section.Bars.size()) * _beats;
        for (std::size_t i = 0; i < _score.Players.size(); ++i)
            if (const auto part = section.Parts.find(_score.Players[i].Name);
                part != section.Parts.end() && part->second != "- ")
                try
                {
                    // Begins anew for each part, so dynamics don't last into the next section.
                    Dynamics dynamics;
                    const auto beats =
                        ReadBeats(section, _score.Players[i], part->second, dynamics);
                    for (const Beat& beat : beats)
                        Add(static_cast<int>(i), beat, begin, length, dynamics);
                }
                catch (const std::exception& error)
                {
                    Fail(fmt::format("section {}, {}: {}", name, _score.Players[i].Name,
                                     error.what()));
                }
        return length;
    }

    std::vector<Beat> ReadBeats(const Section& section, const Player& player,
                                const std::string& text, Dynamics& dynamics,
                                std::size_t followed = 0)
    {
        Words words = Split(text);
        // Only the first word of the whole part can be dynamics. A single "f" there means loud,
        // not the note; with a length, as "f4", it is the note.
        if (!words.empty())
            if (const auto read = ReadDynamics(words[0]))
            {
                dynamics = *read;
                words.erase(words.begin());
            }
        if (words.empty())
            return {};
        if (words[0] == "as")
        {
            const auto other = section.Parts.find(words.at(1));
            if (other == section.Parts.end())
                Fail("'" + words[1] + "' plays nothing here");
            // Each step leads to another part of the same section, so after as many steps as there
            // are parts one must have come twice. With two parts that follow each other, the third
            // call stops.
            if (followed == section.Parts.size())
                Fail("'" + words[1] + "' follows itself");
            // The follower keeps its own dynamics. The notes are read in the other player's
            // register and then moved by semitones: "as violin -12" plays an octave lower.
            Dynamics ignored;
            auto beats =
                ReadBeats(section, _score.Players[static_cast<std::size_t>(FindPlayer(words[1]))],
                          other->second, ignored, followed + 1);
            for (Beat& beat : beats)
                beat.Key += words.size() > 2 ? static_cast<int>(NumberIn(words[2])) : 0;
            return beats;
        }
        if (words[0] == "=")
            return ReadPatterns(section, player, {words.begin() + 1, words.end()});
        return ReadNotes(section, player, words);
    }

    // Fills the section by playing what there is again.
    std::vector<Beat> Repeat(std::vector<Beat> beats, int bars, const Section& section) const
    {
        const int wanted = static_cast<int>(section.Bars.size());
        // Only whole rounds are allowed: 2 bars fill 8 in four rounds, but 3 don't. The test for 0
        // must come first, as it guards the division.
        if (bars == 0 || wanted % bars != 0)
            Fail(fmt::format("{} bars don't fill {}", bars, wanted));
        // Taken before the loop, because the list grows while it is copied.
        const std::size_t count = beats.size();
        for (int round = 1; round < wanted / bars; ++round)
            for (std::size_t i = 0; i < count; ++i)
            {
                beats.push_back(beats[i]);
                beats.back().Begin += round * bars * _beats;
            }
        return beats;
    }

    std::vector<Beat> ReadNotes(const Section& section, const Player& player, const Words& words)
    {
        std::vector<Beat> beats;
        // The register's middle as the note before the first.
        Pitch before{player.Around / 12 * 7, player.Around};
        // Climbs letter by letter from the c below until it reaches the register. Around 50 starts
        // at step 28 with key 48 and stops at 29, the d.
        while (before.Step / 7 * 12 + Scale[before.Step % 7] < player.Around)
            ++before.Step;
        // The length lasts until another is given, and begins as one beat. The time runs on
        // through all bars.
        double length = 1, at = 0;
        int bar = 1;
        const auto closeBar = [&] {
            // Compares with the time since the section began, so a note can't reach over a bar
            // line. The tolerance takes up rounding, as with three notes of 4 / 6 beats.
            if (std::abs(at - bar * _beats) > 0.01)
                Fail(fmt::format("bar {} has {:.3g} beats", bar, at - (bar - 1) * _beats));
            ++bar;
        };
        for (std::size_t i = 0; i < words.size(); ++i)
        {
            if (words[i] == "|")
            {
                closeBar();
                continue;
            }
            std::string word = words[i];
            // Splitting at spaces has torn chords like "<c e g>2" apart; they are joined again up
            // to the closing sign.
            if (word[0] == '<')
                while (word.find('>') == word.npos && i + 1 < words.size())
                    word += " " + words[++i];

            std::size_t end = 0;
            std::vector<int> keys;
            if (word[0] == '<')
            {
                end = 1;
                Pitch first = before, last = before;
                while (end < word.size() && word[end] != '>')
                {
                    if (word[end] == ' ')
                    {
                        ++end;
                        continue;
                    }
                    // Within a chord each tone is nearest to the one before it, so the tones can
                    // climb beyond an octave.
                    last = NearestPitch(word, end, last);
                    if (keys.empty())
                        first = last;
                    keys.push_back(last.Key);
                }
                // The next note is measured from the first tone of the chord, not from its last.
                before = first;
                ++end;
            }
            else if (word[0] == 'r')
                end = 1;
            else
            {
                before = NearestPitch(word, end, before);
                keys.push_back(before.Key);
            }

            Beat beat;
            std::string lengths = word.substr(end);
            // Marks are taken from the end in either order, until only the length is left. They
            // hold for this note alone.
            while (!lengths.empty() && (lengths.back() == '>' || lengths.back() == '!'))
            {
                lengths.back() == '>' ? void(beat.Accent = 16) : void(beat.IsShort = true);
                lengths.pop_back();
            }
            if (!lengths.empty())
                length = ReadLength(lengths);
            beat.Begin = at;
            beat.Length = length;
            // A rest has no keys, so it adds nothing here and only moves the time on.
            for (int key : keys)
            {
                beat.Key = key;
                beats.push_back(beat);
            }
            at += length;
        }
        // The last bar may end without its sign, but is checked all the same. As bar counts the
        // open one, bar - 1 are closed.
        if (words.back() != "|")
            closeBar();
        return Repeat(std::move(beats), bar - 1, section);
    }

    // Counted in quarters, which are one beat. "4." is 1 * (2 - 0.5) = 1.5, a second dot makes
    // 1.75, and "2+8" is 2 + 0.5 = 2.5.
    static double ReadLength(const std::string& text) // "4.", "2+8"
    {
        double sum = 0;
        std::istringstream parts(text);
        for (std::string part; std::getline(parts, part, '+');)
        {
            const std::size_t dots = part.size() - std::min(part.find('.'), part.size());
            const double value = 4 / NumberIn(part.substr(0, part.size() - dots));
            sum += value * (2 - std::pow(0.5, static_cast<double>(dots)));
        }
        return sum;
    }

    std::vector<Beat> ReadPatterns(const Section& section, const Player& player, const Words& words)
    {
        std::vector<std::string> patterns;
        for (const std::string& word : words)
            if (word != "|")
                patterns.push_back(word);
        if (patterns.empty())
            Fail("there is no pattern");
        std::vector<Beat> beats;
        for (std::size_t bar = 0; bar < section.Bars.size(); ++bar)
        {
            // Patterns take turns bar by bar, so their number needn't divide the section. A |
            // between them is only for the eye.
            const std::string& pattern = patterns[bar % patterns.size()];
            const auto& chords = section.Bars[bar];
            // The signs share the bar equally: eight signs in four beats are half a beat each.
            const double step = _beats / static_cast<double>(pattern.size());
            // Set anew in each bar, so a - at its beginning holds nothing over from the bar
            // before.
            std::size_t held = beats.size(); // where the notes begin that - holds
            for (std::size_t i = 0; i < pattern.size(); ++i)
            {
                const char sign = pattern[i];
                if (sign == '-')
                {
                    for (std::size_t n = held; n < beats.size(); ++n)
                        beats[n].Length += step;
                    continue;
                }
                // Moved before the test for a rest, so that a - after a dot lengthens no earlier
                // note.
                held = beats.size();
                if (sign == '.')
                    continue;
                // With two chords and eight signs, the signs 0 to 3 take the first chord and 4 to
                // 7 the second.
                const Chord& chord = chords[i * chords.size() / pattern.size()];
                Beat beat;
                beat.Begin = (static_cast<double>(bar) * _beats) + static_cast<double>(i) * step;
                beat.Length = step;
                beat.Accent = sign == 'X' ? 18 : sign == 'o' ? -24 : 0;
                for (int key : KeysOf(sign, chord, player))
                {
                    beat.Key = key;
                    beats.push_back(beat);
                }
            }
        }
        return beats;
    }

    static int Near(int tone, int around) // the key with this tone that is nearest
    {
        // The double remainder keeps the distance between 0 and 11 for negative differences too.
        // Tone 0 around 50 gives 10, which is more than 6, so the key is 48 and not 60. A distance
        // of 6 goes up.
        const int up = ((tone - around) % 12 + 12) % 12;
        return around + (up > 6 ? up - 12 : up);
    }

    static std::vector<int> KeysOf(char sign, const Chord& chord, const Player& player)
    {
        // For a drum, signs other than - and . all strike the same key; X and o still change its
        // strength.
        if (player.DrumKey >= 0)
            return {player.DrumKey};
        if (sign == 'x' || sign == 'X' || sign == 'o')
        {
            std::vector<int> keys;
            // Each tone goes near the register by itself, so the chord may be turned over but its
            // notes move little from one chord to the next.
            for (int tone : chord.Tones)
                keys.push_back(Near(chord.Root + tone, player.Around));
            return keys;
        }
        if (sign == '1')
            return {Near(chord.Bass, player.Around)};
        // The signs below count up from the root, and so may leave the register at the top.
        const int root = Near(chord.Root, player.Around);
        switch (sign)
        {
        case '8':
            return {root + 12};
        case '3':
            return {root + chord.Tones[1]};
        case '5':
            // Takes the third tone of the kind, whatever it is: 6 semitones in "dim", 8 in "aug".
            return {root + chord.Tones[2]};
        case '7':
            // Chords of three tones have no fourth, and play the octave instead.
            return {root + (chord.Tones.size() > 3 ? chord.Tones[3] : 12)};
        case '0':
            return {root + 12 + chord.Tones[1]}; // the third above the octave
        default:
            Fail(std::string("'") + sign + "' is no sign of a pattern");
        }
    }

    // Where the note is heard: swung, and played by a human.
    void Add(int player, const Beat& beat, double begin, double length, const Dynamics& dynamics)
    {
        const Player& who = _score.Players[static_cast<std::size_t>(player)];
        const auto swung = [&](double at) {
            const double half = std::fmod(at, 1);
            // Only what lies on the half of a beat is delayed. A swing of 0.3 moves 0.5 to 0.65.
            // Ends are swung as well, so a note still reaches to the next one.
            return std::abs(half - 0.5) < 0.01 ? at + _swing / 2 : at;
        };
        const double place = std::fmod(beat.Begin, _beats);
        // The first beat of the bar weighs most, then the other beats, then the halves, and all
        // between them least.
        const int weight = place < 0.01                   ? 7
                           : std::fmod(place, 1) < 0.01   ? 2
                           : std::fmod(place, 0.5) < 0.01 ? -3
                                                          : -7;
        const auto around = [&](double width) {
            // Two draws together make small deviations likelier than large ones, within the width
            // to either side.
            return width * (_random.NextDouble() + _random.NextDouble() - 1);
        };

        Note note;
        note.Player = player;
        note.Key = beat.Key;
        // Looseness may pull a note forward, but not before the start of the score.
        note.Begin = std::max(0.0, Seconds(begin + swung(beat.Begin)) + around(0.009 * who.Loose));
        note.End = Seconds(begin + swung(beat.Begin + beat.Length));
        // Short is the share of its length that a note sounds, replaced by 0.45 for notes with a
        // !. However short, it lasts 0.05 seconds.
        note.End = note.Begin +
                   std::max((note.End - note.Begin) * (beat.IsShort ? 0.45 : who.Short), 0.05);
        const double strength =
            dynamics.Begin + (dynamics.End - dynamics.Begin) * beat.Begin / length;
        // Halfway from p to f the strength is 52 + 41 / 2 = 72.5; on the first beat 7 more make 79
        // before looseness. The limits keep it at most 127, the highest in MIDI, and above 0,
        // which would end a note instead.
        note.Strength = std::clamp(
            static_cast<int>(strength + weight + beat.Accent + around(6 * who.Loose)), 12, 127);
        _score.Notes.push_back(note);
    }

    Score _score;
    // Drawn from in the order of playing, so the same text and seed give the same score, while one
    // more note changes the deviations of those after it.
    Random _random;
    double _tempo = 120, _beats = 4, _swing = 0;
    std::map<std::string, Section> _sections;
    // Names that already had a line there; being in the map is what counts, not the value.
    std::map<std::string, bool> _named; // in the open section
    std::string _open, _loop;
    // The sections as they are played; a name may come more than once.
    Words _order;
};
} // namespace

Score Score::Read(const std::string& text, int seed) { return Reader(text, seed).Result(); }
