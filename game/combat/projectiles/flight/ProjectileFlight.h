#pragma once

#include "engine/async/CompletionSource.h"
#include "game/combat/projectiles/IProjectileInputController.h"
#include "game/combat/projectiles/ProjectileServices.h"
#include "game/combat/projectiles/behaviors/IProjectileContactBehavior.h"
#include "game/combat/projectiles/behaviors/IProjectilePrimaryActionHandler.h"
#include "game/combat/projectiles/endings/ProjectileTerminalContext.h"
#include "game/combat/projectiles/flight/ProjectileMotion.h"
#include "game/combat/projectiles/flight/ProjectilePassThrough.h"

namespace Engine
{
class AuthoredEvent;
struct Contact;
} // namespace Engine

namespace KV
{

class ProjectileBody;
class ProjectileController;

/// One projectile from its launch until its object lies in the pool again. It flies the aimed arc or moves freely as a
/// body, goes off or is lost, and stays a while so that its end can be seen. Who still knows it when another flight has
/// begun with the same object gets false, and changes nothing.
///
/// Each of its ends may decide the battle and take the level away inside the call.
class ProjectileFlight : public Living, public IProjectileRuntime
{
public:
    ProjectileFlight(ProjectileController& controller, const ProjectileActivationContext& activation,
                     const BallisticTrajectory& spine, float speed, const WindShotSnapshot& wind,
                     const ProjectileServices& services, const Token& token);

    /// How it ended. Cancelled when it was broken off, or something went wrong.
    Task<ProjectileResolution> Completion() const { return completion.GetTask(); }

    /// There is nothing more to look at.
    Task<> TrackingEnded() const { return trackingEnded.GetTask(); }

    ProjectileFlightState State() const { return state; }

    /// What the camera may follow.
    const Ref<Transform>& Target() const { return target; }

    /// Ends the flight without an effect. False when it has ended already, or is bound to go off.
    bool TryDeactivate(ProjectileDeactivationReason reason);

    Token CancellationToken() const override { return life.GetToken(); }

    const ProjectileActivationContext& Activation() const override { return activation; }

    Vec3 Position() const override;
    Vec3 Velocity() const override;
    void NotifyHomingStarted() override;
    bool TryContinueAnalyticContact(const ProjectileContact& contact) override;
    bool TryEnterPhysicalFlight(const ProjectilePhysicalStart& start) override;
    bool TryCommitTerminal() override;
    bool TryTriggerContactTerminal(const ProjectileContact& contact) override;
    bool TryTriggerCurrentPoseTerminal() override;
    bool TryRedirect(Vec3 velocity) override;
    bool TryResumeFlight(Vec3 position, Vec3 velocity) override;
    void FinishWithoutTerminal() override;

    // Called by its controller.

    void StartGuided(IProjectileInputController& shooter);
    void StartFree(const ProjectilePhysicalStart& start);
    void Step();
    void Touch(const Contact& contact);
    void KeepTouching(const Contact& contact);

    /// The object is off, and will serve another flight.
    void LoseObject();

private:
    bool IsIn(ProjectileFlightState expected) const { return state == expected && !life.IsCancelled(); }

    bool IsFlying() const
    {
        return IsIn(ProjectileFlightState::AnalyticFlight) || IsIn(ProjectileFlightState::PhysicalFlight);
    }

    const ProjectileConfig& Config() const { return *activation.ProjectileConfig; }

    ProjectileBody& Body() const;

    float ElapsedTime() const { return static_cast<float>(elapsedTime); }

    /// An error of a behaviour breaks the flight off. Without that it would hang in the air for ever.
    template <class Call>
    void Guard(Call call)
    {
        try
        {
            call();
        }
        catch (...)
        {
            Fail(std::current_exception());
        }
    }

    void EnterGuided(Vec3 position);
    void EnterFree(const ProjectilePhysicalStart& start);

    void StepGuided(float deltaTime);
    bool TakeInput();
    void Turn();
    void GoTo(Vec3 position);
    void FlyAlong(Vec3 way, std::optional<float> exit);
    void StepFree(const Pose& pose, Vec3 newVelocity, Vec3 newAngularVelocity);
    bool PierceUpTo(Vec3 position, Vec3 newVelocity);
    bool GoesOffBefore(Vec3 position);
    bool IsTarget(const Ref<Collider>& collider) const;
    bool PassesThrough(const ProjectileContact& contact);
    void HandOver(const ProjectileContact& contact,
                  void (IProjectileContactBehavior::*handle)(const ProjectileContact&));

    void EndObstacleContact();
    bool Leave(ProjectileFlightState end, Vec3 seenAt);
    void GoOff(const ProjectileContact& contact);
    Task<ProjectileResolution> ExplodeAsync(ProjectileTerminalContext context);
    Task<ProjectileResolution> FadeAsync(ProjectileDeactivationReason reason);
    Task<> Remain() const;
    Task<> EndAsync(Task<ProjectileResolution> end, Task<> seen);
    Task<> ResolveAsync(Task<ProjectileResolution> end, Task<> seen);
    void Fail(const std::exception_ptr& error);
    void Cancel();
    Task<> CancelAsync();
    void ReturnObject();
    void Tell(AuthoredEvent ProjectileController::* event);

    Ref<ProjectileController> controller; // none once the object serves another flight
    const Ref<Transform> target;
    const ProjectileActivationContext activation;
    const std::shared_ptr<const ProjectileServices> services;
    CancellationSource life;
    Subscription cancelled;
    ProjectileFlightState state = ProjectileFlightState::Inactive;

    ProjectileFlightPipeline pipeline;
    ProjectileMotion motion;
    ProjectilePassThrough passThrough;
    const std::shared_ptr<IProjectileContactBehavior> contactBehavior;
    std::shared_ptr<IProjectilePrimaryActionHandler> primaryAction;
    Ref<IProjectileInputController> input;
    ProjectileInputState taken; // of the shooter's input

    double elapsedTime = 0;
    float peakHeight;
    Vec3 center;                  // after the last step
    Quaternion heading, rotation; // along the way, and as it is seen
    Vec3 velocity, angularVelocity;
    Vec3 contactNormal = Axis::Up; // of the last touch in free motion
    float contactDistance = 0;     // how far the last guided step went until then
    bool isCommitted = false;      // it goes off whatever comes
    bool hasStartedHoming = false, isTouchingObstacle = false, hasHitInteractiveObject = false;

    CompletionSource<ProjectileResolution> completion;
    CompletionSource<> trackingEnded;
};

} // namespace KV
