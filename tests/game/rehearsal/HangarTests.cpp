/*
 * Plays the hangar through its view models and checks what the player sees, hears and takes into
 * battle. Each test starts with the hangar open and plenty of coins; small helpers turn the panel
 * into a string or an angle that can be compared. Commands act through Execute, and where a result
 * needs loading, sound or animation, the test lets game time pass before it looks. Several tests
 * close the hangar, or restart the game, and open it again to see what has lasted.
 */
#include "engine/audio/Sounds.h"
#include "engine/render/Environment.h"
#include "engine/render/Graphics.h"
#include "engine/scene/Scenes.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/hangar/ammo/AmmoPopup.h"
#include "game/hangar/studio/VehicleStudioRenderer.h"
#include "game/hangar/vehicles/HangarScreen.h"
#include "game/hud/GameplayScreen.h"
#include "game/meta/cards/ProjectileCardsService.h"
#include "game/rehearsal/CampaignWay.h"
#include "game/rehearsal/Stroke.h"
#include "partners/MoravelSdk.h"
#include "tests/game/app/PlayedGame.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

class Hangar : public testing::Test
{
protected:
    // `game` is a member, so it is complete before this body runs, although it is declared last.
    Hangar()
    {
        game.BeginAndLoad();
        Open();
    }

    // Sets the coins anew at each call, so a test that reopens the hangar is back at 100000,
    // whatever it spent or earned before.
    void Open()
    {
        SetCoins(100000);
        game.application.Finish(game.Get<CommandsFactory>().Create<OpenHangarCommand>()->ExecuteAsync());
    }

    void SetCoins(int amount) { game.Get<InventoryStorage>().Set(ItemType::SoftCurrency, amount, "test"); }

    HangarScreenViewModel& Screen() { return game.Get<HangarScreenViewModel>(); }

    // Looked up at each call, because NextVehicle and Acquire can change what is selected; don't
    // hold the reference across such a step.
    HangarVehicleViewModel& Panel() { return *Screen().SelectedVehicle.Value(); }

    /// The slots in a row: a projectile's id, "+" an empty one, a number the stars that open it, "x" closed, "-" none.
    std::string Slots()
    {
        // Each slot ends with a space, the last one too, so the expected strings need theirs. A
        // slot that fits none of the casts, even a null one, becomes "-".
        std::string text;
        for (const auto& slot : Panel().Slots)
        {
            if (const auto* equipped = dynamic_cast<const HangarEquippedProjectileSlotViewModel*>(slot.get()))
                text += equipped->ProjectileId.Value();
            else if (const auto* locked = dynamic_cast<const HangarLockedProjectileSlotViewModel*>(slot.get()))
                text += std::to_string(
                    static_cast<const HangarTankStarsUnlockConditionViewModel&>(*locked->UnlockCondition.Value())
                        .RequiredStars.Value());
            else if (dynamic_cast<const HangarEmptyProjectileSlotViewModel*>(slot.get()))
                text += "+";
            else
                text += dynamic_cast<const HangarEntityLockedProjectileSlotViewModel*>(slot.get()) ? "x" : "-";
            text += " ";
        }
        return text;
    }

    float Yaw()
    {
        // Angles beyond half a turn become negative, 277 to -83 and 359 to -1, so that a vehicle
        // near its front compares well with 0.
        const float yaw = ToEuler(game.Get<HangarSceneViewModel>().PreviewRotation.Value()).y;
        return yaw > 180 ? yaw - 360 : yaw;
    }

    PlayedGame game;
};

