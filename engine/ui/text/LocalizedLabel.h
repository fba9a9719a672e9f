#pragma once

#include "engine/ui/text/Text.h"

namespace Engine
{

/// Beside a text: lets code and binders change a localized text piece by piece, and tells each new text.
///
///     "LocalizedLabel": "@Ammo/Title", "Text": {}
class LocalizedLabel : public Component
{
public:
    const LocalizedString& String() const { return string; }

    void SetString(LocalizedString value);

    /// One named value, {count}.
    void SetVariable(std::string_view name, int value);

    /// Puts the text into the control again, as it reads now.
    void Refresh();

    /// Whenever the text is another one, or is shown again.
    Event<std::string> TextChanged;

    void OnEnabled() override;
    void OnDisabled() override;

    static void Mark(Marks<LocalizedLabel>& marks)
    {
        marks[&LocalizedLabel::string].Main();
        marks.Needs<Text>();
    }

private:
    LocalizedString string;
    Subscription language;

    BOOST_DESCRIBE_CLASS(LocalizedLabel, (Component), (), (), (string))
};

} // namespace Engine
