// A seed for what begins anew and shall surprise; whoever needs to see it again writes it down. A
// program that was started with a seed of its own gives the same ones every time.
#pragma once

#include <cstdint>

std::int32_t FreshSeed();
