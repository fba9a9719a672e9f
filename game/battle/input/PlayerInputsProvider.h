#pragma once

#include "engine/core/CountedLock.h"
#include "engine/inject/Roles.h"
#include "engine/input/InputActions.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// What the player's fingers and keys want, from the actions "Touch", "Move", "Aim", "AimTouch" and "Fire". While it is
/// switched off, nobody hears them.
class PlayerInputsProvider : public Living, public ITickable, public IDisposable
{
public:
    explicit PlayerInputsProvider(InputActions& actions);

    bool IsActive() const { return isActive; }

    void SetActive(bool value);

    /// Until the subscription ends, it is off whatever SetActive says.
    Subscription Suspend() { return suspension.Acquire(); }

    /// Sideways and forward.
    Vec2 Move() const { return isActive ? moveAction.Vector() : Vec2(); }

    bool IsTouching() const { return isTouching; }

    /// A finger aims.
    bool IsAimTouching() const { return isAimTouching; }

    /// How far it has moved since the last call, in heights of the canvas.
    Vec2 ConsumeAimDelta() { return std::exchange(aimDelta, Vec2()); }

    /// It has lifted since the last call.
    bool ConsumeFireRequest() { return std::exchange(isFireRequested, false); }

    /// Forgets the two above.
    void ClearGameplayState();

    void Tick() override;
    void Dispose() override;

private:
    void Update();

    InputAction &touchAction, &moveAction, &aimAction, &aimTouchAction, &fireAction;
    bool isWanted = false, isActive = false;
    CountedLock suspension;
    Subscription suspended = suspension.IsHeld().Subscribe([this] { Update(); });
    Vec2 aimDelta;
    bool isFireRequested = false;
    bool isTouching = false, isAimTouching = false;
    Subscription enabled[5], performed[2];
};

} // namespace KV