TEST_F(Hangar, LetsThePlayerImproveEquipAndBuy)
{
    EXPECT_EQ(Slots(), "Shell + 2 4 - ");
    // Seven upgrades bring the second star, which opens the slot that showed "2"; the one that
    // needs 4 stays closed.
    for (int i = 0; i < 7; i++)
        Panel().Upgrade.Execute();
    EXPECT_EQ(Panel().Stars.Value(), 2);
    EXPECT_EQ(Slots(), "Shell + + 4 - ");

    game.Get<ProjectileCardsService>().AddCards("Volley", 5, "test");
    Panel().OpenProjectileSlot.Execute(2);
    // Held as a shared pointer, because Equip closes the selection and the widget is still in use
    // at that moment.
    const std::shared_ptr<HangarEquipWidgetViewModel> widget = Screen().ProjectileSelection.Value();
    EXPECT_EQ(widget->SelectedItem.Value()->Item.Value()->Id.Value(), "Volley") << "the strongest that isn't on board";
    widget->Equipment.Value()->Equip.Execute();
    EXPECT_FALSE(Screen().IsProjectileSelectionOpen.Value());
    EXPECT_EQ(Slots(), "Shell + Volley 4 - ");

    // The next vehicle isn't owned: its slots are closed until Acquire, and only then tell which
    // stars they need.
    Screen().NextVehicle.Execute();
    EXPECT_EQ(Slots(), "x x x - - ");
    EXPECT_TRUE(game.Get<HangarSceneViewModel>().IsLocked.Value());
    Panel().Acquisition.Value()->Acquire.Execute();
    EXPECT_EQ(Slots(), "Shell 1 3 - - ");
    EXPECT_FALSE(game.Get<HangarSceneViewModel>().IsLocked.Value());

    // Both vehicles must come back from what was saved: the bought one as the selected one, the
    // first with its equipment.
    game.KillAndRestart();
    Open();
    EXPECT_EQ(Panel().VehicleId.Value(), "Wombat") << "whoever buys a vehicle wants to use it";
    Screen().PreviousVehicle.Execute();
    EXPECT_EQ(Slots(), "Shell + Volley 4 - ");
}

TEST_F(Hangar, SignsInItsListWhatThePlayerLacks)
{
    // The words of one card are joined without a space, so a card that shows two signs at once,
    // such as "ownlock", fails the comparison.
    const auto signs = [this] {
        std::string text;
        for (const auto& item : Screen().Tanks)
        {
            const auto& tank = dynamic_cast<const TankCardViewModel&>(*item);
            for (const auto& [isShown, sign] :
                 {std::pair(&tank.IsOwned, "own"), std::pair(&tank.ShowLock, "lock"),
                  std::pair(&tank.ShowPurchase, "price"), std::pair(&tank.ShowAdvert, "advert"),
                  std::pair(&tank.ShowIapPurchase, "money")})
                if (isShown->Value()) text += sign;
            text += " ";
        }
        return text;
    };
    EXPECT_EQ(signs(), "own price lock lock money lock ");
    // The level turns the three locks into an advert, an owned vehicle and a price; what was
    // already open keeps its sign.
    game.Get<PlayerProgressionDataManager>().SetLevel(20);
    EXPECT_EQ(signs(), "own price advert own money price ");
    // Without adverts or coins the signs stay: they tell how a vehicle is to be had, not whether
    // the player can have it right now.
    Partners::MoravelSdk::Current().Behaviour.HasAdverts = false;
    SetCoins(0);
    EXPECT_EQ(signs(), "own price advert own money price ") << "the next advert will come";
}

