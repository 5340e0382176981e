// A seed for what begins anew and shall surprise; whoever needs to see it again writes it down.
#pragma once

#include <cstdint>
#include <random>

inline std::int32_t FreshSeed() { return static_cast<std::int32_t>(std::random_device{}()); }
