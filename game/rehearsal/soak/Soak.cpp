#include "game/rehearsal/soak/Soak.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "engine/debug/DebugPanel.h"
#include "engine/debug/SystemDialogs.h"
#include "engine/host/Application.h"
#include "engine/ui/UIFrame.h"
#include "game/app/Game.h"
#include "game/common/WireboxProvider.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/pvp/PvpService.h"
#include "game/rehearsal/CampaignWay.h"
#include "game/rehearsal/MemoryInUse.h"
#include "game/rehearsal/soak/Troubles.h"
#include "partners/StoreService.h"
#include "saves/JsonSaveHandler.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

constexpr double Patience = 400;      // seconds without any progress; an advert may take 120 of them
constexpr double LongestLevel = 2400; // from one result to the next

/// What the log says about a currency: each change must begin where the last one has ended.
class Purse
{
public:
    Purse(ItemType item, const char* event)
        : item(item), format(fmt::format("<color=blue>[Analytics]</color> <b>{}</b>. Before: %d, Delta: %d", event))
    {}

    /// False for a change that begins elsewhere.
    bool Hear(const std::string& text)
    {
        int before = 0, delta = 0;
        if (std::sscanf(text.c_str(), format.c_str(), &before, &delta) != 2) return true;
        const bool isRight = !content || *content == before;
        content = before + delta;
        return isRight;
    }

    bool IsRight() const
    {
        return !content || WireboxProvider::Resolve<InventoryStorage>()->GetItemData(item).Quantity.Value() == *content;
    }

private:
    ItemType item;
    std::string format;
    std::optional<int> content;
};

/// What isn't part of the game but lies over it: somebody reads it, and presses anything.
void LeaveDialogs(Random& random)
{
    DebugPanel::Current().Hide(); // no player has one
    auto& dialogs = SystemDialogs::Current();
    const SystemDialog* shown = dialogs.Shown();
    if (!shown || shown->Buttons.empty() || dialogs.ShownSeconds() < 3) return;
    dialogs.Press(auto(shown->Buttons[random.Range(0, static_cast<int>(shown->Buttons.size()))].Entry));
}

/// One run of the game, with somebody who plays it.
class Run : public Living
{
public:
    explicit Run(Random& random) : random(random) {}

    /// Until it is cancelled.
    Task<> PlayAsync(Token token)
    {
        CampaignWay way(token, [this](std::string_view stage) {
            lastStage = stage;
            lastProgress = Clock::Current().UnscaledNow();
            if (stage != "result") return;
            lastResult = lastProgress;
            Levels++;
        });
        while (true)
        {
            for (int touches = random.Value() < 0.7f ? random.Range(1, 60) : 0; touches > 0; touches--)
            {
                co_await DrawAsync(Thumb::Fumble(random), token);
                co_await Delay(random.Value() * 0.4, token, Time::Unscaled);
            }
            const PvpService& duels = *WireboxProvider::Resolve<PvpService>();
            const bool isDuel =
                random.Value() < 0.3f && duels.IsUnlocked() && duels.CanStartMatch(duels.SelectedVehicleId());
            co_await (isDuel ? way.PlayDuelAsync() : way.PlayLevelAsync());
        }
    }

    bool IsStuck() const
    {
        const double now = Clock::Current().UnscaledNow();
        return now > lastProgress + Patience || now > lastResult + LongestLevel;
    }

    std::string Where() const
    {
        std::string where = lastStage + ", then";
        for (const UIFrame::Entry& entry : WireboxProvider::Resolve<UIFrame>()->Path())
            where += " " + (entry.View ? entry.View->Name() : "nothing");
        return where;
    }

    int Levels = 0;

private:
    Random& random;
    std::string lastStage = "start of the game";
    double lastProgress = 0, lastResult = 0;
};

} // namespace

Soak::Soak(Settings given, std::uint64_t seed, Listener listener)
    : settings(std::move(given)), random(seed), listener(std::move(listener))
{
    settings.Set("data", disk.Path() / "data");
}

int Soak::Play(double hours)
{
    while (played < hours * 3600)
        PlayOneRun(random.Value() < 0.2f ? random.Range(1, 60) : random.Range(60, 7200), false);
    PlayOneRun(400, true);
    return faults;
}

void Soak::PlayOneRun(double seconds, bool isCalm)
{
    const std::filesystem::path data = disk.Path() / "data", kept = disk.Path() / "kept";
    const std::uint64_t seed = random.Bits();
    Random chance(seed);
    runs++;
    double time = 0;
    const auto blame = [&](const std::string& what) {
        faults++;
        listener(fmt::format("FAULT in run {}, after {:.2f} s: {}", runs, time, what));
    };
    {
        LogCapture log;
        settings.Set("seed", std::to_string(seed % 1'000'000));
        Application application(settings);
        Troubles troubles(chance);
        troubles.End();
        Purse coins(ItemType::SoftCurrency, "TrackSoftChange"), diamonds(ItemType::HardCurrency, "TrackHardChange");
        const Task<> start = StartGame();
        const auto run = std::make_shared<Run>(chance);
        Task<> play;
        Subscription opened;
        const auto readLog = [&] {
            for (const LogEntry& entry : log.Entries())
            {
                const bool isTrue = entry.Text == "Developer mode activated" ||
                                    (troubles.WasDiskAway() && entry.Text.contains("save.jsav"));
                if (entry.Level >= LogLevel::Error && !isTrue) blame("logged: " + entry.Text);
                if (!coins.Hear(entry.Text) || !diamonds.Hear(entry.Text)) blame("doesn't balance: " + entry.Text);
            }
            log.Clear();
        };
        for (double nextTrouble = 30; time < seconds && !application.IsOver(); time += 1 / 60.0)
        {
            application.Step(1 / 60.0);
            readLog();
            LeaveDialogs(chance);
            if (start.IsDone() && play.IsDone())
            {
                if (start.IsFailed()) start.Result();
                if (play.IsFailed()) blame("the player: " + DescribeError(Settle(play).Result().Failure()));
                play = run->PlayAsync(application.ExitToken());
                opened =
                    WireboxProvider::Resolve<UIFrame>()->CurrentChanged.Subscribe([this](auto*, UIView* now, bool) {
                        if (now) windows[now->Name()]++;
                    });
            }
            if (run->IsStuck())
            {
                blame("stuck after " + run->Where());
                break;
            }
            if (!isCalm && time > nextTrouble)
            {
                troubles.Change();
                nextTrouble = time + chance.Range(1, 60);
            }
        }
        if (!application.IsOver() && start.IsDone())
        {
            if (!coins.IsRight() || !diamonds.IsRight()) blame("the purse holds something else than it was given");
            troubles.End();
            WireboxProvider::Resolve<Durabel::JsonSaveHandler>()->CompletePendingWrites();
        }
        std::filesystem::copy(data, kept, std::filesystem::copy_options::recursive);
        listener(fmt::format("run {}: {:.0f} s, {} levels, {:.0f} MB", runs, time, run->Levels, MemoryInUse()));
    }
    std::filesystem::remove_all(data);
    std::filesystem::rename(kept, data);
    played += time;
}

} // namespace KV
