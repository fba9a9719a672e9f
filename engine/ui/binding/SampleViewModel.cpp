/*
 * Builds sample view models out of JSON, either from a text or from a tree that SampleOf generates
 * from a class description. Both ways end in the same constructor, so what SampleOfMember writes
 * has to be something that Add understands. Add picks a kind of bindable by the JSON value and
 * stores it under its name, making further samples for nested objects and list items. Find answers
 * from that map.
 */
#include "engine/ui/binding/SampleViewModel.h"

#include "engine/data/Assets.h"
#include "engine/data/Json.h"
#include "engine/data/LocalizedString.h"
#include "engine/ui/Sprite.h"

#include <boost/json/value.hpp>

namespace Engine
{

namespace
{

// The top is depth 0, and at depth 4 members are left out, so a class that holds itself ends there
// in an object with only its "$type".
constexpr int Depth = 4; // view models may hold others of their own class

JsonValue SampleOf(const TypeInfo& viewModel, std::string_view text, int depth);

JsonValue SampleOfMember(const TypeInfo& handle, std::string_view text, int depth)
{
    // Add turns this text into a command.
    if (!handle.HasElement()) return "()";
    const TypeInfo& value = handle.Element();
    // A collection's element is the view model class itself, while a variable's is a pointer to
    // it. This is the collection, so it gets a list with one item.
    if (value.Is(TypeOf<ViewModel>())) return boost::json::array{SampleOf(value, text, depth)};
    if (value.Kind() == TypeKind::Pointer) return SampleOf(value.Element(), text, depth);
    if (value == TypeOf<LocalizedString>()) return JsonValue(boost::json::string_view(text));
    if (value.Kind() == TypeKind::Bool) return true;
    if (value.Kind() == TypeKind::Text) return "7";
    // Floats and enums get here too and become an Observable<int>; BoundValue converts it where a
    // binding wants another number.
    return 7;
}

JsonValue SampleOf(const TypeInfo& viewModel, std::string_view text, int depth)
{
    boost::json::object sample{{"$type", viewModel.Name()}};
    for (const Member& member : viewModel.Members())
        if (member.Type().Kind() == TypeKind::Bindable && depth < Depth)
            sample[member.Name] = SampleOfMember(member.Type(), text, depth + 1);
    return sample;
}

} // namespace

std::shared_ptr<SampleViewModel> SampleViewModel::FromJson(std::string_view text)
{
    const JsonValue tree = ParseTree(text);
    // Checked before the constructor, whose as_object would throw an error other than the promised
    // JsonError.
    if (!tree.is_object()) throw JsonError("Expected an object");
    return std::make_shared<SampleViewModel>(tree);
}

std::shared_ptr<SampleViewModel> SampleViewModel::Of(const TypeInfo& viewModel, std::string_view text)
{
    return std::make_shared<SampleViewModel>(SampleOf(viewModel, text, 0));
}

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
    // The map keeps the shared bindable, so the handle itself may go away after the call. Owner
    // stays empty.
    members.emplace(std::move(name), BindingTarget{handle.Any(), &TypeOf<Handle>(), {}});
}

void SampleViewModel::Add(const std::string& name, const JsonValue& value)
{
    // Whole numbers have to be tested before is_number, which is true for them as well: 3 becomes
    // an int, 3.5 a float. A null ends as an empty text.
    if (value.is_bool())
        Add(name, Observable<bool>(value.get_bool()));
    else if (value.is_int64())
        Add(name, Observable<int>(static_cast<int>(value.get_int64())));
    else if (value.is_number())
        Add(name, Observable<float>(value.to_number<float>()));
    else if (value.is_string())
    {
        const std::string text(std::string_view(value.get_string()));
        // The start of a string decides what it becomes, so plain text can't begin with one of
        // these marks.
        if (text == "()")
            Add(name, Command<>());
        else if (text.starts_with('@'))
            Add(name, Observable<LocalizedString>(LocalizedString(text)));
        else if (text.starts_with("icon:") || text.starts_with("emoji:"))
            Add(name, Observable<std::shared_ptr<Sprite>>(Assets::Current().Load<Sprite>(text)));
        else
            Add(name, Observable<std::string>(text));
    }
    else if (value.is_object())
        Add(name, Observable<std::shared_ptr<ViewModel>>(std::make_shared<SampleViewModel>(value)));
    else if (value.is_array())
    {
        // Items that aren't objects are dropped: [1, {}] gives a collection of one.
        ObservableCollection<ViewModel> items;
        for (const JsonValue& item : value.get_array())
            if (item.is_object()) items.Add(std::make_shared<SampleViewModel>(item));
        Add(name, items);
    }
    else
        Add(name, Observable<std::string>());
}

} // namespace Engine
