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

void Recipe::Serve(GivenValue value, Living* life)
{
    Service service{.Object = value.Object, .Whole = value.Object, .Life = life, .IsGiven = true};
    service.Owner = std::move(value.Owner);
    IsMadeAtOnce = true;
    Make = [service = std::move(service)](Construction&) { return service; };
}

} // namespace Engine
