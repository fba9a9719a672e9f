/*
 * Keeps an authored text filled with the values of its parameter slots and offers it under the
 * name in Result. The slots are connected only between OnEnabled and OnDisabled.
 */
#include "game/core/localization/LocalizedStringOperator.h"

#include "game/core/localization/LocalizedStringArguments.h"

namespace KV
{

void LocalizedStringOperator::OnCreated()
{
    slots.On(parameters, [this] { Refresh(); });
}

void LocalizedStringOperator::OnEnabled()
{
    slots.Connect(*this);
    // Without parameters no slot would ever report a change, so the text is set here.
    Refresh();
}

void LocalizedStringOperator::OnDisabled()
{
    slots.Disconnect();
    exposedProperty.Clear();
}

BindingTarget LocalizedStringOperator::Find(std::string_view name)
{
    if (name != Result) return {};
    return {exposedProperty.Any(), &TypeOf<Observable<LocalizedString>>(), {}};
}

void LocalizedStringOperator::Refresh()
{
    const auto arguments = ArgumentsOf(parameters);
    if (!arguments) return exposedProperty.Clear();
    // The arguments go into a copy, so the authored text stays unchanged.
    LocalizedString text = localizedString;
    text.Arguments = *arguments;
    exposedProperty.Set(std::move(text));
}

} // namespace KV