TEST_F(Hangar, SoundsDifferentToWhoeverLacksSomething)
{
    // The music would count towards the peak that is measured below.
    Sounds::Current().Mixer->Music.Decibels = AudioMixer::Silence;
    Panel().OpenProjectileSlot.Execute(0);
    const std::shared_ptr<HangarEquipWidgetViewModel> widget = Screen().ProjectileSelection.Value();
    const std::shared_ptr<ProjectileCardViewModel> shell = widget->SelectedItem.Value()->Item.Value();
    widget->Details.Execute();
    ASSERT_TRUE(game.WaitFor<AmmoPopup>());

    const struct
    {
        const char* Story;
        int Coins;
        bool HasCards;
        // A reference to the live command, bound when the table is built, so the selected vehicle
        // must not change while the cases run.
        Command<>& Touched;
        std::string Sound;
    } cases[] = {
        {"a tank without coins", 0, false, Panel().Upgrade, "UiBlocked"},
        {"a level too early", 5000, false, Panel().HighlightPlayerLevel, "UiBlocked"},
        {"a projectile without cards", 5000, false, shell->Upgrade, "UiBlocked"},
        {"a projectile without coins", 0, true, shell->Upgrade, "UiBlocked"},
        {"a projectile", 5000, true, shell->Upgrade, "Wrench"},
        {"a tank", 5000, false, Panel().Upgrade, "Wrench"},
    };

    const std::string sounds[] = {"UiBlocked", "Wrench"};
    for (const std::string& heard : sounds)
    {
        // One sound is audible per round, the other has volume 0, so a peak tells which of them
        // was played. All cases run in both rounds.
        for (const std::string& sound : sounds)
            Assets::Current().Load<SoundEvent>("Sounds/" + sound)->Settings.Volume = sound == heard;
        for (const auto& test : cases)
        {
            SetCoins(test.Coins);
            // The case without coins leaves its cards unspent, so the next one has none to add.
            // Its upgrade must leave the shell short of cards again, or the second round would
            // find no "projectile without cards".
            const int missing = shell->CardsRequired.Value() - shell->CardsOwned.Value();
            if (test.HasCards) game.Get<ProjectileCardsService>().AddCards("Shell", missing, "test");
            test.Touched.Execute();
            // Checks silence as well: in the round of "UiBlocked" a successful upgrade must not be
            // heard.
            EXPECT_EQ(game.Listen(1).Peak > 0.02f, test.Sound == heard) << test.Story << ", " << heard;
        }
    }
}

/// From the duels, which choose a vehicle of their own, he only looks at them.
TEST_F(Hangar, OffersVehiclesForUseWhereTheyAreUsed)
{
    game.Get<PlayerVehicleDataManager>().GrantOwnership("Wombat");
    EXPECT_FALSE(Screen().CanEquip.Value()) << "it is in use";
    Screen().NextVehicle.Execute();
    EXPECT_TRUE(Screen().CanEquip.Value());
    Screen().Close.Execute();
    game.Play(1);
    const auto command = game.Get<CommandsFactory>().Create<OpenHangarCommand>();
    game.application.Finish(command->WithVehicle("Wombat").WithoutEquip().ExecuteAsync());
    EXPECT_EQ(Panel().VehicleId.Value(), "Wombat");
    // The Wombat is owned and not in use, so it could be equipped here but for WithoutEquip.
    EXPECT_FALSE(Screen().CanEquip.Value());
}

/// Also when the scene slept while that changed.
TEST_F(Hangar, LightsTheVehiclesOfThePlayer)
{
    // Lets a second pass first, so that the light has followed the selection before it is read.
    const auto light = [this] {
        game.Play(1);
        return Graphics::Current().FindEnvironment()->AmbientIntensity;
    };
    const float own = light();
    Screen().NextVehicle.Execute();
    EXPECT_LT(light(), own);
    // Closed while a vehicle that isn't owned is shown; opening selects the one in use again, and
    // its light must be back in full.
    Screen().Close.Execute();
    game.Play(1);
    Open();
    EXPECT_EQ(light(), own);
}

