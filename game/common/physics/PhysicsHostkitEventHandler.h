/*
 * Declares a component that links kinds of touch to authored events. Each entry names its kind and
 * what to raise, and remembers for itself whether a single use is spent.
 */
#pragma once

#include "engine/physics/Contact.h"
#include "engine/scene/AuthoredEvent.h"
#include "engine/scene/Component.h"
#include "game/common/UsingEngine.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace KV
{

enum class PhysicsEventType : std::uint8_t
{
    // The numbers are written out, so adding a kind doesn't shift the others.
    CollisionEnter = 0,
    CollisionExit = 1,
    TriggerEnter = 10,
    TriggerExit = 11
};

BOOST_DESCRIBE_ENUM(PhysicsEventType, CollisionEnter, CollisionExit, TriggerEnter, TriggerExit)

struct PhysicsHostkitEvent
{
    // An entry that sets no type answers the start of a collision.
    PhysicsEventType Type = PhysicsEventType::CollisionEnter;
    bool Once = false; // in the object's whole life
    AuthoredEvent Event;

private:
    // Only the handler may read or set the mark below.
    friend class PhysicsHostkitEventHandler;
    bool isDone = false; // has happened, and does only once
};

// isDone is left out of the description: it is state of the running game, not authored data.
BOOST_DESCRIBE_STRUCT(PhysicsHostkitEvent, (), (Type, Once, Event))

/// Lets authors answer touches without code:
///
///     "PhysicsHostkitEventHandler": { "Events": [{ "Type": "TriggerEnter", "Event": [["Door.SetActive", false]] }] }
class PhysicsHostkitEventHandler : public Component, public IContactListener, public ITriggerListener
{
public:
    // The handler owns its entries, and they keep their addresses when the list grows.
    std::vector<std::unique_ptr<PhysicsHostkitEvent>> Events;

    void OnContactEnter(const Contact& contact) override;
    void OnContactExit(const Contact& contact) override;
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

private:
    void Raise(PhysicsEventType type);

    BOOST_DESCRIBE_CLASS(PhysicsHostkitEventHandler, (Component), (Events), (), ())
};

} // namespace KV
