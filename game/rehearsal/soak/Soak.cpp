/*
 * Plays the game in many short lives on one data folder and counts what goes wrong. Play picks the
 * lengths, PlayOneRun builds and kills an Application for each, and PlayUntil steps it frame by
 * frame while a SoakPlayer plays and Troubles interfere. The purses, the date and the random
 * generator outlive the runs, so each run is checked against what came before. ReadLog and the
 * checks after a run report through Blame.
 */
#include "game/rehearsal/soak/Soak.h"

#include "engine/host/Application.h"
#include "engine/ui/UIFrame.h"
#include "game/app/Game.h"
#include "game/common/WireboxProvider.h"
#include "game/rehearsal/MemoryInUse.h"
#include "game/rehearsal/soak/SoakPlayer.h"
#include "saves/JsonSaveHandler.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

constexpr double Frame = 1 / 60.0;

} // namespace

Soak::Soak(Settings given, std::uint64_t seed, Listener listener)
    : settings(std::move(given)), random(seed), listener(std::move(listener))
{
    settings.Set("data", disk.Path() / "data");
}

int Soak::Play(double hours)
{
    // One run in five is killed within the first minute, when the game may still be loading. Only
    // time really played counts, so a run that ends early is made up for by others.
    while (played < hours * 3600)
        PlayOneRun(random.Value() < 0.2f ? random.Range(1, 60) : random.Range(60, 7200), false);
    PlayOneRun(400, true);
    return faults;
}

/// The next run goes on with what is on the disk when the game is killed. What it does in its last moments is watched,
/// too, but lost.
void Soak::PlayOneRun(double seconds, bool isCalm)
{
    const std::filesystem::path data = disk.Path() / "data", kept = disk.Path() / "kept";
    runs++;
    time = 0;
    // Forgets that the disk was away in the last run. End has to wait for the new application,
    // whose device and folder it touches; it also removes a folder that was copied along with the
    // saves.
    troubles = {};
    settings.Set("seed", std::to_string(random.Range(0, 1'000'000)));
    std::string report;
    {
        const Application application(settings);
        Clock::Current().SetUtcTicks(date.time_since_epoch().count());
        troubles.End();
        const auto player = std::make_shared<SoakPlayer>(random);
        PlayUntil(seconds, isCalm, *player);
        date = UtcNow() + std::chrono::minutes(random.Range(0, 2000));
        // Copied while the application still lives. What its destruction writes goes to data,
        // which is replaced by this copy below.
        std::filesystem::copy(data, kept, std::filesystem::copy_options::recursive);
        report = fmt::format("run {}: {:.0f} s, {} levels, {:.0f} MB", runs, time, player->Levels(), MemoryInUse());
    }
    // Once more, for what was logged during the shutdown.
    ReadLog();
    memory.push_back(MemoryHeld());
    listener(fmt::format("{}, then {:.1f}", report, memory.back()));
    if (runs == 1) objects = Living::Count(); // some types keep one with their initial values
    if (Living::Count() > objects) Blame(fmt::format("{} objects outlive the game", Living::Count() - objects));
    std::filesystem::remove_all(data);
    std::filesystem::rename(kept, data);
    played += time;
}

void Soak::PlayUntil(double seconds, bool isCalm, SoakPlayer& player)
{
    Application& application = Application::Current();
    const Task<> start = StartGame();
    Task<> play;
    Subscription opened;
    // In a calm run the first trouble would come at its very end, so there is none.
    for (double nextTrouble = isCalm ? seconds : 30; time < seconds && !application.IsOver(); time += Frame)
    {
        application.Step(Frame);
        ReadLog();
        player.LeaveDialogs();
        // True when the game has started, and again whenever the player has failed: he is blamed
        // and begins anew.
        if (start.IsDone() && play.IsDone())
        {
            start.Result();
            if (play.IsFailed()) Blame("the player: " + DescribeError(play.Failure()));
            play = player.PlayAsync(application.ExitToken());
            opened = WireboxProvider::Resolve<UIFrame>()->CurrentChanged.Subscribe([this](auto*, UIView* now, bool) {
                if (now) windows[now->Name()]++;
            });
        }
        if (player.IsStuck())
        {
            Blame("stuck after " + player.Where());
            break;
        }
        if (time < nextTrouble) continue;
        troubles.Change(random);
        nextTrouble = time + random.Range(1, 60);
    }
    if (application.IsOver() || !start.IsDone()) return;
    for (const Purse& purse : purses)
        if (!purse.IsRight()) Blame("the purse holds something else than it was given");
    // The disk must be back before the pending writes are completed, or the copy would lack the
    // latest changes, which the purses have already heard.
    troubles.End();
    WireboxProvider::Resolve<Durabel::JsonSaveHandler>()->CompletePendingWrites();
}

void Soak::ReadLog()
{
    for (const LogEntry& entry : log.Entries())
    {
        // Save errors are excused for the rest of the run once the disk was away, since they may
        // be logged late.
        const bool isTrue =
            entry.Text == "Developer mode activated" || (troubles.WasDiskAway() && entry.Text.contains("save.jsav"));
        if (entry.Level >= LogLevel::Error && !isTrue) Blame("logged: " + entry.Text);
        for (Purse& purse : purses)
            if (!purse.Hear(entry.Text)) Blame("doesn't balance: " + entry.Text);
    }
    // Read after each step, so an entry left here would be counted again.
    log.Clear();
}

void Soak::Blame(const std::string& what)
{
    faults++;
    listener(fmt::format("FAULT in run {}, after {:.2f} s: {}", runs, time, what));
}

} // namespace KV
