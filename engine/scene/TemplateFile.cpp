/*
 * Holds the tree of objects that a file describes, below one top object that exists from
 * construction on. Reading is left to TreeReader, which fills that tree. The asset side then sees
 * the tree as parts: EachPart walks them, FindPart gives one by type, and Has tells whether
 * something belongs to it.
 */
#include "engine/scene/TemplateFile.h"

#include "engine/data/TypeOf.h"
#include "engine/data/Values.h"
#include "engine/scene/Remains.h"
#include "engine/scene/Transform.h"
#include "engine/scene/TreeReader.h"

#include <boost/json/object.hpp>

namespace Engine
{

TemplateFile::TemplateFile() : top(SceneObject::Make({}).get()) {}

TemplateFile::~TemplateFile()
{
    Remains().Take(*top);
}

void TemplateFile::Read(AssetReader& reader, const JsonValue& from)
{
    TreeReader(reader, *this).Read(from);
}

void SceneFile::Read(AssetReader& reader, const JsonValue& from)
{
    // A scene file has no top object of its own to describe, so a key such as Name is refused,
    // while Children and keys like $type pass.
    for (const auto& [key, value] : from.as_object())
        if (key != "Children" && !key.starts_with('$'))
            reader.Enter(key, [&] { reader.Try([&] { reader.Fail("Nothing but Children can stand here"); }); });
    TemplateFile::Read(reader, from);
}

void TemplateFile::EachPart(const PartVisit& visit)
{
    VisitTree(*top, visit);
}

void TemplateFile::VisitTree(SceneObject& object, const PartVisit& visit) const
{
    visit(TypeOf<SceneObject>(), &object, TreeReader::PlaceOf(object, *top));
    std::vector<Component*> components;
    object.GetAll<Component>(components);
    // Components whose class has no description are left out. The visitor gets the address of the
    // complete object, to which the description applies.
    for (Component* component : components)
        if (const TypeInfo* type = component->Type().Description)
            visit(*type, dynamic_cast<void*>(component), TreeReader::PlaceOf(object, *top, component));
    for (const Transform* child : object.GetTransform().Children())
        VisitTree(child->Object(), visit);
}

bool TemplateFile::Has(const Living& part) const
{
    const auto* component = dynamic_cast<const Component*>(&part);
    const auto* object = component ? &component->Object() : dynamic_cast<const SceneObject*>(&part);
    // A component counts by its object, and an object by the topmost one above it.
    while (object && object->Parent())
        object = object->Parent();
    return object == top || Asset::Has(part);
}

void* TemplateFile::FindPart(const TypeInfo& type)
{
    if (type == TypeOf<SceneObject>()) return top;
    Component* const part = top->Get(type);
    if (!part) return nullptr;
    // A base or an interface may begin further inside the component: if its offset is 16, the
    // result is the start of the complete object plus 16 bytes.
    return static_cast<std::byte*>(dynamic_cast<void*>(part)) + *part->Type().Description->OffsetOf(type);
}

/// The tree itself stays for those who still hold the template.
void TemplateFile::OnUnloaded()
{
    EachPart([](const TypeInfo& type, void* part, const std::string&) { DropAssets(type, part); });
}

} // namespace Engine