/// The vehicle that waits in the level is that of the hangar, also when it changes at the last moment.
TEST_F(Hangar, SendsIntoBattleWhatItHasLoaded)
{
    const auto& inventory = game.Get<InventoryStorage>();
    const int coins = inventory.GetItemData(ItemType::SoftCurrency).Quantity.Value();
    std::string seen;
    // Notes the first turn of a battle: the damage of each projectile, then the health. Later
    // turns are ignored while `seen` has text, which is why `fight` clears it before each battle.
    CampaignWay way(game.application.ExitToken(), [&](std::string_view stage) {
        if (stage != "turn" || !seen.empty()) return;
        const auto hud = game.Get<UIFrame>().Find<GameplayScreen>()->GetViewModel();
        for (const auto& projectile : hud->PlayerWeapons.Value()->Projectiles)
            seen += fmt::format("{} ", projectile->Damage.Value());
        seen += std::to_string(hud->PlayerStatus.Value()->MaxHealth.Value());
    });
    const auto fight = [&] {
        seen.clear();
        game.PlayThrough(way.PlayLevelAsync());
    };
    const auto leave = [&] {
        Screen().Close.Execute();
        game.Play(1);
    };

    leave();
    fight();
    EXPECT_EQ(seen, "35 100") << "the first shell with the Scout's bonus, and its armour";
    EXPECT_GT(inventory.GetItemData(ItemType::SoftCurrency).Quantity.Value(), coins);

    Open();
    Panel().Upgrade.Execute();
    // Equip takes what the selection offers by itself, so the Needle has to be owned before the
    // slot is opened.
    game.Get<PlayerProjectileDataManager>().GrantOwnership("Needle");
    Panel().OpenProjectileSlot.Execute(1);
    Screen().ProjectileSelection.Value()->Equipment.Value()->Equip.Execute();
    leave();
    fight();
    // The upgrade lifts the shell from 35 to 36 and the health from 100 to 106; 44 is the Needle.
    EXPECT_EQ(seen, "36 44 106");

    Open();
    Screen().NextVehicle.Execute();
    Panel().Acquisition.Value()->Acquire.Execute();
    leave();
    fight();
    EXPECT_EQ(seen, "35 120") << "a second vehicle";
}

/// Each upgrade is played: the bar never jumps but from full to empty, and ends where the progress is.
TEST_F(Hangar, FillsTheBarWithEachUpgrade)
{
    // The cases continue one another on the same vehicle, so each Before must be at least the
    // total reached so far: 0 to 1, 2 to 3, 3 to 5, 6 to 8, 24 to 25. The last upgrade reaches the
    // maximum, where the bar stays full and doesn't wrap.
    const struct
    {
        int Before, Upgrades; // one right after the other
        int Wraps;            // stars that the bar shows
    } cases[] = {{0, 1, 0}, {2, 1, 1}, {3, 2, 0}, {6, 2, 1}, {24, 1, 0}};

    int done = 0;
    for (const auto& [before, upgrades, wraps] : cases)
    {
        game.Get<InventoryStorage>().Set(ItemType::HardCurrency, 1000, "test");
        for (; done < before; done++)
            Panel().Upgrade.Execute();
        // The upgrades that led up to this case are still moving the bar; they must be over before
        // `last` is read and the watch begins.
        game.Play(10);
        int wrapped = 0, moves = 0;
        float last = Panel().CurrentUpgradeProgress.Value();
        // A fall counts as a wrap if it goes from exactly 1 to exactly 0; a rise must stay below
        // 0.05 per change.
        const Subscription watch = Panel().CurrentUpgradeProgress.Subscribe([&](float now) {
            if (now < last)
                wrapped += last == 1 && now == 0;
            else
                EXPECT_LT(now - last, 0.05f);
            moves++;
            last = now;
        });
        for (int i = 0; i < upgrades; i++, done++)
        {
            Panel().Upgrade.Execute();
            game.Play(0.1);
        }
        game.Play(10);
        const VehicleProgress progress = game.Get<PlayerVehicleDataManager>().GetVehicleProgress("Scout");
        EXPECT_EQ(last, progress.IsMax() ? 1.f : static_cast<float>(progress.Step) / progress.StepsToNextStar);
        EXPECT_EQ(wrapped, wraps) << before;
        // A bar that is set to its new value in one go would end right too, but with too few
        // changes.
        EXPECT_GT(moves, 5) << before;
    }
    EXPECT_TRUE(Panel().IsMax.Value());
}

