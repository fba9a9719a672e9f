#pragma once

#include "engine/data/TypeInfo.h"
#include "engine/ui/binding/BindingSource.h"
#include "engine/ui/binding/ViewModel.h"

#include <map>

namespace Engine
{

/// Stands for any view model, with members and values from a JSON text: a view can be looked at before its view model
/// exists. Objects become view models, lists become collections, "icon:trophy" a picture, and "()" is a command.
///
///     { "Title": "Shop", "Count": 3, "Close": "()", "Cards": [{ "$type": "CardViewModel", "Price": 200 }] }
class SampleViewModel : public ViewModel
{
public:
    /// Throws JsonError.
    static std::shared_ptr<SampleViewModel> FromJson(std::string_view text);

    /// With all members of that class, also inside lists: all flags are set, so that all parts of a view show, each
    /// text that is translated is `text`, and numbers are 7.
    static std::shared_ptr<SampleViewModel> Of(const TypeInfo& viewModel, std::string_view text);

    explicit SampleViewModel(const JsonValue& from);

    BindingTarget Find(std::string_view name) const;

    /// The class that it stands for; empty when the text doesn't say.
    const std::string& ClassName() const { return className; }

private:
    template <class Handle>
    void Add(std::string name, const Handle& handle);
    void Add(const std::string& name, const JsonValue& value);

    std::string className;
    std::map<std::string, BindingTarget, std::less<>> members;
};

} // namespace Engine
