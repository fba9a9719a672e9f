/*
 * Turns the ways to register into one function, `Make`, which the scope calls to get a Service:
 * `MakeWith` builds a new object each time, `Serve` hands out the same one.
 */
#include "engine/inject/Recipe.h"

#include "engine/core/Errors.h"

#include <fmt/format.h>

namespace Engine
{

bool RolesPlayed::IsCalled() const
{
    return Initializable || PostInitializable || Startable || FixedTickable || Tickable || LateTickable ||
           PostLateTickable;
}

void* GivenValue::Present() const
{
    if (!Object) throw InvalidOperationError(fmt::format("{} was given as a null pointer.", Type->ShortName()));
    return Object;
}

void Recipe::AnswerFor(const ServiceKey& type, void* (*cast)(void* object))
{
    Answers.push_back({&type, cast});
}

void Recipe::MakeWith(NewObject (*make)(Construction&))
{
    Make = [make](Construction& construction) {
        const NewObject made = make(construction);
        // The object is of exactly the class that was made, so its address is also its start.
        return Service{.Object = made.Object,
                       .Whole = made.Object,
                       .Owner = std::shared_ptr<void>(made.Object, made.Delete),
                       .Life = made.Life,
                       .Roles = made.Roles};
    };
}

void Recipe::Serve(GivenValue value, void* whole, Living* life)
{
    Service service{.Object = value.Object, .Whole = whole, .Life = life, .IsGiven = true};
    service.Owner = std::move(value.Owner);
    // A null object thus stops the building of the scope and not its first taker. The roles stay
    // empty, so the scope has nothing to call.
    IsMadeAtOnce = true;
    Make = [service = std::move(service)](Construction&) { return service; };
}

} // namespace Engine
