/*
 * Builds a view model from JSON text, so that bindings can find its members by name without a
 * class of their own. The constructor goes through the object and hands each member to Add, which
 * picks an observable, command or collection by the kind of value. Nested objects and array items
 * come back to the constructor and form a tree.
 */
#include "engine/ui/SampleViewModel.h"

#include "engine/data/Json.h"
#include "engine/data/LocalizedString.h"

#include <boost/json/value.hpp>

namespace Engine
{

std::shared_ptr<SampleViewModel> SampleViewModel::FromJson(std::string_view text)
{
    const JsonValue tree = ParseTree(text);
    if (!tree.is_object()) throw JsonError("Expected an object");
    return std::make_shared<SampleViewModel>(tree);
}

// The value must be an object; FromJson and Add both check that before they get here.
SampleViewModel::SampleViewModel(const JsonValue& from)
{
    for (const auto& [name, value] : from.as_object())
    {
        if (name == "$type")
            className = value.as_string();
        else
            Add(name, value);
    }
}

BindingTarget SampleViewModel::Find(std::string_view name) const
{
    const auto found = members.find(name);
    return found == members.end() ? BindingTarget() : found->second;
}

template <class Handle>
void SampleViewModel::Add(std::string name, const Handle& handle)
{
    members.emplace(std::move(name), BindingTarget{handle.Any(), &TypeOf<Handle>(), {}});
}

void SampleViewModel::Add(const std::string& name, const JsonValue& value)
{
    // Integers are asked for before is_number, which is true for them as well: 3 becomes an int,
    // 3.0 a float. Null passes all the branches and ends as an empty string.
    if (value.is_bool())
        Add(name, Observable<bool>(value.get_bool()));
    else if (value.is_int64())
        Add(name, Observable<int>(static_cast<int>(value.get_int64())));
    else if (value.is_number())
        Add(name, Observable<float>(value.to_number<float>()));
    else if (value.is_string())
    {
        const std::string text(std::string_view(value.get_string()));
        if (text == "()")
            Add(name, Command<>());
        else if (text.starts_with('@'))
            Add(name, Observable<LocalizedString>(LocalizedString(text)));
        else
            Add(name, Observable<std::string>(text));
    }
    else if (value.is_object())
        Add(name, Observable<std::shared_ptr<ViewModel>>(std::make_shared<SampleViewModel>(value)));
    else if (value.is_array())
    {
        ObservableCollection<ViewModel> items;
        // Items that are no objects are dropped: [1, {"a": 2}] gives a collection of one.
        for (const JsonValue& item : value.get_array())
            if (item.is_object()) items.Add(std::make_shared<SampleViewModel>(item));
        Add(name, items);
    }
    else
        Add(name, Observable<std::string>());
}

} // namespace Engine
