/*
 * Marks RangeValue as a row for the data layer.
 */
#include "game/common/RangeValue.h"

#include "engine/data/TypeOf.h"

namespace KV
{

void Mark(Marks<RangeValue>& marks)
{
    marks.Row();
}

} // namespace KV
