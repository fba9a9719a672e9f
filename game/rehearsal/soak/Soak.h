#pragma once

#include "engine/core/DateTime.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/host/Folders.h"
#include "engine/host/Settings.h"
#include "game/rehearsal/soak/Purse.h"
#include "game/rehearsal/soak/Troubles.h"

#include <array>
#include <functional>
#include <map>
#include <string>
#include <vector>

namespace KV
{

class SoakPlayer;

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

    /// Megabytes that something held after each run, when there was no game any more: they must not grow for ever.
    const std::vector<double>& Memory() const { return memory; }

private:
    void PlayOneRun(double seconds, bool isCalm);
    void PlayUntil(double seconds, bool isCalm, SoakPlayer& player);
    void ReadLog();
    void Blame(const std::string& what);

    Settings settings;
    Random random;
    Listener listener;
    TemporaryFolder disk; // its last state lies in "data"
    LogCapture log;
    std::array<Purse, 2> purses{Purse(ItemType::SoftCurrency, "TrackSoftChange"),
                                Purse(ItemType::HardCurrency, "TrackHardChange")};
    std::map<std::string, int> windows;
    std::vector<double> memory; // megabytes after each run
    UtcTime date = *ParseUtc("2026-01-01T12:00:00Z");
    double played = 0; // seconds, until the present run
    int runs = 0, faults = 0;
    int objects = 0; // after the first run

    // Of the present run:
    Troubles troubles;
    double time = 0;
};

} // namespace KV
