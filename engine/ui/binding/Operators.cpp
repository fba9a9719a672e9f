/*
 * Lets a whole number glide to each new value, except the first, which is set at once because
 * there is nothing to start from.
 */
#include "engine/ui/binding/Operators.h"

namespace Engine
{

void GlidingIntOperator::Restart()
{
    gliding.Cancel();
    output.Clear();
}

void GlidingIntOperator::Take(const int& value)
{
    gliding.Cancel();
    if (!output.HasValue()) return output.Set(value);
    gliding = Animate(static_cast<float>(output.Value()), static_cast<float>(value), Seconds,
                      [shown = output, value](float now) mutable {
                          // The end sets the integer itself, since a float can't hold every one:
                          // 16777217 would arrive as 16777216.
                          const bool isThere = now == static_cast<float>(value);
                          shown.Set(isThere ? value : ToInt32(RoundHalfEven(now)));
                      },
                      {.Easing = Ease::OutQuad});
}

} // namespace Engine
