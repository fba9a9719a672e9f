/*
 * Drives the whole game with a seeded random player and checks its rules frame by frame until
 * enough levels are won. In each turn of the loop Act may press, destroy, break or restart
 * something, the game then plays a sixtieth of a second, and Check looks at the result. Services
 * and windows are looked up anew at each use, so nothing from before a restart is kept. The count
 * of wins seen by the last Check is the one thing carried from frame to frame.
 */
#include "engine/async/Combine.h"
#include "engine/debug/DebugPanel.h"
#include "engine/scene/Scenes.h"
#include "game/battle/input/PlayerInputsProvider.h"
#include "game/campaign/StartGameplayScreen.h"
#include "game/hangar/levels/PlayerLevelUpScreen.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/hud/settings/SettingsScreen.h"
#include "game/levels/GameResultScreen.h"
#include "game/levels/LevelsConfig.h"
#include "game/levels/LevelsDataManager.h"
#include "game/meta/chests/DailyChestCommands.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"
#include "tests/game/app/PlayedGame.h"

#include <cstdlib>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// Does everything at the wrong moment: kills the game, opens menus, changes tanks, presses twice. What must hold all
/// the time is checked after each frame.
class RestlessPlayer
{
public:
    explicit RestlessPlayer(std::uint64_t seed) : random(seed) { game.BeginAndLoad(); }

    void PlayUntil(int wins)
    {
        // A failed EXPECT doesn't end a test by itself, so the loop asks for failures and stops at
        // the first bad frame.
        for (int frame = 0; Completed() < wins && !testing::Test::HasFailure(); frame++)
        {
            // The counter runs through the whole call and isn't reset by a win: 60 * 60 * 20 =
            // 72000 frames are twenty minutes of play.
            ASSERT_LT(frame, 60 * 60 * 20) << "he is stuck in level " << Completed() + 1 << ", "
                                           << (Window() ? Window()->Name() : "without a window");
            Act();
            game.Play(1.0 / 60);
            Check();
        }
    }

private:
    static int Completed() { return PlayedGame::Get<LevelsDataManager>().CompletedCount().Value(); }

    static UIView* Window() { return PlayedGame::Get<UIFrame>().Current(); }

    bool Chance(double share) { return random.Double() < share; }

    // Null unless the current window is a visible Screen, so the casts in Act fail quietly for
    // screens that aren't in front. The call names UIView to get the general pointer, whatever
    // type the screen's own GetViewModel returns.
    template <class Screen>
    static std::shared_ptr<ViewModel> Model()
    {
        const auto* screen = dynamic_cast<const Screen*>(Window());
        return screen && screen->IsVisible() ? screen->UIView::GetViewModel() : nullptr;
    }

    void Act()
    {
        // Sought in the frame and not through Model, so it needn't be the current window. The ids
        // are mended before the new try, which would otherwise meet the same broken names.
        if (const auto screen = PlayedGame::Get<UIFrame>().Find<LevelLoadScreen>()->GetViewModel();
            screen && screen->HasFailed.Value())
        {
            RepairLevels();
            screen->TryAgain.Execute();
        }
        if (const auto start = std::dynamic_pointer_cast<StartGameplayScreenViewModel>(Model<StartGameplayScreen>()))
        {
            if (Chance(0.03)) start->OpenSettings.Execute();
            if (Chance(0.03)) ChooseVehicle();
            // Two presses in one frame or none: the second comes before the game has played on.
            for (int presses = Chance(0.05) ? 2 : 0; presses > 0; presses--)
                start->StartGameplay.Execute();
        }
        if (const auto levelUp = std::dynamic_pointer_cast<PlayerLevelUpViewModel>(Model<PlayerLevelUpScreen>()))
            if (Chance(0.1)) (levelUp->ShowClaimButton.Value() ? levelUp->ClaimReward : levelUp->Continue).Execute();
        if (const auto settings = std::dynamic_pointer_cast<SettingsScreenViewModel>(Model<SettingsScreen>()))
            if (Chance(0.1)) settings->Close.Execute();
        if (const auto chest = std::dynamic_pointer_cast<DailyChestScreenViewModel>(Model<DailyChestScreen>()))
            if (Chance(0.1)) chest->Continue.Execute();
        if (const auto offer = std::dynamic_pointer_cast<DailyChestAdPopupViewModel>(Model<DailyChestAdPopup>()))
            if (Chance(0.1)) (Chance(0.5) ? offer->StartBattle : offer->Close).Execute();
        // At 60 frames a second this strikes about 1.2 times a second, and one time in five it
        // hits the player himself.
        if (Chance(0.02)) Destroy(Chance(0.2) ? "Gameplay/DestroyPlayer" : "Gameplay/DestroyAllOpponents");
        const auto win = Model<WinGameScreen>(), loss = Model<LoseGameScreen>();
        if (const auto result = std::dynamic_pointer_cast<GameResultScreenViewModel>(win ? win : loss)) Leave(*result);
        if (Chance(0.001)) Kill();
    }

