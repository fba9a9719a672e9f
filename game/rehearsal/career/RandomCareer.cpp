/*
 * Plays a career from a seed and checks the books at each save. A step restarts the game, ends an
 * advert, adds a listener or lets one of the subjects act. When the game saves, Judge has all
 * subjects book what should have changed since the last save, and compares the sum with the
 * inventory. `state` is the base of that comparison, so it has to move along with each save and
 * each restart. A fault ends the play before the next step.
 */
#include "game/rehearsal/career/RandomCareer.h"

#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/data/Json.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/meta/acquisition/ContentAcquisitionService.h"
#include "game/meta/cards/ProjectileCardsRules.h"
#include "game/meta/upgrades/VehicleUpgradeService.h"
#include "game/rehearsal/career/CareerSubject.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

class RandomCareer
{
public:
    explicit RandomCareer(std::uint64_t seed) : random(seed)
    {
        // The hooks hold `this`, so the object must stay where it was built for as long as the
        // game runs.
        game.OnDocuments = [this] { ChangePrices(); };
        game.OnLoaded = [this] { CheckLoaded(); };
        WithoutCardsOfLevels();
        game.Saves.OnSaved = [this] { Judge(); };
        // The first save is compared with this.
        state = game.State();
    }

    CareerReport Play(int steps)
    {
        const LogCapture log;
        // While this lives, code that asks for the current generator draws from the career's own,
        // so the seed governs that too.
        const Subscription current = Random::MakeCurrent(random);
        for (int step = 0; step < steps && report.Faults.empty(); step++)
        {
            const std::string what = Act();
            report.Story += fmt::format("{}. {}\n", step + 1, what);
        }
        listeners.clear();
        // "Scripted" marks what the failing listener from Listen throws, which is expected. Any
        // other error is a fault, even if the books balance.
        for (const LogEntry& entry : log.Entries())
            if (entry.Level >= LogLevel::Error && !entry.Text.contains("Scripted"))
                report.Faults.push_back("logged: " + entry.Text);
        // The report is moved away, so an object can play only once.
        return std::move(report);
    }

private:
    // Text and state of one and the same save. Restart needs both, to put the game and the books
    // back to the same point.
    struct Moment
    {
        Durabel::SaveObject Text;
        SaveData State;
    };

    std::string Act()
    {
        // One draw is held against rising bounds. A draw of 0.1 ends an advert, but if none is
        // showing it falls through to the bound of 0.17 and adds a listener.
        const float drawn = random.Value();
        if (drawn < 0.05f) return Restart();
        if (drawn < 0.15f && game.Ads.IsShowing())
        {
            const bool isWatched = random.Value() < 0.7f;
            game.Ads.Close(isWatched);
            return isWatched ? "watch the advert" : "close the advert";
        }
        if (drawn < 0.17f) return Listen();
        // Cleared only before a subject acts, so a restart can still go back to saves from before
        // an advert ended or a listener came.
        moments.clear();
        return OneOf(random, subjects)->Act(game, random);
    }

    /// At any save since the last step.
    std::string Restart()
    {
        // They go first, so that no scripted listener answers while the game starts again.
        listeners.clear();
        if (!moments.empty())
        {
            const Moment& moment = OneOf(random, moments);
            game.Saves.Kept = moment.Text;
            state = moment.State;
        }
        moments.clear();
        game.Restart();
        report.Starts++;
        return "killed, started again";
    }

    // Listeners pile up until the next restart, so several may answer the same change.
    std::string Listen()
    {
        auto& vehicles = game.Get<PlayerVehicleDataManager>();
        if (random.Value() < 0.5f)
        {
            listeners.push_back(vehicles.Changed.Subscribe([] { throw InvalidOperationError("Scripted"); }));
            return "a listener that fails";
        }
        // These purchases begin inside the event of another change, while the call that caused it
        // is still running. Each save made on the way must balance all the same.
        listeners.push_back(game.Get<InventoryStorage>().ItemQuantityChanged.Subscribe([this](const auto&) {
            game.Get<VehicleUpgradeService>().Upgrade("Scout");
            Forget(game.Get<ContentAcquisitionService>().AcquireAsync(ContentKey::Projectile("Volley"), "listener"));
        }));
        return "a listener that buys";
    }

    /// What a level-up pays for cards that fit nowhere stands in no save, so nobody could judge it.
    void WithoutCardsOfLevels() { game.Get<ProjectileCardsConfig>().LevelUpCardsByLevel.clear(); }

    /// The publisher does, sometimes.
    void ChangePrices()
    {
        if (random.Value() < 0.5f) return;
        game.Get<ProjectileCardsConfig>().Enabled = random.Value() < 0.8f;
        auto& settings = game.Get<MetaProgressionConfigProvider>();
        OrderedMap<std::string, VehicleProgressionSettings> vehicles;
        for (const auto& config : settings.Vehicles())
        {
            VehicleProgressionSettings figures = *settings.GetVehicle(config->Id());
            // Only the first step of a group gets a new price. A group must have at least one,
            // because front() needs an element.
            for (VehicleUpgradeGroup& group : figures.UpgradeGroups)
                group.Steps.front().Cost = {ItemType::SoftCurrency, random.Range(1, 300)};
            vehicles.Add(config->Id(), std::move(figures));
        }
        settings.ApplyVehicles(vehicles);
    }

    // Writes the loaded state once more and compares the texts, so a value that loading drops,
    // adds or alters is noticed. With nothing kept there is nothing to compare.
    void CheckLoaded()
    {
        if (game.Saves.Kept && WriteJson(game.State(), Json::Save) != game.Saves.Kept->Data)
            report.Faults.push_back("What was saved loads as something else.");
    }

    void Judge()
    {
        report.Saves++;
        const SaveData next = game.State();
        CareerBooks books;
        for (const auto& subject : subjects)
            subject->Judge(game, state, next, books, report.Faults);
        for (const auto& [item, quantity] : next.Inventory.Items)
        {
            const int* before = state.Inventory.Items.Find(item);
            // With 500 before and an upgrade booked as -120, 380 must be left. An item that wasn't
            // there before counts from 0.
            const std::int64_t expected = (before ? *before : 0) + books[static_cast<ItemType>(item)];
            if (quantity != expected)
                report.Faults.push_back(fmt::format("There are {} {}, but {} must be left.", quantity,
                                                    EnumName(static_cast<ItemType>(item)), expected));
        }
        // Taken over after a fault as well, so the same difference isn't reported again at the
        // next save.
        state = next;
        // The text must already be kept when OnSaved is called, as it is read here.
        moments.push_back({*game.Saves.Kept, next});
    }

    Random random;
    CareerGame game;
    // They outlive the restarts of the game, so a subject may remember something from before one.
    std::vector<std::shared_ptr<CareerSubject>> subjects{BattlesOfCareer(), GarageOfCareer(), DuelsOfCareer(),
                                                         ShopOfCareer(), ChestsOfCareer()};
    SaveData state;              // as it was saved last
    std::vector<Moment> moments; // the saves since the last step
    // Declared after `game` and so destroyed before it.
    std::vector<Subscription> listeners;
    CareerReport report;
};

} // namespace

CareerReport PlayRandomCareer(std::uint64_t seed, int steps)
{
    return RandomCareer(seed).Play(steps);
}

} // namespace KV
