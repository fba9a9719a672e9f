/*
 * Plays the game with random touches and compares what the screens show with the data behind them.
 * A round of Play touches, sometimes changes the circumstances or opens a screen by command, waits
 * until the windows rest, and then calls Check, which picks the comparisons by the base window.
 * Now and then he walks back to the start window, or the game is killed and restarted. Random
 * choices come from one seeded generator, and the time in the messages is what Rest has added up.
 */
#include "engine/async/Combine.h"
#include "game/core/clock/TrustedClock.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/hangar/ammo/AmmoScreen.h"
#include "game/hangar/vehicles/HangarScreen.h"
#include "game/hud/GameplayScreen.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/pvp/screens/OpenPvpCommand.h"
#include "game/pvp/screens/PvpScreen.h"
#include "game/pvp/screens/PvpSearchScreen.h"
#include "game/rehearsal/Thumb.h"
#include "partners/MoravelSdk.h"
#include "partners/StoreService.h"
#include "tests/game/app/PlayedGame.h"

#include <cstdlib>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// Taps and drags anywhere, also while windows come and go. Meanwhile coins and levels come, adverts and purchases end
/// as they like, and the game is killed. Whenever nothing moves, the screen must tell the truth.
class WildThumb
{
public:
    explicit WildThumb(std::uint64_t seed) : random(seed)
    {
        game.BeginAndLoad();
        // The duels need this level; below it, their screens would stay out of his reach.
        game.Get<PlayerProgressionDataManager>().SetLevel(game.Get<PvpService>().GetUnlockLevel());
        Disturb();
    }

    // The seconds count from the birth of this object, because the time played before isn't added
    // to the end.
    void Play(double seconds)
    {
        for (double end = seconds; time < end && !testing::Test::HasFailure();)
        {
            for (int touches = random.Range(1, 30); touches > 0; touches--)
                Touch();
            if (random.Double() < 0.2) Disturb();
            // The search for an opponent may lie under other windows, so the whole path is looked
            // through.
            const bool isFighting = std::ranges::any_of(Frame().Path(), [](const UIFrame::Entry& entry) {
                return dynamic_cast<const PvpSearchScreen*>(entry.View.Get());
            });
            // While he searches, the hangar isn't opened by command. Otherwise it is opened in 20
            // % of the rounds, and the duels in 20 % of the remaining 80 %, which makes 16 %.
            // While he searches, the duels get the full 20 %.
            if (!isFighting && random.Double() < 0.2)
                game.Get<CommandsFactory>().Create<OpenHangarCommand>()->Execute(); // he likes it
            else if (random.Double() < 0.2)
                game.Get<CommandsFactory>().Create<OpenPvpCommand>()->Execute();
            Rest(3);
            AwaitWindows();
            Check();
            if (random.Double() < 0.02) GoBack();
            // Battles are somebody else's business.
            if (game.Get<UIFrame>().Find<GameplayScreen>()->IsVisible() || random.Double() < 0.01)
                game.KillAndRestart();
        }
    }

private:
    // Looked up at each call instead of being kept, because the game is restarted in between.
    static UIFrame& Frame() { return PlayedGame::Get<UIFrame>(); }

    // The only place where the time moves on. Whatever lets the game play without it would falsify
    // the limit in AwaitWindows and the times in the messages.
    void Rest(double seconds)
    {
        game.Play(seconds);
        time += seconds;
    }

    /// While one comes or goes, what it shows isn't there yet, or no longer.
    void AwaitWindows()
    {
        // The limit is ten seconds from now. A failed assertion leaves only this method; Check
        // still runs once, and then the loop in Play sees the failure and ends.
        for (const double limit = time + 10; !Frame().IsInteractable.Value(); Rest(1 / 60.0))
            ASSERT_LT(time, limit) << "windows never come to rest";
    }

    void Touch()
    {
        // The gesture is a task of its own, which goes on while frames are played. A pause of up
        // to 0.3 s follows, so touches sometimes come in quick succession.
        const Task<> drawing = DrawAsync(Thumb::Fumble(random), game.application.ExitToken());
        while (!drawing.IsDone())
            Rest(1 / 60.0);
        Rest(random.Double() * 0.3);
    }

    void Disturb()
    {
        constexpr Partners::AdvertAnswer adverts[] = {Partners::AdvertAnswer::Watch, Partners::AdvertAnswer::Skip};
        constexpr Partners::StoreAnswer purchases[] = {Partners::StoreAnswer::Pay, Partners::StoreAnswer::PayLater,
                                                       Partners::StoreAnswer::Cancel};
        // The upper bound of Range is exclusive and must match the length of the array. The
        // answers hold until the next call of Disturb.
        Partners::MoravelSdk::Current().Behaviour.Adverts = adverts[random.Range(0, 2)];
        Partners::StoreService::Current().Behaviour.Purchases = purchases[random.Range(0, 3)];
        auto& inventory = game.Get<InventoryStorage>();
        inventory.Add(random.Double() < 0.8 ? ItemType::SoftCurrency : ItemType::HardCurrency, random.Range(1, 500),
                      "test");
        if (random.Double() < 0.2) game.Get<PlayerProgressionDataManager>().AddExperience(random.Range(1, 300));
        // The offset only grows, by zero to four minutes at a time, so the clock doesn't run
        // backwards.
        game.Get<TrustedClock>().DebugOffset += std::chrono::minutes(random.Range(0, 5)); // repairs get on
    }

