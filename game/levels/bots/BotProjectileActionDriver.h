#pragma once

#include "engine/inject/Roles.h"
#include "game/battle/input/BaseProjectileInputController.h"
#include "game/combat/shots/ShotOperation.h"
#include "game/common/CancellationScope.h"

namespace KV
{

/// Taps for an opponent while its projectile flies, once a shot, and only on the way down.
class BotProjectileActionDriver : public Living, public IDisposable
{
public:
    explicit BotProjectileActionDriver(BotProjectileInputController& inputController) : inputController(inputController)
    {}

    /// Follows the shot by itself.
    void Track(const ShotOperation& shot, const Ref<GameEntityScope>& target);

    void Dispose() override { lifetime.Cancel(); }

private:
    Task<> TrackAsync(ShotOperation shot, Ref<GameEntityScope> target);

    BotProjectileInputController& inputController;
    CancellationScope lifetime;
};

} // namespace KV
