/*
 * Sets the text of the label beside it from bound slots: either a whole localized string, or a key
 * in the table that the label names at creation. Of these two, the one that arrived last counts,
 * and a change of either or of a parameter builds the text anew.
 */
#include "game/core/localization/LocalizeStringEventBinder.h"

#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"
#include "game/core/localization/LocalizedStringArguments.h"

namespace KV
{

void LocalizeStringEventBinder::OnCreated()
{
    // Taken before the first SetString, which replaces the label's string and with it the table it
    // names.
    defaultTableReference = Get<LocalizedLabel>()->String().Table;
    Binder::OnCreated();
}

void LocalizeStringEventBinder::DeclareBindings()
{
    const auto apply = [this] { TryApplyLocalization(); };
    const auto take = [this](bool isKey) {
        isKeyLatest = isKey;
        TryApplyLocalization();
    };
    On(localizedString, [take](const LocalizedString&) { take(false); }, apply);
    On(entryKey, [take](const std::string&) { take(true); }, apply);
    On(parameters, apply);
}

void LocalizeStringEventBinder::TryApplyLocalization()
{
    LocalizedString text = localizedString.Value();
    if (isKeyLatest) text = {defaultTableReference, entryKey.Value()};
    if (!parameters.empty())
    {
        const auto arguments = ArgumentsOf(parameters);
        // Without usable arguments the label gets an empty text instead of one with gaps.
        if (arguments && !text.IsEmpty())
            text.Arguments = *arguments;
        else
            text = {};
    }
    LogErrors([&] { Get<LocalizedLabel>()->SetString(std::move(text)); }, this);
}

} // namespace KV
