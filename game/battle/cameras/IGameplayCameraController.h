#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "game/common/UsingEngine.h"

#include <boost/describe/enum.hpp>
#include <cstdint>
#include <optional>

namespace Engine
{
class Transform;
}

namespace KV
{

enum class GameplayCameraMode : std::uint8_t
{
    PlayerVehicle,
    OpponentEntity,
    Projectile,
    PlayerDeath,
    ProjectileAftermath
};
BOOST_DESCRIBE_ENUM(GameplayCameraMode, PlayerVehicle, OpponentEntity, Projectile, PlayerDeath, ProjectileAftermath)

struct GameplayCameraTargets
{
    Ref<Transform> Follow, LookAt;

    /// Where the view turns; none: as its targets turn.
    std::optional<Quaternion> Heading;
};

/// The battle's camera.
class IGameplayCameraController
{
public:
    virtual ~IGameplayCameraController() = default;

    /// Ends when the view is reached. While the level is hidden that never happens: give it a token that ends.
    virtual Task<> ChangeModeAsync(GameplayCameraMode mode, GameplayCameraTargets targets, Token token) = 0;

    /// From now on the views of an entity stay where it is now, whatever becomes of its wreck.
    virtual void FreezeEntityTargets(Ref<Transform> root, Ref<Transform> presentationAnchor) = 0;
    virtual void ResumeEntityTargets(Ref<Transform> root, Ref<Transform> presentationAnchor) = 0;

    /// The present view stops following this target and stays.
    virtual void FreezeTracking(Ref<Transform> target) = 0;
};

} // namespace KV
