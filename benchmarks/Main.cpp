/*
 * Sets up the shared game content once, then runs the benchmarks chosen by the arguments.
 */
#include "../tests/battle/grid/FieldFixture.h"

#include <benchmark/benchmark.h>

int main(int argc, char** argv)
{
    Content().SetUp();
    benchmark::Initialize(&argc, argv);
    if (benchmark::ReportUnrecognizedArguments(argc, argv))
        return 1;
    benchmark::RunSpecifiedBenchmarks();
    return 0;
}
