/*
 * Counts wrong codes in a row and turns the third into a time until which further tries fail, even
 * one with the right code.
 */
#include "engine/debug/DebugLock.h"

#include "engine/core/Clock.h"

namespace Engine
{

namespace
{
constexpr int MostWrongOnes = 3;
constexpr double ShutSeconds = 60;
} // namespace

bool DebugLock::CanTry() const
{
    return !code.empty() && Clock::Current().Realtime() >= shutUntil;
}

bool DebugLock::Try(std::string_view entered)
{
    if (!CanTry()) return false;
    if (entered == code)
    {
        wrongOnes = 0;
        return true;
    }
    if (++wrongOnes < MostWrongOnes) return false;
    // The count starts afresh for when the wait is over.
    wrongOnes = 0;
    shutUntil = Clock::Current().Realtime() + ShutSeconds;
    return false;
}

} // namespace Engine
