/*
 * Turns view models' numbers, prices and time spans into text, and screen pixels into canvas
 * units. The text conversions keep no state, while the pixel conversion holds on to the canvas it
 * finds. The last class is a source instead: enabling it loads a template into an observable,
 * which bindings reach by name.
 */
#include "game/hud/widgets/BindingOperators.h"

#include "engine/core/Text.h"
#include "engine/scene/SceneObject.h"
#include "game/common/CompactNumberFormatter.h"

#include <algorithm>

namespace KV
{

namespace
{

/// How many whole Units of the span are left beside whole Wholes.
template <class Unit, class Whole>
std::string PartOf(TimeSpan span)
{
    // The remainder drops the larger units, then the cast cuts off the smaller ones: 3725 seconds
    // give 1 hour, 2 minutes (3725 % 3600 = 125) and 5 seconds.
    return ToText(std::chrono::duration_cast<Unit>(span % Whole(1)).count());
}

} // namespace

std::string IntToCompactFormatOperator::Convert(const int& value)
{
    return CompactNumberFormatter::Format(value, 1);
}

std::string IntToThousandSeparatorFormatOperator::Convert(const int& value)
{
    std::string text = FillPattern("{0:#,0}", value);
    std::ranges::replace(text, ',', ' ');
    return text;
}

std::string PriceISOToFormattedStringOperator::Convert(const std::pair<float, std::string>& value)
{
    return FillPattern("{0:####.##} {1}", value.first, value.second);
}

std::string TimeSpanToDaysStringOperator::Convert(const TimeSpan& value)
{
    // No remainder here: nothing is larger than days, so they go on counting.
    return ToText(std::chrono::duration_cast<std::chrono::days>(value).count());
}

std::string TimeSpanToHoursStringOperator::Convert(const TimeSpan& value)
{
    return PartOf<std::chrono::hours, std::chrono::days>(value);
}

std::string TimeSpanToMinutesStringOperator::Convert(const TimeSpan& value)
{
    return PartOf<std::chrono::minutes, std::chrono::hours>(value);
}

std::string TimeSpanToSecondsStringOperator::Convert(const TimeSpan& value)
{
    return PartOf<std::chrono::seconds, std::chrono::minutes>(value);
}

float PixelsToUIUnitsOperator::Convert(const float& pixels)
{
    // Searched again at each conversion until a canvas turns up, then kept. A scale factor of 2
    // makes 50 units of 100 pixels.
    if (!canvas)
    {
        const SceneObject& from = canvasParentSearchRoot ? canvasParentSearchRoot->Object() : Place().Object();
        canvas = from.GetInParents<Canvas>(Inactive::Include);
    }
    return canvas ? pixels / canvas->ScaleFactor() : 0;
}

void LoadResourceGameObjectOperator::OnEnabled()
{
    if (resourceReferenceComponent) loaded.Set(resourceReferenceComponent->Reference.Load());
}

BindingTarget LoadResourceGameObjectOperator::Find(std::string_view name)
{
    // Hands out the observable itself, so the name is found even before a template is loaded.
    return name == Result ? BindingTarget{loaded.Any(), &TypeOf<Observable<Template<SceneObject>>>(), {}}
                          : BindingTarget();
}

} // namespace KV
