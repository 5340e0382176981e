/*
 * Plays a track through a short queue of OpenAL buffers that one worker thread keeps full. A
 * MusicStream lists its Decoder, and the worker calls GoOn on each listed one that isn't over,
 * when woken by a new stream or after a tenth of a second. Lock guards the list and is held for
 * the whole pass, so a stream can't vanish while it is decoded. Open has to come before the
 * streams that are to be heard: one made earlier has no decoder and stays silent.
 */
#include "engine/audio/MusicStream.h"

#include "engine/core/Log.h"
#include "engine/storage/Resources.h"

#include <AL/al.h>
#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <array>
#include <condition_variable>
#include <cstdlib>
#include <cstring>
#include <mutex>
#include <thread>

// Belongs to the decoding thread once it is listed, but for its ending and its volume.
struct MusicStream::Decoder
{
    // 11025 samples, each a left and a right value, so the four buffers hold one second.
    static constexpr int PieceLength = SoundLibrary::SampleRate / 4; // samples

    std::string Name, Data;
    std::size_t At = 0; // in the data
    OggVorbis_File File{};
    bool IsFileOpen = false, IsOver = false;
    TrackRecord Track;
    long Sample = 0;
    unsigned Source = 0;
    std::array<unsigned, 4> Buffers{};
    std::size_t FilledFirst = 0;

    Decoder(const std::string& name, const TrackRecord& track, double from)
        : Name(name), Track(track), Sample(static_cast<long>(from * SoundLibrary::SampleRate))
    {
        // A start beyond the loop's end is folded back into it: with a loop from 100 to 500, 950
        // becomes 100 + 850 % 400 = 150.
        if (Track.LoopTo > Track.LoopFrom && Sample >= Track.LoopTo)
            Sample = Track.LoopFrom + (Sample - Track.LoopFrom) % (Track.LoopTo - Track.LoopFrom);
        alGenSources(1, &Source);
        alSourcei(Source, AL_SOURCE_RELATIVE, AL_TRUE);
        // Silent until the first SetVolume, so a track that fades in doesn't start with a burst.
        alSourcef(Source, AL_GAIN, 0);
        alGenBuffers(static_cast<int>(Buffers.size()), Buffers.data());
    }

    ~Decoder()
    {
        // The source goes first, as OpenAL doesn't delete buffers that a source still holds.
        alSourceStop(Source);
        alDeleteSources(1, &Source);
        alDeleteBuffers(static_cast<int>(Buffers.size()), Buffers.data());
        if (IsFileOpen)
            ov_clear(&File);
    }

    static std::size_t ReadData(void* to, std::size_t size, std::size_t count, void* self)
    {
        auto& decoder = *static_cast<Decoder*>(self);
        const std::size_t length = std::min(size * count, decoder.Data.size() - decoder.At);
        std::memcpy(to, decoder.Data.data() + decoder.At, length);
        decoder.At += length;
        return size ? length / size : 0;
    }

    static int SeekData(void* self, ogg_int64_t offset, int whence)
    {
        auto& decoder = *static_cast<Decoder*>(self);
        const auto size = static_cast<ogg_int64_t>(decoder.Data.size());
        offset += whence == SEEK_CUR   ? static_cast<ogg_int64_t>(decoder.At)
                  : whence == SEEK_END ? size
                                       : 0;
        if (offset < 0 || offset > size)
            return -1;
        decoder.At = static_cast<std::size_t>(offset);
        return 0;
    }

    static long TellData(void* self) { return static_cast<long>(static_cast<Decoder*>(self)->At); }

    bool OpenFile()
    {
        Data = Resources::Read("music/" + Name + ".ogg").value_or("");
        // No closing callback, because Data belongs to the decoder and goes with it.
        if (ov_open_callbacks(this, &File, nullptr, 0, {ReadData, SeekData, nullptr, TellData}) !=
            0)
            return false;
        IsFileOpen = true;
        Sample = std::min(Sample, static_cast<long>(ov_pcm_total(&File, -1)));
        const vorbis_info* info = ov_info(&File, -1);
        // NextPiece and Fill count on two channels at this rate; any other file is turned down.
        return info->channels == 2 && info->rate == SoundLibrary::SampleRate &&
               (Sample == 0 || ov_pcm_seek(&File, Sample) == 0);
    }

