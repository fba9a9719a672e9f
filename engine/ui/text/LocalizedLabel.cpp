/*
 * Holds a localized string and passes it to the text beside it and then to subscribers: on
 * enabling, on each change to it and when the localization's event fires.
 */
#include "engine/ui/text/LocalizedLabel.h"

#include "engine/data/Localization.h"
#include "engine/scene/SceneObject.h"

namespace Engine
{

void LocalizedLabel::OnEnabled()
{
    if (Localization* localization = Localization::Find())
        language = localization->Changed.Subscribe([this] { Refresh(); });
    Refresh();
}

void LocalizedLabel::OnDisabled()
{
    language.Reset();
}

void LocalizedLabel::SetString(LocalizedString value)
{
    string = std::move(value);
    Refresh();
}

void LocalizedLabel::SetVariable(std::string_view name, int value)
{
    SetString(string.With(name, value));
}

void LocalizedLabel::Refresh()
{
    if (Text* text = Get<Text>()) text->Content = string;
    // The string is resolved here only if someone listens.
    if (TextChanged.HasSubscribers()) TextChanged.Raise(string.ToText());
}

} // namespace Engine
