#pragma once

#include "engine/core/DateTime.h"
#include "engine/scene/ResourceReferenceComponent.h"
#include "engine/scene/Template.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/binding/Operators.h"
#include "game/core/inventory/ItemValue.h"
#include "game/core/localization/TextOperator.h"

#include <string>
#include <utility>

namespace KV
{

// What views make of their view models' values: "Text": "{Price | IntToCompactFormatOperator}".

class BoolToFloatOperator : public MapOperator<bool, float>
{};

class ItemTypeToBoolOperator : public MapOperator<ItemType, bool>
{};

class LocalizedStringConstantOperator : public ConstantOperator<LocalizedString>
{};

class LocalizedStringDecorateCommandOperator : public CommandWithOperator<LocalizedString>
{};

class IntIsEvenOperator : public Operator<int, bool>
{
    bool Convert(const int& value) override { return (value & 1) == 0; }
};

class IntToBoolOperator : public Operator<int, bool>
{
    bool Convert(const int& value) override { return value != 0; }
};

/// 9999, 12.3K, 2.1B: how all views write amounts.
class IntToCompactFormatOperator : public TextOperator<int>
{
    std::string Convert(const int& value) override;
};

/// 1 234 567
class IntToThousandSeparatorFormatOperator : public Operator<int, std::string>
{
    std::string Convert(const int& value) override;
};

/// A price and its currency: 4.99 USD.
class PriceISOToFormattedStringOperator : public Operator<std::pair<float, std::string>, std::string>
{
    std::string Convert(const std::pair<float, std::string>& value) override;
};

// The parts of a span: 1 day and 2 hours have 2 hours, not 26.

class TimeSpanToDaysStringOperator : public Operator<TimeSpan, std::string>
{
    std::string Convert(const TimeSpan& value) override;
};

class TimeSpanToHoursStringOperator : public Operator<TimeSpan, std::string>
{
    std::string Convert(const TimeSpan& value) override;
};

class TimeSpanToMinutesStringOperator : public Operator<TimeSpan, std::string>
{
    std::string Convert(const TimeSpan& value) override;
};

class TimeSpanToSecondsStringOperator : public Operator<TimeSpan, std::string>
{
    std::string Convert(const TimeSpan& value) override;
};

/// Pixels of the screen in the units of the canvas on which it lies; 0 outside of any.
class PixelsToUIUnitsOperator : public Operator<float, float>
{
public:
    Ref<Transform> canvasParentSearchRoot; // in place of its own object

private:
    float Convert(const float& pixels) override;

    Ref<Canvas> canvas;

    BOOST_DESCRIBE_CLASS(PixelsToUIUnitsOperator, (OperatorBase), (canvasParentSearchRoot), (), ())
};

/// Offers the template that a resource reference names, for an InstantiateGameObjectBinder. It holds the template only
/// while it is enabled.
class LoadResourceGameObjectOperator : public BindingSource
{
public:
    std::string Result = "Result";
    Ref<EngineObjectResourceReferenceComponent> resourceReferenceComponent;

    void OnEnabled() override;

    void OnDisabled() override { loaded.Clear(); }

    BindingTarget Find(std::string_view name) override;

    std::string Describe() const override { return "LoadResourceGameObjectOperator"; }

private:
    Observable<Template<SceneObject>> loaded;

    BOOST_DESCRIBE_CLASS(LoadResourceGameObjectOperator, (BindingSource), (Result, resourceReferenceComponent), (), ())
};

} // namespace KV
