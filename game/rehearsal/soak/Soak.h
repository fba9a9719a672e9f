#pragma once

#include "engine/core/Random.h"
#include "engine/host/Folders.h"
#include "engine/host/Settings.h"
#include "game/common/UsingEngine.h"

#include <functional>
#include <map>
#include <string>

namespace KV
{

/// Months of play without anybody. Somebody fights, shops and touches things at random, while adverts never end, money
/// comes late, network and disk go, and days pass. Again and again the game is killed, and goes on with what it has
/// saved. Errors in the log, windows that can't be left, and books that don't balance are faults.
///
///     Soak soak({}, 7, [](const std::string& line) { std::puts(line.c_str()); });
///     soak.Play(8);
class Soak
{
public:
    /// Hears a line for each run of the game, and one for each fault.
    using Listener = std::function<void(const std::string& line)>;

    Soak(Settings settings, std::uint64_t seed, Listener listener);

    /// So many hours of the player's time. Returns how many faults there were.
    int Play(double hours);

    /// How often each window was open.
    const std::map<std::string, int>& Windows() const { return windows; }

private:
    void PlayOneRun(double seconds, bool isCalm);

    Settings settings;
    Random random;
    Listener listener;
    TemporaryFolder disk; // its last state lies in "data"
    std::map<std::string, int> windows;
    double played = 0; // seconds
    int runs = 0, faults = 0;
};

} // namespace KV
