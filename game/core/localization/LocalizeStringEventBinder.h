#pragma once

#include "engine/ui/binding/Binder.h"
#include "engine/ui/text/LocalizedLabel.h"
#include "game/common/UsingEngine.h"

#include <vector>

namespace KV
{

/// Gives the label beside it a text that the view model chooses, filled with the view model's values:
///
///     "LocalizedLabel": {}, "LocalizeStringEventBinder": { "LocalizedString": "{Reward}", "Parameters": ["{Count}"] }
///     "LocalizedLabel": "@Duels/Rookie", "LocalizeStringEventBinder": { "EntryKey": "{LeagueName}" }
///
/// Nothing shows until the text and all values are there.
class LocalizeStringEventBinder : public Binder
{
public:
    void OnCreated() override;

    static void Mark(Marks<LocalizeStringEventBinder>& marks) { marks.Needs<LocalizedLabel>(); }

protected:
    void DeclareBindings() override;

private:
    void TryApplyLocalization();

    VariableSlot<LocalizedString> localizedString;
    VariableSlot<std::string> entryKey; // of the table that the label names
    std::vector<AnySlot> parameters;
    std::string defaultTableReference;
    bool isKeyLatest = false; // it came after the string, and so counts

    BOOST_DESCRIBE_CLASS(LocalizeStringEventBinder, (Binder), (), (), (localizedString, entryKey, parameters))
};

} // namespace KV
