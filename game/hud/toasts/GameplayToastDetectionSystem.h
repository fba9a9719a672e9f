#pragma once

#include "engine/inject/Roles.h"
#include "game/battle/GameplayRoster.h"
#include "game/battle/IGameplaySubSystem.h"
#include "game/combat/ledger/CombatActionTracker.h"
#include "game/hud/toasts/GameplayToastPresenter.h"

#include <unordered_map>

namespace KV
{

struct ShotOperation;

/// Watches what the player's actions do, lets the rules judge it, and hands over what an action has earned each time
/// that it settles. What opponents do is no news.
class GameplayToastDetectionSystem : public Living, public IGameplaySubSystem, public IDisposable
{
public:
    GameplayToastDetectionSystem(GameplayRoster& roster, CombatActionTracker& actions,
                                 const GameplayToastsConfig& config, GameplayToastPresenter& presenter)
        : roster(roster), tracker(actions), config(config), presenter(presenter)
    {}

    void OnGameplayStarted() override;

    void OnGameplayFinished(MatchOutcome) override { Stop(); }

    void Dispose() override { Stop(); }

private:
    /// Kept only for actions that have something to tell: a fire begins fifty a second.
    struct Action
    {
        PlayerDeeds Deeds;
        std::vector<GameplayToastCandidate> Pending;
        std::vector<const GameplayToastDefinition*> Earned; // ever
        bool IsAccuracyCounted = true;
        bool IsJudged = false;
    };

    void Stop();

    template <class Outcome, class Handle>
    void Listen(CombatEvent<Outcome>& event, Handle handle);

    void HandleShot(const ShotOperation& shot);
    void HandleDamage(const EntityDamageOutcome& outcome);
    void HandleDestruction(const VoxelDamageOutcome& outcome);
    void HandleDetonation(const ExplosiveDetonationOutcome& outcome);
    void HandleSettlement(const CombatActionSettlement& settlement);
    void JudgeAccuracy(const CombatActionSettlement& settlement);
    std::vector<GameplayToastCandidate> TakePending(Action& action) const;

    const PlayerDeeds& DeedsOf(CombatActionId action) const;

    /// Asks each rule for the moment for which it praises.
    template <class Judge>
    void LetJudge(CombatActionId action, Judge judge);

    GameplayRoster& roster;
    CombatActionTracker& tracker;
    const GameplayToastsConfig& config;
    GameplayToastPresenter& presenter;
    std::unordered_map<CombatActionId, Action> actions;
    PlayerShotAccuracy accuracy;
    std::vector<Subscription> subscriptions; // while the battle runs
};

} // namespace KV
