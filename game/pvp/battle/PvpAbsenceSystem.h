/*
 * Turns a long stay away from the application into an abandoned battle. It listens to the tracker
 * from the initialisation of the gameplay until Dispose.
 */
#pragma once

#include "engine/inject/Roles.h"
#include "game/battle/GameplaySystem.h"
#include "game/core/events/ApplicationAbsenceTracker.h"
#include "game/pvp/PvpConfig.h"

namespace KV
{

/// Whoever leaves a duel for too long has lost it when he comes back.
class PvpAbsenceSystem : public IGameplaySubSystem, public IDisposable
{
public:
    PvpAbsenceSystem(ApplicationAbsenceTracker& absences, const PvpConfig& config) : absences(absences), config(config)
    {}

    void OnGameplayInitialized(GameplaySystem& battle) override
    {
        // The handler refers to the battle, so the subscription has to end before the battle does.
        returns = absences.Returned.Subscribe([this, &battle](TimeSpan away) {
            const double limit = config.AbsenceDefeatSeconds;
            // A limit of 0 or less switches the rule off. With a limit of 60, an absence of
            // exactly 60 seconds already counts.
            if (limit > 0 && std::chrono::duration<double>(away).count() >= limit) battle.AbandonBattle();
        });
    }

    void Dispose() override { returns.Reset(); }

private:
    ApplicationAbsenceTracker& absences;
    const PvpConfig& config;
    Subscription returns;
};

} // namespace KV
