/*
 * Takes the seed from the running program, or from the system's random device where there is none.
 */
#include "profile/FreshSeed.h"

#include "engine/program/Program.h"

#include <random>

std::int32_t FreshSeed()
{
    Program* program = Program::Instance();
    return program ? program->NextSeed() : static_cast<std::int32_t>(std::random_device{}());
}
