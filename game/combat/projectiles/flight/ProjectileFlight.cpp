/*
 * Takes one projectile through its states: guided or free flight, then an end that explodes, fades
 * or is cancelled, and at last the return of its object. Each end passes through Leave, and then
 * EndAsync or CancelAsync settles the completion and gives the object back. Events and behaviours
 * can end the flight from inside a call, so the code looks at the state again after them before it
 * goes on. The end of tracking is settled apart from the completion, which waits for what the
 * projectile has pierced.
 */
#include "game/combat/projectiles/flight/ProjectileFlight.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "game/combat/level/GameplayFlowConfig.h"
#include "game/combat/projectiles/ProjectileController.h"
#include "game/combat/projectiles/behaviors/ProjectileBehaviorFactory.h"
#include "game/combat/projectiles/endings/ProjectileTerminalEffectDispatcher.h"
#include "game/combat/projectiles/flight/ProjectileBody.h"
#include "game/combat/shots/ShotPresentation.h"

namespace KV
{

ProjectileFlight::ProjectileFlight(ProjectileController& controller, const ProjectileActivationContext& activation,
                                   const BallisticTrajectory& spine, float speed, const WindShotSnapshot& wind,
                                   const ProjectileServices& services, const Token& token)
    : controller(controller), target(controller.GetTransform()), activation(activation), services(Keep(services)),
      life(CancellationSource::Linked({token})), pipeline(Config(), wind), motion(spine, speed),
      passThrough(this->activation, services.Impacts, life.GetToken()),
      contactBehavior(services.Behaviors.CreateContactBehavior(Config().ContactBehavior.get(), {*this, pipeline})),
      peakHeight(spine.Origin.y), center(spine.Origin), heading(controller.GetTransform().Rotation()), rotation(heading)
{
    // The modifiers get the flight itself here, so this waits until all its members are built.
    pipeline.Initialize({*this, pipeline});
}

ProjectileBody& ProjectileFlight::Body() const
{
    return controller->Body();
}

void ProjectileFlight::Tell(AuthoredEvent ProjectileController::* event)
{
    // Once the object is lost nobody is told. A listener's error goes to LogErrors with the
    // controller as its source.
    if (ProjectileController* listening = controller.Get()) LogErrors([&] { (listening->*event).Raise(); }, listening);
}

// ---- Flight

void ProjectileFlight::StartGuided(IProjectileInputController& shooter)
{
    // Only a guided launch gets a handler and an input. A flight launched free has neither, even
    // if it is guided later.
    primaryAction = services->Behaviors.CreatePrimaryActionHandler(Config().PrimaryAction.get(), {*this, pipeline});
    input = shooter;
    // Taps and aim from before the launch don't count: TakeInput works with the difference from
    // this state.
    taken = shooter.State();
    EnterGuided(center);
    cancelled = life.GetToken().OnCancel([this] { Cancel(); });
}

void ProjectileFlight::StartFree(const ProjectilePhysicalStart& start)
{
    cancelled = life.GetToken().OnCancel([this] { Cancel(); });
    // A token that is cancelled by now must not set the body free.
    if (!life.IsCancelled()) EnterFree(start);
}

void ProjectileFlight::EnterGuided(Vec3 position)
{
    state = ProjectileFlightState::AnalyticFlight;
    passThrough.Close();
    center = position;
    peakHeight = std::max(peakHeight, position.y);
    velocity = motion.Velocity();
    // Sets the rotation that the body's starting pose needs in the next line.
    Turn();
    Body().StartGuided({center, rotation});
}

void ProjectileFlight::EnterFree(const ProjectilePhysicalStart& start)
{
    state = ProjectileFlightState::PhysicalFlight;
    // A normal of almost no length has no direction, so up stands in until a real touch brings
    // another. A fuse in free flight passes it on as the normal of its contact.
    contactNormal = SquaredLength(start.InitialContactNormal) > 1e-10f ? start.InitialContactNormal : Axis::Up;
    center = start.Position;
    heading = rotation = start.Rotation;
    velocity = start.LinearVelocity;
    angularVelocity = start.AngularVelocity;
    Body().StartFree(start);
    passThrough.Open(Body());
    Tell(&ProjectileController::OnPhysicalFlightStarted);
    // A listener may have ended the flight just now, and then the behaviour must not hear of a
    // launch.
    if (IsIn(ProjectileFlightState::PhysicalFlight)) contactBehavior->OnPhysicalLaunch(start);
}

Vec3 ProjectileFlight::Position() const
{
    // Physics moves a free body between the steps, while center is only as new as the last step.
    return state == ProjectileFlightState::PhysicalFlight ? Body().GetPose().Position : center;
}

Vec3 ProjectileFlight::Velocity() const
{
    return state == ProjectileFlightState::PhysicalFlight ? Body().Velocity() : motion.Velocity();
}

void ProjectileFlight::NotifyHomingStarted()
{
    // Told once in a flight. A call outside guided flight doesn't use up that one time, because
    // the exchange is not reached.
    if (IsIn(ProjectileFlightState::AnalyticFlight) && !std::exchange(hasStartedHoming, true))
        Tell(&ProjectileController::OnHomingStarted);
}

bool ProjectileFlight::TryContinueAnalyticContact(const ProjectileContact& contact)
{
    if (!IsIn(ProjectileFlightState::AnalyticFlight)) return false;
    // Stands back from the surface by the contact offset, but by no more than the step had gone.
    // With an offset of 0.01 and a step of 0.004 it goes back 0.004, and so never behind where the
    // step began.
    GoTo(contact.Position - contact.Direction * std::min(contactDistance, Physics::ContactOffset));
    motion.Redirect(motion.Velocity());
    // Told once for an unbroken touch: the flag stays until EndObstacleContact clears it.
    if (!std::exchange(isTouchingObstacle, true)) Tell(&ProjectileController::OnObstacleContactStarted);
    return IsIn(ProjectileFlightState::AnalyticFlight);
}

void ProjectileFlight::EndObstacleContact()
{
    if (std::exchange(isTouchingObstacle, false)) Tell(&ProjectileController::OnObstacleContactEnded);
}

bool ProjectileFlight::TryEnterPhysicalFlight(const ProjectilePhysicalStart& start)
{
    if (!IsIn(ProjectileFlightState::AnalyticFlight)) return false;
    // Set before the event below, so that a listener who asks for free flight too gets false
    // instead of starting it twice.
    state = ProjectileFlightState::PhysicalFlight;
    EndObstacleContact();
    if (!IsIn(ProjectileFlightState::PhysicalFlight)) return false;
    EnterFree(start);
    return true;
}

bool ProjectileFlight::TryRedirect(Vec3 newVelocity)
{
    if (!IsIn(ProjectileFlightState::AnalyticFlight)) return false;
    motion.Redirect(newVelocity);
    velocity = newVelocity;
    return true;
}

bool ProjectileFlight::TryResumeFlight(Vec3 position, Vec3 newVelocity)
{
    // Works from both kinds of flight, but a projectile that is bound to go off can't be guided
    // again.
    if (!IsFlying() || isCommitted) return false;
    EndObstacleContact();
    if (!IsFlying()) return false;
    motion.Restart(newVelocity);
    EnterGuided(position);
    return true;
}

// ---- Ends

bool ProjectileFlight::TryCommitTerminal()
{
    // The flag is set only in free flight, and a second call gets false. From then on StepFree no
    // longer looks for the level's bounds, and TryDeactivate accepts nothing but the lifetime.
    if (!IsIn(ProjectileFlightState::PhysicalFlight) || std::exchange(isCommitted, true)) return false;
    Tell(&ProjectileController::OnDetonationCommitted);
    return IsIn(ProjectileFlightState::PhysicalFlight);
}

bool ProjectileFlight::TryTriggerContactTerminal(const ProjectileContact& contact)
{
    if (!IsFlying()) return false;
    GoOff(contact);
    return true;
}

bool ProjectileFlight::TryTriggerCurrentPoseTerminal()
{
    if (!IsFlying()) return false;
    const auto self = Keep(*this); // a fuse doesn't hold the flight, and what it pierces may take the object away
    const bool isFree = state == ProjectileFlightState::PhysicalFlight;
    const Pose pose = isFree ? Body().GetPose() : Pose{center, rotation};
    const Vec3 speed = isFree ? Body().Velocity() : velocity;
    // The body may have moved since the last step. What it crossed on the way is dealt with before
    // it goes off, and that can end the flight first.
    if (isFree && !PierceUpTo(pose.Position, speed)) return false;
    GoOff({.Position = pose.Position,
           .Point = pose.Position,
           .Rotation = pose.Rotation,
           .Velocity = speed,
           .AngularVelocity = angularVelocity,
           .Normal = isFree ? contactNormal : Axis::Up,
           .Direction = NormalizeOrZero(speed)});
    // True means that the end has begun here, even if a listener has broken it off since.
    return true;
}

/// Nothing steers or stops the projectile any more. False when somebody who heard of it has broken the flight off.
bool ProjectileFlight::Leave(ProjectileFlightState end, Vec3 seenAt)
{
    // The state changes before anybody is told, so a listener can't begin a second end: IsFlying
    // is already false.
    state = end;
    passThrough.Close();
    if (activation.Presentation && target) activation.Presentation->FreezeTarget(*target, seenAt);
    EndObstacleContact();
    return IsIn(end);
}

void ProjectileFlight::GoOff(const ProjectileContact& contact)
{
    const BallisticTrajectory& spine = motion.Spine();
    // Built from the arc and the contact before anybody hears of the end. The peak counts the
    // contact point too: after a peak of 4, a hit at 4.3 gives 4.3.
    const ProjectileTerminalContext context(activation, contact,
                                            {.Origin = spine.Origin,
                                             .Position = contact.Point,
                                             .Velocity = contact.Velocity,
                                             .LaunchDirection = NormalizeOrZero(spine.InitialVelocity),
                                             .PeakHeight = std::max(peakHeight, contact.Point.y)});
    Body().Stop();
    if (!Leave(ProjectileFlightState::TerminalResolving, contact.Point)) return;
    if (activation.Presentation) activation.Presentation->NotifyTerminalStarted(activation.NodeId, contact.Point);
    // Remain is no coroutine: it reads the lifetime from the controller within this call, before a
    // listener can take the object away.
    const Task<> seen = Remain();
    Tell(&ProjectileController::OnExploded);
    if (IsIn(ProjectileFlightState::TerminalResolving)) Forget(EndAsync(ExplodeAsync(context), seen), this);
}

// The context comes by value, because the coroutine can outlive the call of GoOff that made it.
Task<ProjectileResolution> ProjectileFlight::ExplodeAsync(ProjectileTerminalContext context)
{
    ProjectileTerminalResult result =
        co_await services->TerminalEffects.ProcessAsync(Config().TerminalEffect, context, life.GetToken());
    // Not awaited: the resolution doesn't wait for this task.
    Forget(std::move(result.Completion), this);
    if (IsIn(ProjectileFlightState::TerminalResolving)) trackingEnded.TrySetResult();
    co_return ProjectileResolution::Impacted(std::move(result.AffectedEntities));
}

bool ProjectileFlight::TryDeactivate(ProjectileDeactivationReason reason)
{
    // Once it is committed only the lifetime can still end it this way. Leaving the level then
    // gives false, and the projectile stays in flight.
    if (!IsFlying() || (isCommitted && reason != ProjectileDeactivationReason::Lifetime)) return false;
    // Read before Leave overwrites the state.
    const bool wasGuided = state == ProjectileFlightState::AnalyticFlight;
    if (!Leave(ProjectileFlightState::Deactivated, center)) return true;
    // A guided body is kinematic and would hang in the air. Set free, it falls on from its last
    // place with its last velocity while it fades.
    if (wasGuided)
        Body().StartFree(
            {.Position = center, .Rotation = rotation, .LinearVelocity = velocity, .AngularVelocity = angularVelocity});
    const Task<> seen = Remain();
    trackingEnded.TrySetResult();
    // Those who waited for the tracking may have cancelled the flight, so the state is checked
    // before the event, and again after it.
    if (IsIn(ProjectileFlightState::Deactivated)) Tell(&ProjectileController::OnDeactivated);
    if (IsIn(ProjectileFlightState::Deactivated)) Forget(EndAsync(FadeAsync(reason), seen), this);
    return true;
}

Task<ProjectileResolution> ProjectileFlight::FadeAsync(ProjectileDeactivationReason reason)
{
    // In unscaled time, so slow motion doesn't draw out the wait for the result.
    co_await Delay(services->Flow.ProjectileDeactivationFlowDelay, life.GetToken(), Time::Unscaled);
    co_return ProjectileResolution::Deactivated(reason);
}

void ProjectileFlight::FinishWithoutTerminal()
{
    if (!IsFlying()) return;
    Body().Stop();
    if (!Leave(ProjectileFlightState::TerminalResolving, center)) return;
    trackingEnded.TrySetResult();
    // Counts as an impact that affected nobody. No event is raised, and there is nothing to wait
    // for before the object goes back.
    Forget(EndAsync(ProjectileResolution::Impacted({}), {}), this);
}

/// For as long as there is something to see of its end.
Task<> ProjectileFlight::Remain() const
{
    return Delay(controller ? controller->PostFlightLifetime : 0, life.GetToken(), Time::Unscaled);
}

Task<> ProjectileFlight::EndAsync(Task<ProjectileResolution> end, Task<> seen)
{
    const Outcome<> outcome = co_await Settle(ResolveAsync(std::move(end), std::move(seen)));
    if (!outcome.HasValue()) co_return Fail(outcome.Failure());
    // Set before the object goes back: if that leads to LoseObject, its Cancel finds the flight
    // completed and does nothing.
    state = ProjectileFlightState::Completed;
    ReturnObject();
}

Task<> ProjectileFlight::ResolveAsync(Task<ProjectileResolution> end, Task<> seen)
{
    ProjectileResolution resolution = co_await Abandonable(std::move(end), life.GetToken());
    // The pierced targets are waited for before the merge, so that the result holds them as well.
    co_await Abandonable(passThrough.DrainAsync(), life.GetToken());
    completion.TrySetResult(passThrough.Merge(std::move(resolution)));
    // The result is out by now. Only the return of the object waits until the end has been seen.
    co_await seen;
}

/// Without an error it was cancelled.
void ProjectileFlight::Fail(const std::exception_ptr& error)
{
    if (error) Log::Exception(error, controller.Get());
    Cancel();
}

void ProjectileFlight::Cancel()
{
    // Keeps a second cancel out. Leave sets this state before it tells anybody, so a cancel from a
    // listener stops here as well.
    if (state == ProjectileFlightState::Completed) return;
    Body().Stop();
    Leave(ProjectileFlightState::Completed, center);
    trackingEnded.TrySetCancelled();
    Forget(CancelAsync(), this);
}

Task<> ProjectileFlight::CancelAsync()
{
    co_await passThrough.DrainAsync();
    // Settled only when the pass-through has drained, so nobody takes the flight for finished
    // while its effects still run.
    completion.TrySetCancelled();
    ReturnObject();
}

void ProjectileFlight::ReturnObject()
{
    if (controller && controller->IsActive()) controller->PushToPool();
}

void ProjectileFlight::LoseObject()
{
    // The order matters: Cancel needs the controller to reach the body. With the controller
    // cleared, a CancelAsync that is still waiting can't push an object that already serves
    // another flight.
    Cancel();
    controller = {};
    life.Cancel();
}

} // namespace KV
