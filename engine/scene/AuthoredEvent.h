#pragma once

#include "engine/core/Event.h"
#include "engine/core/Ref.h"
#include "engine/data/TypeOf.h"

#include <memory>
#include <vector>

namespace Engine
{

/// An action of a described class with the one value that it gets, if it takes any.
struct AuthoredCall
{
    const Action* What = nullptr;
    std::shared_ptr<const void> Argument; // shared by all copies: nobody changes it

    bool operator==(const AuthoredCall&) const = default;
};

void Mark(Marks<AuthoredCall>& marks);

/// One listener that stands in a file.
struct AuthoredStep
{
    Ref<Living> Target; // an object or a component
    AuthoredCall Call;
};

/// An event whose listeners can also stand in a template or scene. A step names an object or component and one of its
/// described functions, with at most one value:
///
///     "OnExploded": ["Flash/ParticleSystem.Play", ["Smoke.SetActive", true]]
///
/// Those steps run first, in their order, then the subscribers. What has gone is skipped, and the error of one step is
/// logged with the event's owner and doesn't stop the next.
class AuthoredEvent : public Event<>
{
public:
    void Raise();

private:
    friend class TreeReader;

    Ref<Living> owner;
    std::vector<AuthoredStep> steps;

    BOOST_DESCRIBE_CLASS(AuthoredEvent, (), (), (), (owner, steps))
};

BOOST_DESCRIBE_STRUCT(AuthoredStep, (), (Target, Call))

} // namespace Engine
