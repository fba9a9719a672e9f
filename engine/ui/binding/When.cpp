/*
 * Raises `Do` on an event, or when a flag goes from false to true.
 */
#include "engine/ui/binding/When.h"

namespace Engine
{

void When::OnDisabled()
{
    Binder::OnDisabled();
    last.reset();
}

void When::DeclareBindings()
{
    On(Event, [this] { Do.Raise(); });
    On(
        Flag,
        [this](bool is) {
            // An empty `last` doesn't equal false, so a first value of true raises nothing.
            const bool turnsTrue = is && last == false;
            last = is;
            if (turnsTrue) Do.Raise();
        },
        [this] { last.reset(); });
}

} // namespace Engine
