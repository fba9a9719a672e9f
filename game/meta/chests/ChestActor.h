#pragma once

#include "engine/core/Event.h"
#include "engine/scene/AuthoredEvent.h"
#include "engine/scene/Component.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// A chest on its stage. Its animation calls these in their order, each at its moment.
class ChestActor : public Component
{
public:
    /// On the ground.
    void OnChestLanded() { Tell(landed, Landed); }

    /// By lightning, a moment before the lid breaks loose.
    void OnChestStruck() { Tell(struck, Struck); }

    /// The lid flies, and light comes out.
    void OnChestBurst() { Tell(burst, Burst); }

    /// What is in it may come out.
    void OnChestOpened() { Tell(opened, Opened); }

    Event<> Landed, Struck, Burst, Opened;

private:
    static void Tell(AuthoredEvent& effects, Event<>& moment)
    {
        effects.Raise();
        moment.Raise();
    }

    AuthoredEvent landed, struck, burst, opened; // effects of its own

    BOOST_DESCRIBE_CLASS(ChestActor, (Component), (OnChestLanded, OnChestStruck, OnChestBurst, OnChestOpened), (),
                         (landed, struck, burst, opened))
};

} // namespace KV
