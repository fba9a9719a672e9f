/*
 * Walks the needs of files depth first, over their JSON texts. The open visits are the way from
 * the first asset down to the file in hand, each with the needs it has yet to follow. A file is
 * listed once its needs are used up, so they stand before it. Step has to be called until it
 * returns false; TakeFiles then gives the list, with the asked-for path last.
 */
#include "engine/scene/LoadingPlan.h"

#include "engine/async/Combine.h"
#include "engine/data/TypeRegistry.h"
#include "engine/scene/TemplateFile.h"
#include "engine/scene/TreeReader.h"

#include <boost/json/array.hpp>
#include <boost/json/object.hpp>
#include <boost/json/string.hpp>

namespace Engine
{

LoadingPlan::LoadingPlan(Assets& assets, std::string path) : assets(assets)
{
    Open(std::move(path));
}

bool LoadingPlan::Step()
{
    // For A that needs B and C, the first Step opens C, the second lists C and opens B, the third
    // lists B and A and returns false.
    while (!open.empty())
    {
        Visit& visit = open.back();
        if (visit.Needs.empty())
        {
            files.push_back(std::move(visit.Path));
            open.pop_back();
            continue;
        }
        // Moved out before Open, which grows the vector and may leave the reference to the visit
        // dangling.
        std::string next = std::move(visit.Needs.back());
        visit.Needs.pop_back();
        if (known.contains(next) || !assets.Has(next)) continue;
        Open(std::move(next));
        return true;
    }
    return false;
}

std::vector<std::string> LoadingPlan::TakeFiles()
{
    return std::move(files);
}

void LoadingPlan::Open(std::string path)
{
    // Known from the moment it is opened: if A needs B and B needs A, the second A is skipped and
    // B is listed before A.
    known.insert(path);
    const TypeInfo* type = nullptr;
    const std::shared_ptr<const JsonValue> content = assets.Peek(path, type);
    // Pushed before Look, which adds needs to the last entry.
    open.push_back({path, {}});
    content ? Look(*content, *type) : Forget(assets.FindAsync<Asset>(std::move(path)));
}

/// Finds the members that share assets. Those that only name a resource load it when it is used.
void LoadingPlan::Look(const JsonValue& value, const TypeInfo& type)
{
    switch (type.Kind())
    {
    case TypeKind::Pointer:
        if (type.Holder().IsAsset && value.is_string())
        {
            const std::string_view path = value.get_string();
            // "Cars/Van#Door" needs the file "Cars/Van"; without a # the whole text is the path.
            open.back().Needs.emplace_back(path.substr(0, path.find('#')));
        }
        else
            LookAtMembers(value, ClassOf(value, type.Element()));
        break;
    case TypeKind::Record:
        LookAtMembers(value, ClassOf(value, type));
        break;
    case TypeKind::Optional:
        Look(value, type.Element());
        break;
    case TypeKind::List:
        if (const auto* elements = value.if_array())
            for (const JsonValue& element : *elements)
                Look(element, type.Element());
        break;
    case TypeKind::Map:
        if (const auto* entries = value.if_object())
            for (const auto& [key, entry] : *entries)
                Look(entry, type.Element());
        break;
    default:
        break;
    }
}

void LoadingPlan::LookAtMembers(const JsonValue& value, const TypeInfo& type)
{
    if (type.Is(TypeOf<TemplateFile>())) return LookAtTree(value);
    if (const auto* members = value.if_object())
        for (const auto& [key, member] : *members)
            if (const Member* known = type.FindAuthored(key)) Look(member, known->Type());
}

void LoadingPlan::LookAtTree(const JsonValue& value)
{
    if (!value.is_object()) return;
    for (const auto& [key, member] : value.get_object())
    {
        // The word is "Template", "Children" or the name of a type; a key with another word is
        // passed over.
        const std::string_view word = TreeReader::Split(key).Word;
        if (word == "Template" && member.is_string())
            open.back().Needs.emplace_back(member.get_string());
        else if (word == "Children" && member.is_array())
            for (const JsonValue& child : member.get_array())
                LookAtTree(child);
        else if (const TypeInfo* type = assets.Types().Find(word))
            LookAtMembers(member, *type);
    }
}

const TypeInfo& LoadingPlan::ClassOf(const JsonValue& value, const TypeInfo& declared) const
{
    const JsonValue* tag = value.is_object() ? value.get_object().if_contains("$type") : nullptr;
    const TypeInfo* type = tag && tag->is_string() ? assets.Types().Find(tag->get_string()) : nullptr;
    // A tag that names no known type raises no error here: the declared type serves instead.
    return type ? *type : declared;
}

} // namespace Engine
