#pragma once

#include "engine/core/Living.h"
#include "engine/core/Observable.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// A controller's switch, which the battle throws. `Interface` has it as IsActive.
template <class Interface>
class BaseInputController : public Living, public Interface
{
public:
    Observable<bool>& IsActive() final { return isActive; }

protected:
    bool CanAcceptInput() const { return isActive.Value(); }

    // Before anybody else hears of the change.
    virtual void OnActivated() {}

    virtual void OnDeactivated() {}

private:
    Observable<bool> isActive{false};
    Subscription activity = isActive.Subscribe([this](bool value) { value ? OnActivated() : OnDeactivated(); });
};

} // namespace KV
