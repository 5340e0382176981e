#include "data/DataManager.h"

#include <benchmark/benchmark.h>

// All tables and the 10,001 levels; at most 100 ms.
static void ReadCatalog(benchmark::State& state)
{
    for (auto _ : state)
    {
        DataManager::Clear();
        DataManager::Init();
    }
}
BENCHMARK(ReadCatalog)->Unit(benchmark::kMillisecond);
