#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/core/Living.h"
#include "game/battle/aim/VehicleAim.h"
#include "game/levels/bots/BotAimStyleConfig.h"

#include <functional>

namespace KV
{

class VehicleAimSystem;

/// Moves a barrel as a person does who drags a finger: a look, a few strokes that go a little too far or aside, a pause
/// after each, and a last one that lands on the aim.
class BotAimStrokeDriver : public Living
{
public:
    using SetAim = std::function<void(const VehicleAimAngles&)>;

    explicit BotAimStrokeDriver(const VehicleAimSystem& aimSystem) : aimSystem(aimSystem) {}

    /// False when it was cancelled; the barrel stays where it is then.
    Task<bool> AimAsync(VehicleAimAngles start, VehicleAimAngles target, BotAimStyleSettings style, SetAim setAim,
                        Token token) const;

private:
    const VehicleAimSystem& aimSystem;
};

} // namespace KV