    /// By its button, or because something else has closed the window.
    void Leave(GameResultScreenViewModel& result)
    {
        if (Chance(0.05)) BreakNextLevel();
        // The second roll is made only when the first fails, so HideAll comes in about 0.95 of a
        // hundred frames.
        if (Chance(0.05))
            for (int presses = 0; presses < 2; presses++)
                result.Claim.Execute();
        else if (Chance(0.01))
            Forget(PlayedGame::Get<UIFrame>().HideAll());
    }

    void ChooseVehicle()
    {
        auto& vehicles = PlayedGame::Get<PlayerVehicleDataManager>();
        const std::string id = Chance(0.5) ? "Scout" : "Wombat";
        vehicles.GrantOwnership(id);
        vehicles.Select(id);
    }

    static void Destroy(const char* whom)
    {
        if (DebugPanel::Current().Has(whom)) DebugPanel::Current().Run(whom);
    }

    void BreakNextLevel()
    {
        // The mark is put on once at most, so that RepairLevels gets the old id back by taking off
        // one character: "A" becomes "A!" and then "A" again.
        for (const auto& level : PlayedGame::Get<LevelsConfig>().Configs)
            if (Chance(0.5) && !level->Id().ends_with("!")) level->SetId(level->Id() + "!");
    }

    static void RepairLevels()
    {
        for (const auto& level : PlayedGame::Get<LevelsConfig>().Configs)
            if (level->Id().ends_with("!")) level->SetId(level->Id().substr(0, level->Id().size() - 1));
    }

    void Kill()
    {
        // Read before the restart, since afterwards Completed asks the new game.
        const int before = Completed();
        game.KillAndRestart();
        EXPECT_EQ(Completed(), before) << "a win was lost, or came twice";
    }

    void Check()
    {
        int levels = 0;
        for (const Scene& scene : Scenes::Current().All())
            for (const auto& level : PlayedGame::Get<LevelsConfig>().Configs)
                levels += scene.Name() == level->Id();
        EXPECT_LE(levels, 1);
        if (Model<SettingsScreen>()) EXPECT_FALSE(PlayedGame::Get<PlayerInputsProvider>().IsActive());
        const int completed = Completed();
        // With last at 3, both 3 and 4 pass, while 2 is a lost win and 5 one too many.
        EXPECT_TRUE(completed == last || completed == last + 1) << last << " " << completed;
        last = completed;
    }

    PlayedGame game;
    Random random;
    int last = 0;
};

/// WINS=200 for a long evening, SEED=7 for another one.
TEST(RestlessPlayers, WinOneLevelAfterTheOther)
{
    // Without the variables it is seed 1 and 20 wins. Text that isn't a number counts as 0.
    const char *wins = std::getenv("WINS"), *seed = std::getenv("SEED");
    RestlessPlayer player(seed ? std::strtoull(seed, nullptr, 10) : 1);
    player.PlayUntil(wins ? std::atoi(wins) : 20);
}

} // namespace
