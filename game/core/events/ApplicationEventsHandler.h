#pragma once

#include "engine/core/Subscription.h"
#include "engine/inject/All.h"
#include "engine/inject/Roles.h"
#include "game/core/events/IApplicationFocusable.h"
#include "game/core/events/IApplicationPausable.h"

namespace KV
{

/// Tells the services of the game when the player looks away or puts the program aside. One that fails is logged, and
/// the others hear of it all the same: the player's progress is saved by one of them.
class ApplicationEventsHandler : public Engine::IInitializable, public Engine::IDisposable
{
public:
    ApplicationEventsHandler(Engine::All<IApplicationFocusable> focusableObjects,
                             Engine::All<IApplicationPausable> pausableObjects)
        : focusableObjects(std::move(focusableObjects)), pausableObjects(std::move(pausableObjects))
    {}

    void Initialize() override;
    void Dispose() override;

private:
    Engine::All<IApplicationFocusable> focusableObjects;
    Engine::All<IApplicationPausable> pausableObjects;
    Engine::Subscription focus, pause;
};

} // namespace KV
