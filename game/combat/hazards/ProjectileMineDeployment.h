#pragma once

#include "engine/async/CompletionSource.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/AuthoredEvent.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// How a mine takes its place: it falls, comes to rest, hops upright and stands. When the ground below it goes, it
/// begins anew.
class ProjectileMineDeployment : public Component
{
public:
    /// In each fixed step.
    void Tick(float deltaTime);

    bool IsDeployed() const { return state == State::Deployed; }

    /// It stands, or never will.
    Task<> Completion() const { return wait.GetTask(); }

    /// Nobody waits for it any more.
    void CompleteWait() { wait.TrySetResult(); }

    void OnDestroyed() override { CompleteWait(); }

    static void Mark(Marks<ProjectileMineDeployment>& marks);

private:
    enum class State
    {
        Landing,
        Hopping,
        Deployed
    };

    struct Hop
    {
        Pose Start, Target;
        Vec3 Up; // out of the ground
        float RiseSpeed = 0, Duration = 0, Elapsed = 0;
    };

    void TryHop();
    void PlanHop(const Hit& ground);
    void ContinueHop(float deltaTime);
    void Fall();

    RigidBody& Body() const { return *Get<RigidBody>(); }

    std::optional<Hit> FindGround() const;
    void SetFixed(bool value);

    float maxSettleSeconds = 2; // then it hops even if it still moves
    float stoppedSpeed = 0.2f;
    float hopHeight = 0.4f;
    float hopGravity = 80;                           // it lands fast and hard
    float standHeight = 0.36f;                       // of its origin above the ground
    LayerMask passThroughLayers = LayerMask::None(); // whose objects it doesn't push away
    AuthoredEvent hopStarted, deployed;

    State state = State::Landing;
    float landedSeconds = 0;
    Hop hop;
    CompletionSource<> wait;

    BOOST_DESCRIBE_CLASS(ProjectileMineDeployment, (Component), (), (),
                         (maxSettleSeconds, stoppedSpeed, hopHeight, hopGravity, standHeight, passThroughLayers,
                          hopStarted, deployed))
};

} // namespace KV