    // The next quarter of a second; less only at the end.
    std::vector<short> NextPiece()
    {
        std::vector<short> piece(2 * PieceLength);
        long filled = 0; // samples
        while (filled < PieceLength)
        {
            long wanted = PieceLength - filled;
            if (Track.LoopTo > Track.LoopFrom)
            {
                if (Sample >= Track.LoopTo && ov_pcm_seek(&File, Sample = Track.LoopFrom) != 0)
                    break;
                // Ends the read at the loop's end: 1000 samples before it, 1000 are read, then
                // 10025 more from LoopFrom.
                wanted = std::min(wanted, Track.LoopTo - Sample);
            }
            int part = 0;
            // Four bytes are one sample. ov_read may give less than asked, hence the loop around
            // it.
            const long read = ov_read(&File, reinterpret_cast<char*>(piece.data() + 2 * filled),
                                      static_cast<int>(4 * wanted), 0, sizeof(short), 1, &part);
            if (read == OV_HOLE)
                continue;
            if (read <= 0)
                break;
            filled += read / 4;
            Sample += read / 4;
        }
        piece.resize(static_cast<std::size_t>(2 * filled));
        return piece;
    }

    void Fill(unsigned buffer)
    {
        const std::vector<short> piece = NextPiece();
        if (piece.empty())
        {
            IsOver = true;
            return;
        }
        // OpenAL copies the data, so the piece may go when this returns.
        alBufferData(buffer, AL_FORMAT_STEREO16, piece.data(),
                     static_cast<int>(piece.size() * sizeof(short)), SoundLibrary::SampleRate);
        alSourceQueueBuffers(Source, 1, &buffer);
    }

    void GoOn()
    {
        if (!IsFileOpen && !OpenFile())
        {
            IsOver = true;
            LogError("[Audio] music/{}.ogg is broken", Name);
        }
        // Runs in the first call only; later ones refill what has been played.
        for (; FilledFirst < Buffers.size() && !IsOver; ++FilledFirst)
            Fill(Buffers[FilledFirst]);
        int done = 0;
        std::array<unsigned, 4> free{};
        alGetSourcei(Source, AL_BUFFERS_PROCESSED, &done);
        alSourceUnqueueBuffers(Source, done, free.data());
        for (int i = 0; i < done && !IsOver; ++i)
            Fill(free[static_cast<std::size_t>(i)]);
        int state = 0, queued = 0;
        alGetSourcei(Source, AL_SOURCE_STATE, &state);
        alGetSourcei(Source, AL_BUFFERS_QUEUED, &queued);
        // Starts the first time, and again after the queue ran dry, when OpenAL stops the source
        // by itself.
        if (state != AL_PLAYING && queued > 0)
            alSourcePlay(Source);
    }
};

namespace
{
std::mutex Lock;
std::condition_variable News;
bool IsDecoding = false;
std::thread Worker; // decodes
} // namespace

// Needs a Close in between when called again, since assigning to a thread that wasn't joined ends
// the program.
void MusicStream::Open()
{
    // Whatever ends the program, as a log-out does from within a library, ends the thread before
    // what it needs.
    [[maybe_unused]] static const int atTheEnd = std::atexit(Close);
    IsDecoding = true;
    Worker = std::thread([] {
        std::unique_lock lock(Lock);
        while (IsDecoding)
        {
            for (Decoder* decoder : Listed)
                if (!decoder->IsOver)
                    decoder->GoOn();
            News.wait_for(lock, std::chrono::milliseconds(100));
        }
    });
}

void MusicStream::Close()
{
    {
        std::lock_guard lock(Lock);
        // Set under Lock, so that the worker can't check it, miss the news and wait on.
        IsDecoding = false;
    }
    News.notify_all();
    if (Worker.joinable())
        Worker.join();
}

MusicStream::MusicStream(const std::string& name, const TrackRecord& track, double from)
{
    if (!IsDecoding)
        return;
    // This makes only the source and the buffers; the file is opened by the worker's first GoOn.
    _decoder = std::make_unique<Decoder>(name, track, from);
    std::lock_guard lock(Lock);
    Listed.push_back(_decoder.get());
    News.notify_all();
}

MusicStream::~MusicStream()
{
    if (!_decoder)
        return;
    std::lock_guard lock(Lock);
    // Waits for a running pass; _decoder is destroyed after this body, when no pass can reach it.
    std::erase(Listed, _decoder.get());
}

void MusicStream::SetVolume(float volume)
{
    if (_decoder)
        alSourcef(_decoder->Source, AL_GAIN, volume);
}
