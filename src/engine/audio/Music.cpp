/*
 * Keeps what music should play, by connection, track and time, apart from the streams that make it
 * heard. Play and the change of tracks go through Begin, which sets the older players to ending
 * and adds a new one; MusicPlayer::Frame then counts the time, moves the fades, sets the volumes
 * and drops what has faded out. The time is counted from the frames and not asked of a stream, so
 * it goes on in silence, and ChangeDevice can begin again from it.
 */
#include "engine/audio/Music.h"

#include "engine/audio/Audio.h"
#include "engine/audio/MusicPlayer.h"
#include "engine/audio/MusicStream.h"
#include "engine/audio/Voices.h"
#include "engine/core/Missing.h"

#include <list>

namespace
{
constexpr float CrossfadeTime = 1.2f; // seconds
constexpr float DuckingTime = 0.25f;  // seconds from whole to silent
constexpr int RoundsOfATrack = 2;     // before the next of its connection follows

struct Player
{
    Player(const std::string& name, const TrackRecord& track, double from, float share)
        : Stream(name, track, from), Share(share)
    {}
    MusicStream Stream;
    float Share; // of the fade: 1 is whole
    bool IsEnding = false;
};

std::list<Player> Players; // the last one counts, the others fade away
std::string Connected;
int PresentTrack = 0;
double Played = 0; // seconds
float Lowered = 1;
std::vector<float> Requests;

const std::vector<std::string>* TracksOf(std::string_view connection)
{
    return SoundLibrary::Index().Connections.Find(connection);
}

// Needs Connected to be set and the track to be within its list, as neither is checked here.
// Without a record the old tracks still fade, and nothing follows them.
void Begin(int track, double from)
{
    for (Player& player : Players)
        player.IsEnding = true;
    PresentTrack = track;
    Played = from;
    const std::string& name = (*TracksOf(Connected))[static_cast<std::size_t>(track)];
    if (const TrackRecord* record = SoundLibrary::Index().Tracks.Find(name))
    {
        // With nothing to fade over from, it starts whole.
        const bool isFirst = Players.empty();
        Players.emplace_back(name, *record, from, isFirst ? 1.f : 0.f);
    }
    else
        Missing::Note("track", name);
}

// Several tracks take turns.
void GoOnToNextTrack()
{
    const auto* tracks = TracksOf(Connected);
    if (!tracks || tracks->size() < 2)
        return;
    const TrackRecord* record =
        SoundLibrary::Index().Tracks.Find((*tracks)[static_cast<std::size_t>(PresentTrack)]);
    if (!record)
        return;
    const double loop =
        static_cast<double>(record->LoopTo - record->LoopFrom) / SoundLibrary::SampleRate;
    // With 60 seconds and a loop of 30 the next one begins at 90; without a loop, at 60.
    if (Played >= record->Seconds + loop * (RoundsOfATrack - 1))
        Begin((PresentTrack + 1) % static_cast<int>(tracks->size()), 0);
}

// Stops exactly at the target, which the removal of players relies on when it compares a share
// with 0.
float MoveTowards(float value, float target, float step)
{
    return value < target ? std::min(value + step, target) : std::max(value - step, target);
}
} // namespace

void Music::Play(std::string_view connection, int track, double from)
{
    const auto* tracks = TracksOf(connection);
    if (!tracks || tracks->empty())
    {
        Missing::Note("music", connection);
        Stop();
        return;
    }
    track = std::clamp(track, 0, static_cast<int>(tracks->size()) - 1);
    // A start time other than 0 begins even the present track anew.
    if (connection == Connected && track == PresentTrack && from == 0)
        return;
    Connected = connection;
    Begin(track, from);
}

void Music::Stop()
{
    for (Player& player : Players)
        player.IsEnding = true;
    Connected.clear();
    PresentTrack = 0;
    Played = 0;
}

const std::string& Music::Connection() { return Connected; }
int Music::Track() { return PresentTrack; }
int Music::TrackCount(std::string_view connection)
{
    const auto* tracks = TracksOf(connection);
    return tracks ? static_cast<int>(tracks->size()) : 0;
}
double Music::PlaybackTime() { return Played; }
float Music::Share() { return Lowered; }

LoweredMusic::LoweredMusic(float volume) : _volume(volume) { Requests.push_back(volume); }
LoweredMusic::~LoweredMusic()
{
    // Equal requests are alike, so it doesn't matter whose is erased.
    Requests.erase(std::find(Requests.begin(), Requests.end(), _volume));
}

void MusicPlayer::Frame(double realSeconds)
{
    const auto step = static_cast<float>(realSeconds);
    if (!Connected.empty())
    {
        Played += realSeconds;
        GoOnToNextTrack();
    }

    float wanted = Voices::MusicShare();
    for (float request : Requests)
        wanted = std::min(wanted, request);
    Lowered = MoveTowards(Lowered, wanted, step / DuckingTime);

    const float volume =
        Audio::IsMuted(SoundChannel::Music) ? 0 : Audio::Volume(SoundChannel::Music) * Lowered;
    for (Player& player : Players)
    {
        player.Share = MoveTowards(player.Share, player.IsEnding ? 0 : 1, step / CrossfadeTime);
        // Halfway both shares are 0.5 and both gains about 0.71, whose squares add up to 1.
        player.Stream.SetVolume(volume * std::sqrt(player.Share)); // evenly loud in between
    }
    Players.remove_if([](const Player& player) { return player.IsEnding && player.Share == 0; });
}

void MusicPlayer::ChangeDevice()
{
    // Cleared first, so Begin finds no player and starts whole at the time reached.
    Players.clear();
    if (!Connected.empty())
        Begin(PresentTrack, Played);
}

void MusicPlayer::Close()
{
    // Requests stay, since each living LoweredMusic still looks for its own when it ends.
    Players.clear();
    Music::Stop();
    Lowered = 1;
}
