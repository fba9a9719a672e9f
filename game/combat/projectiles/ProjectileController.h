#pragma once

#include "engine/async/Cancellation.h"
#include "engine/physics/Contact.h"
#include "engine/scene/AuthoredEvent.h"
#include "game/common/pooling/PoolableBehaviour.h"

namespace KV
{

class ProjectileBody;
class ProjectileFlight;
class ProjectileServices;
struct ProjectileActivationContext;
struct ProjectileLaunchContext;
struct ProjectilePhysicalStart;

/// The object of a projectile, at the top of its template, which also has a RigidBody with colliders. It is used again
/// and again, each time for another ProjectileFlight; its events say what can be seen and heard of that.
class ProjectileController : public PoolableBehaviour, public IContactListener
{
public:
    ProjectileController();
    ~ProjectileController() override;

    /// Sends it along the aimed arc. Throws when its kind can't work. One that flies goes on as it was.
    std::shared_ptr<ProjectileFlight> Launch(const ProjectileLaunchContext& launch, const ProjectileServices& services,
                                             const Token& token);

    /// Lets it go as a free body.
    std::shared_ptr<ProjectileFlight> LaunchPhysical(const ProjectileActivationContext& activation,
                                                     const ProjectilePhysicalStart& start,
                                                     const ProjectileServices& services, const Token& token);

    /// The present flight; null in the pool.
    const std::shared_ptr<ProjectileFlight>& Flight() const { return flight; }

    ProjectileBody& Body() { return *body; }

    /// Seconds that it stays after its end, for what is still to be seen of it.
    float PostFlightLifetime = 3;

    AuthoredEvent OnHomingStarted, OnObstacleContactStarted, OnObstacleContactEnded, OnPhysicalFlightStarted,
        OnDetonationCommitted, OnExploded, OnDeactivated;

    void OnCreated() override;
    void OnDisabled() override;
    void FixedUpdate() override;
    void OnContactEnter(const Contact& contact) override;
    void OnContactStay(const Contact& contact) override;

    static void Mark(Marks<ProjectileController>& marks);

private:
    std::unique_ptr<ProjectileBody> body;
    std::shared_ptr<ProjectileFlight> flight;

    BOOST_DESCRIBE_CLASS(ProjectileController, (PoolableBehaviour),
                         (PostFlightLifetime, OnHomingStarted, OnObstacleContactStarted, OnObstacleContactEnded,
                          OnPhysicalFlightStarted, OnDetonationCommitted, OnExploded, OnDeactivated),
                         (), ())
};

} // namespace KV
