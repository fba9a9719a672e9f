/*
 * Ties a pooled object to one ProjectileFlight at a time. A launch makes the flight and starts it,
 * guided along an arc or free as a body; fixed steps and contacts are then handed on to it, and do
 * nothing while there is none. Disabling the object lets go of the flight, which makes room for
 * the next launch.
 */
#include "game/combat/projectiles/ProjectileController.h"

#include "engine/scene/SceneObject.h"
#include "game/combat/projectiles/ProjectileConfig.h"
#include "game/combat/projectiles/flight/ProjectileBody.h"
#include "game/combat/projectiles/flight/ProjectileFlight.h"

namespace KV
{

ProjectileController::ProjectileController() = default;

ProjectileController::~ProjectileController() = default;

std::shared_ptr<ProjectileFlight> ProjectileController::Launch(const ProjectileLaunchContext& launch,
                                                               const ProjectileServices& services, const Token& token)
{
    if (flight) return flight;
    const auto begun = std::make_shared<ProjectileFlight>(
        *this, launch.Activation, launch.Spine, launch.ProjectileConfig()->FlightSpeed, launch.Wind, services, token);
    // Stored before the start, so that whatever the start sets off already finds this flight.
    flight = begun;
    begun->StartGuided(launch.ProjectileInputController);
    return begun;
}

std::shared_ptr<ProjectileFlight> ProjectileController::LaunchPhysical(const ProjectileActivationContext& activation,
                                                                       const ProjectilePhysicalStart& start,
                                                                       const ProjectileServices& services,
                                                                       const Token& token)
{
    if (flight) return flight;
    // The arc follows from the start alone, and its speed is the length of the velocity: (3, 4, 0)
    // gives 5.
    const BallisticTrajectory spine{start.Position, start.LinearVelocity, Physics::Current().Gravity()};
    const auto begun = std::make_shared<ProjectileFlight>(*this, activation, spine, Length(start.LinearVelocity),
                                                          WindShotSnapshot(), services, token);
    flight = begun;
    begun->StartFree(start);
    return begun;
}

void ProjectileController::OnCreated()
{
    body = std::make_unique<ProjectileBody>(*Get<RigidBody>());
}

void ProjectileController::OnDisabled()
{
    // The member is emptied before the flight hears of it, so a call that comes back here finds
    // none and LoseObject is not repeated.
    if (const auto ended = std::exchange(flight, nullptr)) ended->LoseObject();
    if (!IsActive()) PushToPool(); // whoever has switched it off
}

void ProjectileController::FixedUpdate()
{
    // The copy keeps the flight alive to the end of its step, even if that disables the object and
    // empties the member.
    if (const auto current = flight) current->Step();
}

void ProjectileController::OnContactEnter(const Contact& contact)
{
    if (const auto current = flight) current->Touch(contact);
}

void ProjectileController::OnContactStay(const Contact& contact)
{
    if (const auto current = flight) current->KeepTouching(contact);
}

void ProjectileController::Mark(Marks<ProjectileController>& marks)
{
    marks.Needs<RigidBody>();
}

} // namespace KV
