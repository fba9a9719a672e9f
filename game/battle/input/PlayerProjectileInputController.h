#pragma once

#include "game/battle/input/BaseProjectileInputController.h"
#include "game/battle/input/PlayerInputsProvider.h"

namespace KV
{

/// The player's finger steers what flies: a drag turns it, a lift triggers its action.
class PlayerProjectileInputController : public BaseProjectileInputController, public ITickable
{
public:
    explicit PlayerProjectileInputController(PlayerInputsProvider& inputsProvider) : inputsProvider(inputsProvider) {}

    void Tick() override
    {
        if (!CanAcceptInput()) return;
        AddAimDelta(inputsProvider.ConsumeAimDelta());
        if (inputsProvider.ConsumeFireRequest()) RequestPrimaryAction();
    }

protected:
    void OnActivated() override { inputsProvider.ClearGameplayState(); }

private:
    PlayerInputsProvider& inputsProvider;
};

} // namespace KV
