#include "game/core/localization/LocalizeStringEventBinder.h"

#include "engine/scene/SceneObject.h"
#include "game/core/localization/LocalizedStringArguments.h"

namespace KV
{

void LocalizeStringEventBinder::OnCreated()
{
    defaultTableReference = Get<LocalizedLabel>()->String().Table;
    Binder::OnCreated();
}

void LocalizeStringEventBinder::DeclareBindings()
{
    const auto apply = [this] { TryApplyLocalization(); };
    On(localizedString, [apply](const LocalizedString&) { apply(); }, apply);
    On(entryKey, [apply](const std::string&) { apply(); }, apply);
    On(parameters, apply);
}

void LocalizeStringEventBinder::TryApplyLocalization()
{
    LocalizedString text = localizedString.Value();
    if (text.IsEmpty()) text = {defaultTableReference, entryKey.Value()};
    if (!parameters.empty())
    {
        const auto arguments = ArgumentsOf(parameters);
        if (arguments && !text.IsEmpty())
            text.Arguments = *arguments;
        else
            text = {};
    }
    Get<LocalizedLabel>()->SetString(std::move(text));
}

} // namespace KV
