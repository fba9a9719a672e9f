/*
 * Collects the player's input in two ways: callbacks add up aim steps and note fire requests until
 * somebody consumes them, while Tick polls the two touch states. SetActive and the suspension lock
 * both lead to Update, which compares them and turns the actions on or off.
 */
#include "game/battle/input/PlayerInputsProvider.h"

namespace KV
{

PlayerInputsProvider::PlayerInputsProvider(InputActions& actions)
    : touchAction(actions.Get("Touch")), moveAction(actions.Get("Move")), aimAction(actions.Get("Aim")),
      aimTouchAction(actions.Get("AimTouch")), fireAction(actions.Get("Fire"))
{
    performed[0] = aimAction.Performed.Subscribe([this](const InputPerformed& drag) {
        // Steps add up between two reads: 0.1 and then 0.05 are consumed as 0.15.
        if (SquaredLength(drag.Value) >= 1e-10f) aimDelta += drag.Value;
    });
    performed[1] = fireAction.Performed.Subscribe([this](const InputPerformed&) { isFireRequested = true; });
}

void PlayerInputsProvider::SetActive(bool value)
{
    isWanted = value;
    Update();
}

void PlayerInputsProvider::Update()
{
    const bool mayPlay = isWanted && !suspension.IsHeld().Value();
    // Enables only on the change from off to on, so repeated calls keep the subscriptions they
    // have.
    if (mayPlay && !isActive)
    {
        int i = 0;
        for (InputAction* action : {&touchAction, &moveAction, &aimAction, &aimTouchAction, &fireAction})
            enabled[i++] = action->Enable();
    }
    isActive = mayPlay;
    if (mayPlay) return;
    for (Subscription& action : enabled)
        action.Reset();
    // Tick returns early while inactive, so these would otherwise stay true.
    isTouching = isAimTouching = false;
    ClearGameplayState();
}

void PlayerInputsProvider::ClearGameplayState()
{
    isFireRequested = false;
    aimDelta = {};
}

void PlayerInputsProvider::Tick()
{
    if (!isActive) return;
    isTouching = Approximately(touchAction.Value(), 1);
    isAimTouching = Approximately(aimTouchAction.Value(), 1);
}

void PlayerInputsProvider::Dispose()
{
    SetActive(false);
    for (Subscription& handler : performed)
        handler.Reset();
}

} // namespace KV
