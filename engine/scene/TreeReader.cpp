/*
 * Turns the JSON of a template or scene into objects and components: Read begins the top object,
 * lets Make create what stands below it, then lets Fill set the members, when a reference can
 * already reach an object described later. The two halves meet in `children`, which leads from a
 * JSON element to the object made of it, and in file.labels, by which FindComponent tells like
 * components of one object apart. While a component is read, `current` says where its relative
 * paths begin. The JSON must stay in place until Read returns, since its addresses serve as keys.
 */
#include "engine/scene/TreeReader.h"

#include "engine/data/Suggest.h"
#include "engine/data/TypeRegistry.h"
#include "engine/scene/AuthoredBindings.h"
#include "engine/scene/AuthoredEvent.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Remains.h"
#include "engine/scene/Transform.h"
#include "engine/scene/TreeCopy.h"

#include <algorithm>
#include <array>
#include <boost/json/array.hpp>
#include <boost/json/object.hpp>
#include <boost/json/string.hpp>
#include <fmt/format.h>

namespace Engine
{

namespace
{

/// What an object says about itself; all other keys are components.
constexpr std::array<std::string_view, 8> OwnWords{"Name",     "Active", "Layer",    "Position",
                                                   "Rotation", "Scale",  "Template", "Children"};

bool IsOwnWord(std::string_view word)
{
    return std::ranges::find(OwnWords, word) != OwnWords.end();
}

// Climbs from the object to the top and joins the names on the way back, leaving the top's own
// name out: for Barrel below Turret below the top it gives "Turret/Barrel", for the top itself
// nothing. The object must stand in the tree of `top`, or the climb runs past the root into a null
// parent.
std::string PathOf(const SceneObject& object, const SceneObject& top)
{
    if (&object == &top) return {};
    const std::string above = PathOf(*object.Parent(), top);
    return above.empty() ? object.Name() : above + "/" + object.Name();
}

} // namespace

// Takes over two hooks of the shared AssetReader and keeps the former ones. The new hooks hold
// `this`, so the TreeReader must stay where it is while they are in place.
TreeReader::TreeReader(AssetReader& reader, TemplateFile& file)
    : reader(reader), file(file), outerFindObject(std::move(reader.FindObject)),
      outerReadSpecial(std::move(reader.ReadSpecial))
{
    reader.FindObject = [this](std::string_view path, const TypeInfo& type) { return FindTarget(path, type); };
    reader.ReadSpecial = [this](const JsonValue& from, const TypeInfo& type, void* to) {
        return type == TypeOf<AuthoredEvent>() && ReadEvent(from, *static_cast<AuthoredEvent*>(to));
    };
}

// Gives the hooks back. Readers nested on one AssetReader must therefore end in the reverse order
// of their beginning, or an outer one would get the hooks of one that is gone.
TreeReader::~TreeReader()
{
    reader.FindObject = std::move(outerFindObject);
    reader.ReadSpecial = std::move(outerReadSpecial);
}

void TreeReader::Read(const JsonValue& from)
{
    if (!from.is_object()) reader.Fail("Expected an object");
    const Members& members = from.get_object();
    // Begin runs before the exchange, so if it throws, file.top still points to the former object.
    // Otherwise the former top goes to Remains and the new one takes its place.
    reader.Try([&] { Remains().Take(*std::exchange(file.top, &Begin(members))); });
    // Without a name of its own the top is called after the file, even if it began as a copy that
    // brought a name along.
    if (!members.contains("Name")) file.Top().SetName(file.Name());
    Make(members, file.Top());
    step = Step::Fill;
    Fill(members, file.Top());
}

std::string TreeReader::PlaceOf(const SceneObject& object, const SceneObject& top, const Component* component)
{
    // The path is empty for the top itself, so a component there is given by its type name alone,
    // without a comma before it.
    const std::string path = PathOf(object, top);
    if (!component) return path;
    const std::string_view name = component->Type().Description->Name();
    return path.empty() ? std::string(name) : fmt::format("{}, {}", path, name);
}

// Cuts at the last slash, then at the first space after it. "Turret/Barrel/BoxCollider hull" gives
// the path "Turret/Barrel", the word "BoxCollider" and the label "hull"; "Scale" gives just a
// word. The parts are views into the key and must not outlive its text.
TreeReader::Key TreeReader::Split(std::string_view key)
{
    Key result;
    if (const std::size_t slash = key.rfind('/'); slash != key.npos)
    {
        result.Path = key.substr(0, slash);
        key.remove_prefix(slash + 1);
    }
    // Without a space both cuts are held at the end of the key, so the word takes all of it and
    // the label stays empty instead of substr throwing.
    const std::size_t space = std::min(key.find(' '), key.size());
    result.Word = key.substr(0, space);
    result.Label = key.substr(std::min(space + 1, key.size()));
    return result;
}

/// Calls visit(key, value, target) with the object that the key's path leads to.
template <class Visit>
void TreeReader::EachMember(const Members& from, SceneObject& object, Visit visit)
{
    for (const auto& [name, value] : from)
    {
        if (name.starts_with('$')) continue;
        const Key key = Split(name);
        // A key without a slash has an empty path, which has to lead to the object itself.
        const Transform* target = object.GetTransform().Find(key.Path);
        reader.Enter(name, [&] {
            reader.InPart(PlaceOf(target ? target->Object() : object, file.Top()), [&] {
                if (target)
                    visit(key, value, target->Object());
                else if (step == Step::MakeObjects)
                    reader.Fail(fmt::format("There is no object \"{}\"", key.Path));
            });
        });
    }
}

// ---- First: objects and components

/// An object with its name, or the copy with which it begins.
SceneObject& TreeReader::Begin(const Members& from)
{
    // The template comes before the name, so that a name given here replaces the one the copy
    // brought.
    SceneObject* object = nullptr;
    if (const JsonValue* model = from.if_contains("Template"))
        reader.Enter("Template", [&] { object = &CopyTemplate(ReadValue<std::string>(*model)); });
    else
        object = SceneObject::Make("Object").get();
    if (const JsonValue* name = from.if_contains("Name"))
        reader.Enter("Name", [&] { reader.Try([&] { object->SetName(ReadValue<std::string>(*name)); }); });
    return *object;
}

SceneObject& TreeReader::CopyTemplate(const std::string& path)
{
    const auto model = reader.Assets().Find<TemplateFile>(path);
    if (!model) reader.Fail(fmt::format("There is no template \"{}\"", path), reader.SuggestAsset(path));
    // This has to stand before the copy: a template that is still being read has a tree that isn't
    // finished.
    if (reader.Assets().IsIncomplete(*model)) reader.Fail("This template contains itself");
    const TreeCopy copy(model->Top());
    // Labels hang on the address of a component, so the copies need entries of their own. Without
    // them a key such as "BoxCollider hull" would miss the copied collider and add a second one.
    for (const auto& [component, label] : model->labels)
        if (const Living* twin = copy.TwinOf(*component)) file.labels[twin] = label;
    // The TreeCopy ends here but the tree lives on, and the caller has to take it over.
    return copy.Top();
}

// Children come first, whatever the order of the keys, because "Turret/BoxCollider" may stand
// above the "Children" that bring Turret into being. A child goes through all of Make before its
// parent's components are made, so what the child says itself exists before the parent adds to it.
void TreeReader::Make(const Members& from, SceneObject& object)
{
    step = Step::MakeObjects;
    EachMember(from, object, [&](const Key& key, const JsonValue& value, SceneObject& target) {
        if (key.Word == "Children") MakeChildren(value, target);
        // Begin reads these two from the members of the object they belong to, and FillWord has no
        // case for them. Behind a path they would go unnoticed.
        if (!key.Path.empty() && (key.Word == "Name" || key.Word == "Template"))
            reader.Fail(fmt::format("Only the object itself can say its {}", key.Word));
    });
    step = Step::MakeComponents;
    EachMember(from, object, [&](const Key& key, const JsonValue&, SceneObject& target) {
        if (!IsOwnWord(key.Word)) MakeComponent(key, target);
    });
}

void TreeReader::MakeChildren(const JsonValue& from, SceneObject& parent)
{
    if (!from.is_array()) reader.Fail("Expected a list of objects");
    std::size_t index = 0;
    for (const JsonValue& element : from.get_array())
        reader.Enter(index++, [&] {
            reader.Try([&] {
                if (!element.is_object()) reader.Fail("Expected an object");
                SceneObject& child = Begin(element.get_object());
                child.Join(&parent, nullptr);
                // The child is entered before its own content is made, so if something in there
                // throws, Fill still finds the child and reads the rest of it.
                children.emplace(&element, &child);
                Make(element.get_object(), child);
            });
        });
}

// A component that is there already, from a template or from another key, is kept and filled
// later. "BoxCollider" and "BoxCollider hull" differ in their label and so make two components.
void TreeReader::MakeComponent(const Key& key, SceneObject& object)
{
    if (FindComponent(object, key)) return;
    const ComponentType& type = *FindComponentType(key.Word).Facts<ComponentType>();
    const Component& component = reader.Guard([&]() -> Component& { return object.Add(type); });
    if (!key.Label.empty()) file.labels.emplace(&component, key.Label);
}

// Gives the type that can be added under this name. An unknown name, a type that is no component
// and an abstract one all end in the same error; Fail doesn't return.
const TypeInfo& TreeReader::FindComponentType(std::string_view name) const
{
    const TypeRegistry& types = reader.Assets().Types();
    const TypeInfo* type = types.Find(name);
    if (type && type->Facts<ComponentType>() && !type->IsAbstract()) return *type;

    // A misspelt own word arrives here too: "Positon" isn't in OwnWords and so passes for a
    // component. That is why the suggestions cover both kinds of names.
    std::vector<std::string_view> names(OwnWords.begin(), OwnWords.end());
    for (const TypeInfo* known : types.Derived(TypeOf<Component>()))
        names.push_back(known->Name());
    reader.Fail(fmt::format("There is no component \"{}\"", name), Suggest(name, names));
}

/// The component that a key means, if the object has it already.
Component* TreeReader::FindComponent(const SceneObject& object, const Key& key) const
{
    // The first match in the order of the object's components wins. The type name must be equal,
    // so a derived component isn't found under the name of its base.
    for (const auto& component : object.components)
    {
        const TypeInfo* type = component->Type().Description;
        const auto label = file.labels.find(component.get());
        // MakeComponent stores no empty labels, so a missing entry counts as the empty label and
        // matches a key without one.
        const std::string_view known = label == file.labels.end() ? std::string_view() : label->second;
        if (type && type->Name() == key.Word && known == key.Label) return component.get();
    }
    return nullptr;
}

// ---- Then: what they hold

void TreeReader::Fill(const Members& from, SceneObject& object)
{
    // Members are read in the order of the file, so of two values for one thing the later stays:
    // "Turret/Position" below "Children" replaces what the child says itself, above it the child's
    // own value wins. A component that couldn't be made is passed over.
    EachMember(from, object, [&](const Key& key, const JsonValue& value, SceneObject& target) {
        if (IsOwnWord(key.Word))
            FillWord(key.Word, value, target);
        else if (Component* component = FindComponent(target, key))
            FillComponent(value, *component);
    });
}

// Name and Template fall through, as Begin has dealt with them. A scale may be a single number: 2
// stands for a Vec3 made from 2.
void TreeReader::FillWord(std::string_view word, const JsonValue& from, SceneObject& object)
{
    Transform& transform = object.GetTransform();
    if (word == "Children")
        FillChildren(from);
    else if (word == "Active")
        FillActive(from, object);
    else if (word == "Layer")
        reader.Guard([&] { object.SetLayer(Layers::Read(from)); });
    else if (word == "Position")
        transform.SetLocalPosition(ReadValue<Vec3>(from));
    else if (word == "Rotation")
        transform.SetLocalRotation(ReadValue<Quaternion>(from));
    else if (word == "Scale")
        transform.SetLocalScale(from.is_number() ? Vec3(ReadValue<float>(from)) : ReadValue<Vec3>(from));
}

void TreeReader::FillActive(const JsonValue& from, SceneObject& object)
{
    // An entry without a target binds the object's own Active. One that came with a template must
    // go first, or it would still rule over the value given here.
    if (auto* bindings = object.Get<AuthoredBindings>())
        std::erase_if(bindings->Entries, [](const AuthoredBindings::Entry& entry) { return entry.Target.IsEmpty(); });
    if (from.is_string() && IsBinding(from.get_string()))
        BindingsOf(object).Entries.push_back({{}, {"Active", std::string(std::string_view(from.get_string()))}});
    else
        object.SetActive(ReadValue<bool>(from));
}

// Adds the component if the object has none, taking the last type that the registry lists under
// AuthoredBindings. At least one must be registered, since back() of an empty list is undefined.
AuthoredBindings& TreeReader::BindingsOf(SceneObject& object) const
{
    if (auto* bindings = object.Get<AuthoredBindings>()) return *bindings;
    const TypeInfo& type = *reader.Assets().Types().Derived(TypeOf<AuthoredBindings>()).back();
    return *object.Add(*type.Facts<ComponentType>()).As<AuthoredBindings>();
}

void TreeReader::FillChildren(const JsonValue& from)
{
    // MakeChildren has already refused anything but a list, so nothing more is said here.
    if (!from.is_array()) return;
    std::size_t index = 0;
    for (const JsonValue& element : from.get_array())
        reader.Enter(index++, [&] {
            // An element that became no object has no entry and is skipped, while the index still
            // counts it, so that places in messages match the file.
            if (const auto child = children.find(&element); child != children.end())
                Fill(element.get_object(), *child->second);
        });
}

void TreeReader::FillComponent(const JsonValue& from, Component& component)
{
    // Must be set before ReadComponent, whose hooks come back to FindTarget and ReadEvent, and
    // both of these dereference it.
    current = &component;
    reader.InPart(PlaceOf(component.Object(), file.Top(), &component), [&] {
        std::vector<AuthoredBinding> bound;
        // The cast to void* gives the address of the whole object, which can differ from that of
        // its Component part when a class has several bases.
        reader.ReadComponent(from, *component.Type().Description, dynamic_cast<void*>(&component), bound);
        KeepBindings(from, component, bound);
    });
}

/// Each member that the file names here forgets what a template further in has bound it to.
void TreeReader::KeepBindings(const JsonValue& from, Component& component, const std::vector<AuthoredBinding>& bound)
{
    // A component may be written as a bare value instead of an object. That value belongs to the
    // main member, so just this one counts as named.
    const Member* main = component.Type().Description->MainMember();
    const auto isNamed = [&](std::string_view member) {
        return from.is_object() ? from.get_object().contains(member) : main && main->HasAuthoredKey(member);
    };
    auto* bindings = component.Get<AuthoredBindings>();
    if (bindings)
        std::erase_if(bindings->Entries, [&](const AuthoredBindings::Entry& entry) {
            // A binding may reach into a member. "Items[2].Text" is cut at the first bracket to
            // "Items", so naming Items in the file drops it as well.
            const std::string_view member = entry.Binding.Member;
            return entry.Target == Ref(component) && isNamed(member.substr(0, member.find_first_of(".[")));
        });
    // Returning here spares objects without bindings an AuthoredBindings component that they don't
    // need.
    if (bound.empty()) return;
    bindings = &BindingsOf(component.Object());
    for (const AuthoredBinding& binding : bound)
        bindings->Entries.push_back({component, binding});
    bindings->Type().Description->OnRead(dynamic_cast<void*>(bindings));
}

// ---- References and events

/// What a path names, from the object whose component is being read: "Turret/Aim", "../BoxCollider hull", "/Flag".
Living* TreeReader::FindTarget(std::string_view path) const
{
    SceneObject* object = &current->Object();
    if (path.starts_with('/'))
    {
        object = &file.Top();
        path.remove_prefix(1);
    }
    // The whole path is tried as an object first, so an object called Aim hides a component Aim in
    // the same place. After that "../BoxCollider hull" is split, and the component is looked for
    // on the object at "..".
    if (const Transform* found = object->GetTransform().Find(path)) return &found->Object();
    const Key key = Split(path);
    const Transform* owner = object->GetTransform().Find(key.Path);
    return owner ? FindComponent(owner->Object(), key) : nullptr;
}

// A path to an object also serves a reference to a component: the object is asked for one of that
// type. A component found by its own name is returned without a look at its type here.
Living* TreeReader::FindTarget(std::string_view path, const TypeInfo& type) const
{
    Living* const target = FindTarget(path);
    const auto* object = dynamic_cast<SceneObject*>(target);
    return object && type != TypeOf<SceneObject>() ? object->Get(type) : target;
}

bool TreeReader::ReadEvent(const JsonValue& from, AuthoredEvent& event)
{
    if (!from.is_array()) reader.Fail("Expected a list of steps such as \"Flash/ParticleSystem.Play\"");
    event.owner = *current;
    // The event may hold steps from a template. A list in this file replaces them instead of
    // adding to them.
    event.steps.clear();
    std::size_t index = 0;
    // If ReadStep throws, push_back isn't reached, so a faulty step leaves no half-made entry.
    for (const JsonValue& step : from.get_array())
        reader.Enter(index++, [&] { reader.Try([&] { event.steps.push_back(ReadStep(step)); }); });
    return true;
}

/// "Flash/ParticleSystem.Play" or ["Smoke.SetActive", true].
AuthoredStep TreeReader::ReadStep(const JsonValue& from)
{
    const auto* pair = from.if_array();
    if (pair && pair->size() != 2) reader.Fail("Expected a step and its value");
    const std::string text = ReadValue<std::string>(pair ? pair->front() : from);
    // The last dot divides target and action, as a path may hold dots itself: "../Door.Open" gives
    // "../Door" and "Open". Without a dot there is no target, and the message shows the whole
    // text.
    const std::size_t dot = text.rfind('.');
    Living* const target = dot == text.npos ? nullptr : FindTarget(std::string_view(text).substr(0, dot));
    if (!target) reader.Fail(fmt::format("There is no object or component \"{}\"", text.substr(0, dot)));

    // The target is an object or a component. FindComponent returns none without a description, so
    // the one used here isn't null.
    const auto* component = dynamic_cast<Component*>(target);
    const TypeInfo& type = component ? *component->Type().Description : TypeOf<SceneObject>();
    const std::string_view name = std::string_view(text).substr(dot + 1);
    const Action* action = type.FindAction(name);
    if (!action)
        reader.Fail(fmt::format("There is no action \"{}\" of a {}", name, type.Name()), SuggestAction(name, type));
    if (!action->ArgumentOf && pair) reader.Fail(fmt::format("{} takes no value", name));
    if (!action->ArgumentOf) return {target, {action, nullptr}};
    if (!pair) reader.Fail(fmt::format("{} needs a value: [\"{}\", …]", name, text));
    // The value is made with the type the action asks for and filled in place. The step shares
    // ownership of it, so it lasts as long as the step does.
    const std::shared_ptr<void> argument = action->ArgumentOf().Make();
    reader.Enter(1, [&] { reader.Read(pair->back(), action->ArgumentOf(), argument.get()); });
    return {target, {action, argument}};
}

std::string_view TreeReader::SuggestAction(std::string_view name, const TypeInfo& type)
{
    std::vector<std::string_view> names;
    for (const Action& action : type.Actions())
        names.push_back(action.Name);
    return Suggest(name, names);
}

} // namespace Engine