/// The same finger turns the vehicle by the same angle, however long the frames are.
TEST_F(Hangar, TurnsUnderTheFinger)
{
    for (const int rate : {30, 60, 144})
    {
        Screen().NextVehicle.Execute();
        // Steps the application itself, since the length of a frame is what is tested: half a
        // second is 15 steps at 30 frames and 72 at 144.
        const auto play = [&](double seconds) {
            for (int i = 0; i < static_cast<int>(seconds * rate); i++)
                game.application.Step(1.0 / rate);
        };
        const auto draw = [&](const Stroke& stroke) {
            const Task<> drawing = DrawAsync(stroke, game.application.ExitToken());
            play(stroke.Lift + 0.2);
            EXPECT_TRUE(drawing.IsDone());
        };
        // The finger arrives after 0.5 s and lifts after 1 s, so it rests before it lets go and
        // gives the vehicle no spin.
        draw({.From = {0.3f, 0.6f}, .To = {0.8f, 0.6f}, .Duration = 0.5f, .Lift = 1});
        EXPECT_NEAR(Yaw(), -83, 6) << rate << ": a swipe, and a rest";
        // Here it lifts at 0.15 s of a 0.2 s stroke, still moving, and the vehicle keeps its
        // speed.
        draw({.From = {0.8f, 0.6f}, .To = {0.6f, 0.6f}, .Duration = 0.2f, .Lift = 0.15f});
        const float released = Yaw();
        play(0.5);
        EXPECT_GT(std::abs(Yaw() - released), 20) << rate << ": it spins on";
        play(40);
        EXPECT_NEAR(Yaw(), 0, 2) << rate << ": and shows its front again";
    }
}

/// Stage and studio share what they have unpacked, and neither takes away what the other waits for.
TEST_F(Hangar, ShowsWhatWasAskedForToEverybody)
{
    auto& previews = game.Get<HangarPreviewFactory>();
    auto& studio = game.Get<VehicleStudioRenderer>();
    const PlayerVehiclesConfig::List& all = game.Get<MetaProgressionConfigProvider>().Vehicles();
    const Scene scene = Scenes::Current().Active();
    const auto create = [&](int index, Token token = {}) {
        return previews.CreateAsync(all[index]->SharedConfig, scene.Create("Place"), std::move(token));
    };

    // All are asked for before any frame passes, so that their loading overlaps, and the cancelled
    // one must not take the others along.
    CancellationSource cancelled;
    const auto first = create(3), second = create(0), left = create(2, cancelled.GetToken());
    const auto picture = studio.RenderAsync(all[5]->SharedConfig, 30, 10, {});
    cancelled.Cancel();
    EXPECT_FALSE(left.Result());
    EXPECT_TRUE(game.application.Finish(first));
    EXPECT_TRUE(game.application.Finish(second));
    EXPECT_EQ(game.application.Finish(picture)->Width(), VehicleStudioRenderer::MinResolution);
    game.Play(1);
    EXPECT_TRUE(create(5).Result()) << "what was shown last is there at once";
    // Result is read without a frame in between, so the model must already be there. Vehicle 0
    // follows 5 because the row of six goes round.
    EXPECT_TRUE(create(0).Result()) << "and so are its neighbours";
    EXPECT_EQ(Scenes::Current().Active(), scene);

    // From here on the model can't be loaded, so a preview could succeed only with a copy that was
    // kept.
    all[2]->SharedConfig->Model = ResourceReference<GameEntityScope>("Vehicles/Nothing");
    EXPECT_FALSE(game.application.Finish(create(2))) << "what nobody waits for any more isn't kept";
    EXPECT_TRUE(game.log.Contains("Cannot load Hangar model for Giraffe."));

    // An exception while loading must end as a failed preview and a line in the log, not escape
    // through Finish.
    Assets::Current().AddMaker<GameEntityScope>(
        [](const std::string&) -> std::shared_ptr<GameEntityScope> { throw Error("There is no memory left."); });
    // Vehicle 4 was next to 5, but 0 has been shown since, whose neighbours are 5 and 1.
    all[4]->SharedConfig->Model = ResourceReference<GameEntityScope>("Vehicles/Large");
    EXPECT_FALSE(game.application.Finish(create(4))) << "nor what is no neighbour any more";
    EXPECT_TRUE(game.log.Contains("There is no memory left."));
}

} // namespace
