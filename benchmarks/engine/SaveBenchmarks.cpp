#include "engine/storage/Files.h"
#include "engine/storage/SaveFile.h"

#include <benchmark/benchmark.h>

// A late slot of 5 MB, all parts of it changed. First what the frame feels, then what the disk
// takes beside it.
static void SaveLateGame(benchmark::State& state)
{
    const auto path = std::filesystem::temp_directory_path() / "tarnholt-benchmark";
    const SaveFile slot(path);
    SaveFile::SetPassword("frog7");
    const std::string part(1'000'000, 'x');
    const bool waits = state.range(0);
    for (auto _ : state)
    {
        state.PauseTiming();
        std::vector<std::pair<std::string, std::string>> parts;
        for (const char* name : {"game", "stage", "upgrade", "stat", "world"})
            parts.emplace_back(name, part);
        if (!waits)
            SaveFile::Flush();
        state.ResumeTiming();
        slot.Write(std::move(parts));
        if (waits)
            SaveFile::Flush();
    }
    slot.Delete();
}
BENCHMARK(SaveLateGame)->Arg(false)->Arg(true)->ArgName("waits")->Unit(benchmark::kMillisecond);
