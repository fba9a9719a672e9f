/*
 * Readies a trigger each time it is enabled and sets limits for its authored delay.
 */
#include "game/combat/hazards/ActivationTrigger.h"

#include "engine/data/Marks.h"

namespace KV
{

void ActivationTrigger::OnEnabled()
{
    // OnDisabled cancelled the old source, and a cancelled one would end the next wait too.
    armed = CancellationSource();
    hasFired = false;
}

void ActivationTrigger::Mark(Marks<ActivationTrigger>& marks)
{
    marks.OnlyOne();
    marks[&ActivationTrigger::ActivationDelay].AtLeast(0);
}

} // namespace KV