    void Check()
    {
        // Goes through the whole log: warnings pass, errors don't, except for the one text that is
        // named here.
        for (const LogEntry& entry : game.log.Entries())
            if (entry.Text != "Developer mode activated")
                ASSERT_LT(entry.Level, LogLevel::Error) << entry.Text << " after " << time;
        const std::vector<UIFrame::Entry>& path = Frame().Path();
        std::string windows = "These windows are open:";
        for (const UIFrame::Entry& entry : path)
            windows += " " + (entry.View ? entry.View->Name() : "none");
        SCOPED_TRACE(windows);
        // Only neighbours are compared, so the same window may still occur twice with another one
        // between.
        for (std::size_t i = 1; i < path.size(); i++)
            ASSERT_NE(path[i].View, path[i - 1].View) << "a window covers itself, after " << time;
        if (dynamic_cast<HangarScreen*>(GetBaseWindow(Frame()))) CheckHangar();
        if (dynamic_cast<AmmoScreen*>(GetBaseWindow(Frame()))) CheckAmmo();
        // This runs whatever the base window is, since the catalogue must be empty again when its
        // screen is closed. The pointer turns into a bool: null means closed.
        CheckDuels(dynamic_cast<PvpScreen*>(GetBaseWindow(Frame())));
    }

    void CheckDuels(bool isOpen)
    {
        const PvpScreenViewModel& catalogue = game.Get<PvpScreenViewModel>();
        EXPECT_EQ(catalogue.Tanks.IsEmpty(), !isOpen) << "after " << time;
        const PvpTankViewModel* tank = catalogue.SelectedTank.Value().get();
        // Past this line a null tank means that the screen is closed, so the stage must show no
        // repair either.
        ASSERT_EQ(tank != nullptr, isOpen) << "after " << time;
        const HangarSceneViewModel& stage = game.Get<HangarSceneViewModel>();
        EXPECT_EQ(stage.IsRepairing.Value(), tank && tank->IsRepairing.Value()) << "after " << time;
        if (!tank) return;
        EXPECT_EQ(stage.Preview.Value().Vehicle, tank->Config->SharedConfig);
        // While he is still choosing, the tank on show may differ from the one that the service
        // has selected.
        if (!catalogue.IsTankSelectionOpen.Value())
            EXPECT_EQ(tank->VehicleId(), game.Get<PvpService>().SelectedVehicleId());
    }

    void CheckHangar()
    {
        const HangarVehicleViewModel& panel = *game.Get<HangarScreenViewModel>().SelectedVehicle.Value();
        const auto& vehicles = game.Get<PlayerVehicleDataManager>();
        const std::string& id = panel.VehicleId.Value();
        const VehicleProgress progress = vehicles.GetVehicleProgress(id);
        EXPECT_EQ(panel.IsOwned.Value(), vehicles.IsOwned(id));
        EXPECT_EQ(panel.Stars.Value(), progress.Stars);
        // With 3 of 5 steps the bar stands at 0.6. At the maximum it is full and nothing is
        // divided; for a vehicle that isn't owned, zero is expected. The numbers are compared
        // exactly, without a tolerance.
        const float bar = progress.IsMax() ? 1.f : static_cast<float>(progress.Step) / progress.StepsToNextStar;
        EXPECT_EQ(panel.CurrentUpgradeProgress.Value(), panel.IsOwned.Value() ? bar : 0) << id << " after " << time;
        for (int i = 0; const auto& slot : panel.Slots)
        {
            // A slot of another type gives null here and must match an empty id in the data. The
            // index counts such slots too, as it is also the slot number in the data.
            const auto* equipped = dynamic_cast<const HangarEquippedProjectileSlotViewModel*>(slot.get());
            if (panel.IsOwned.Value())
                EXPECT_EQ(equipped ? equipped->ProjectileId.Value() : "", vehicles.GetEquippedProjectileId(id, i));
            i++;
        }
        const HangarSceneViewModel& stage = game.Get<HangarSceneViewModel>();
        EXPECT_EQ(stage.Preview.Value().Vehicle, panel.Vehicle.Value());
        EXPECT_EQ(stage.IsLocked.Value(), !panel.IsOwned.Value());
    }

    void CheckAmmo()
    {
        // Counts the owned projectiles afresh from the player's data, to hold against the number
        // that the catalogue keeps for itself.
        const auto& projectiles = game.Get<PlayerProjectileDataManager>().Data();
        EXPECT_EQ(game.Get<AmmoScreenViewModel>().Catalog.Value()->OwnedCount.Value(),
                  std::ranges::count_if(projectiles, [](const auto& one) { return one->IsOwned().Value(); }));
    }

    /// From wherever he is, a few steps back lead to the start window.
    void GoBack()
    {
        // The limit of twenty keeps a window that won't close from holding the test forever; the
        // check below then names it.
        for (int i = 0; i < 20 && Frame().Path().size() > 1; i++)
        {
            game.application.Finish(UnlessCancelled(Frame().Close()));
            Rest(1);
        }
        EXPECT_EQ(Frame().Path().size(), 1U) << Frame().Path().back().View->Name() << " stays, after " << time;
    }

    PlayedGame game;
    Random random;
    double time = 0;
};

/// MINUTES=60 for a long evening, SEED=7 for another one.
TEST(WildThumbs, FindNothingThatIsntTrue)
{
    // Without the variables he plays 120 s with seed 1, so an ordinary run repeats the same random
    // choices.
    const char *minutes = std::getenv("MINUTES"), *seed = std::getenv("SEED");
    WildThumb(seed ? std::strtoull(seed, nullptr, 10) : 1).Play(minutes ? 60 * std::atof(minutes) : 120);
}

} // namespace
