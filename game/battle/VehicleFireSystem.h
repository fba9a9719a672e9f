#pragma once

#include "engine/inject/Roles.h"
#include "game/combat/ledger/CombatActionFactory.h"
#include "game/combat/shots/ShotOperation.h"
#include "game/common/CancellationScope.h"

namespace KV
{

/// A vehicle's trigger: one shot at a time.
class VehicleFireSystem : public Living, public IDisposable
{
public:
    explicit VehicleFireSystem(ICombatActionFactory& actions) : actions(actions) {}

    /// A shot has begun. Whoever waits for it goes on inside this event, after all who subscribed before.
    Event<ShotOperation> ShotSequenceStarted;

    /// A volley has left the barrel.
    Event<> Shot;

    /// The shot in progress.
    const std::optional<ShotOperation>& CurrentShot() const { return currentShot; }

    /// The next shot that begins after this call.
    Task<ShotOperation> WaitForNextShotAsync(Token token);

    /// Makes a scheduled shot the vehicle's own and tells everybody. Its action is sealed when all that it brought
    /// forth has ended, and cancelled when it failed.
    void StartShot(const ShotOperation& shot);

    /// Ends the shot in progress.
    void Dispose() override;

private:
    Task<> WatchCompletionAsync(ShotOperation shot);

    ICombatActionFactory& actions;
    std::optional<ShotOperation> currentShot;
    CancellationScope lifetime;
};

} // namespace KV
