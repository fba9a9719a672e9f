/*
 * Plays levels of the campaign with a bot at the player's controls and counts the shots and hits
 * of both sides. The constructor changes the loaded configs first, so that the opponents' pools
 * all choose one difficulty. PlayLevelAsync then waits for the start screen, runs one battle up to
 * the result screen and claims the result, which opens the way for the next call. How far the game
 * has come is read from the open window, looked up anew at each step.
 */
#include "game/rehearsal/BotCampaign.h"

#include "engine/async/Waits.h"
#include "engine/core/Clock.h"
#include "engine/core/Errors.h"
#include "engine/data/Assets.h"
#include "game/campaign/LevelStartCommandQueue.h"
#include "game/campaign/StartGameplayScreen.h"
#include "game/common/WireboxProvider.h"
#include "game/levels/GameResultScreen.h"
#include "game/levels/RemoteConfig.h"
#include "game/levels/bots/BotEmojiShotDetector.h"
#include "game/meta/cards/ProjectileCardsRules.h"
#include "game/rehearsal/CampaignWay.h"
#include "game/rehearsal/PlayerBot.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

// A battle that takes longer by the clock ends with an error instead of being waited for without
// end.
constexpr double Patience = 1800; // seconds of a battle

/// The open window's, if it is of that class and fully there.
template <class Model>
std::shared_ptr<Model> FindModel()
{
    const UIView* window = WireboxProvider::Resolve<UIFrame>()->Current();
    // A window of another class gives null as well, so this can be polled as a condition.
    if (!window || !window->IsInteractable()) return nullptr;
    return std::dynamic_pointer_cast<Model>(window->GetViewModel());
}

} // namespace

BotCampaign::BotCampaign(std::shared_ptr<BotDifficultyConfig> player,
                         const std::shared_ptr<BotDifficultyConfig>& opponents)
    : player(std::move(player))
{
    Assets::Current().Load<ProjectileCardsConfig>("Configs/ProjectileCards")->Enabled = false; // no chests between them
    const auto always = std::make_shared<WeightedOpponentBotSelector>();
    // With a single entry there is nothing left to weigh, whichever pool a level uses.
    always->Difficulties = {{opponents}};
    for (const auto& [key, pool] : Assets::Current().Load<RemoteConfig>("Configs/Remote")->OpponentPools)
        pool->BotSelector = always;
}

Task<BotBattle> BotCampaign::PlayLevelAsync(Token token)
{
    auto& popups = *WireboxProvider::Resolve<LevelStartCommandQueue>();
    co_await WaitUntil(
        [&] {
            // While the queue isn't ready, a start button that could already be pressed doesn't
            // count.
            const auto start = popups.IsReady() ? FindModel<StartGameplayScreenViewModel>() : nullptr;
            return start && start->StartGameplay.CanExecute().Value();
        },
        token);

    const GameplayRoster& roster = CampaignWay::Roster();
    BotBattle battle{.Level = roster.Player()->GetScene().Name()};
    BotEmojiShotDetector shots(roster, roster.Player()->Resolve<CombatActionTracker>());
    const Subscription results = shots.ShotResolved.Subscribe([&](const BotEmojiShotOutcome& shot) {
        const bool isPlayers = shot.Shooter == roster.Player();
        BotSide& side = isPlayers ? battle.Player : battle.Opponents;
        side.Shots++;
        // One shot is one hit at most, even if it harms two opponents. Harm to the shooter's own
        // side is left out: for the player's shots only the others count as targets, for the
        // opponents' shots only the player.
        side.Hits += std::ranges::any_of(roster.Entities(), [&](const Ref<GameEntityScope>& target) {
            return (target == roster.Player()) != isPlayers && shot.GetDamageFraction(target) > 0;
        });
    });
    shots.Start();
    {
        const auto bot = std::make_shared<PlayerBot>(roster, player);
        const double start = Clock::Current().Now();
        FindModel<StartGameplayScreenViewModel>()->StartGameplay.Execute();
        co_await WaitUntil(
            [&] { return FindModel<GameResultScreenViewModel>() || Clock::Current().Now() > start + Patience; }, token);
        battle.Seconds = Clock::Current().Now() - start;
    }
    // The wait ends with the result or with the time, and only the window tells which it was.
    const auto result = FindModel<GameResultScreenViewModel>();
    if (!result) throw InvalidOperationError(fmt::format("The battle in {} doesn't end.", battle.Level));
    // Has to be read before the claim, while the result is still the current window.
    battle.IsWon = dynamic_cast<const WinGameScreen*>(WireboxProvider::Resolve<UIFrame>()->Current());
    shots.Stop();
    result->Claim.Execute();
    co_return battle;
}

} // namespace KV
