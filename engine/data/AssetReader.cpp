/*
 * Reads an authored file into assets and adds to JsonReader what they need: assets found by path
 * or made in place, references to objects, colors by name, and bindings. ReadComponent decides
 * where bindings are gathered, and ReadOtherwise fills that list, returning true once it has dealt
 * with a value. While a check runs, names that would be looked up at use become promises that
 * carry their place in the text. Faults go to Assets together with the file's shown name.
 */
#include "engine/data/AssetReader.h"

#include "engine/data/AssetFile.h"
#include "engine/data/StringTable.h"
#include "engine/data/Suggest.h"
#include "engine/data/TextContent.h"
#include "engine/data/TypeRegistry.h"

#include <boost/json/object.hpp>
#include <boost/json/string.hpp>
#include <cctype>
#include <fmt/format.h>

namespace Engine
{

namespace
{

const Json AuthoredFiles = [] {
    Json json = Json::Authored;
    json.KeepsGoing = true;
    return json;
}();

} // namespace

AssetReader::AssetReader(Engine::Assets& assets, AssetFile& file)
    : JsonReader(AuthoredFiles, file.Text), assets(assets), file(file)
{}

// A "$type" in the file wins over `otherwise`. Only types derived from Asset pass; the list of
// their names is built just for the suggestion when that fails.
const TypeInfo& AssetReader::TypeOfFile(const JsonValue& root, std::string_view otherwise)
{
    const auto* members = root.if_object();
    if (!members) Fail("Expected an object");
    const JsonValue* tag = members->if_contains("$type");
    if (tag && !tag->is_string()) Fail("Expected the name of a type in \"$type\"");
    const std::string_view name = tag ? std::string_view(tag->get_string()) : otherwise;
    const TypeInfo* type = assets.Types().Find(name);
    if (type && type->Is(TypeOf<Asset>())) return *type;

    std::vector<std::string_view> names;
    for (const TypeInfo* asset : assets.Types().Derived(TypeOf<Asset>()))
        names.push_back(asset->Name());
    Enter("$type", [&] { Fail(fmt::format("There is no asset of the type \"{}\"", name), Suggest(name, names)); });
    // Fail doesn't return, and the other methods rely on that too.
    std::unreachable();
}

// Bindings are gathered in `found`, with paths that start at the component's own step. Both
// settings are swapped for the read and put back afterwards, so that an outer component goes on
// with its own.
void AssetReader::ReadComponent(const JsonValue& from, const TypeInfo& type, void* to,
                                std::vector<AuthoredBinding>& found)
{
    const auto outerBindings = std::exchange(bindings, &found);
    const auto outerComponent = std::exchange(component, LastStep());
    Try([&] { Read(from, type, to); });
    bindings = outerBindings;
    component = outerComponent;
}

bool AssetReader::ReadOtherwise(const JsonValue& from, const TypeInfo& type, void* to)
{
    if (ReadSpecial && ReadSpecial(from, type, to)) return true;
    if (from.is_string()) CheckNames(from, type);
    const auto* text = bindings ? from.if_string() : nullptr;
    if (type == TypeOf<Color>() && ReadNamedColor(from, *static_cast<Color*>(to))) return true;
    // The text for a record with a main member isn't taken as a binding at this level, and neither
    // is the component's own value, which has no path below the component.
    const bool hasMain = type.Kind() == TypeKind::Record && type.MainMember();
    if (!text || hasMain || LastStep() == component || !IsBinding(*text)) return false;
    AuthoredBinding binding{JsonStep::Path(LastStep(), component), std::string(*text)};
    // Line and column are worked out only while a check is running.
    if (assets.isChecking)
    {
        const AssetFault place = Here();
        binding.File = place.File;
        binding.Line = place.Line;
        binding.Column = place.Column;
    }
    bindings->push_back(std::move(binding));
    return true;
}

bool AssetReader::ReadNamedColor(const JsonValue& from, Color& to) const
{
    const auto* name = from.if_string();
    const std::optional<Color> found = name && assets.FindColor ? assets.FindColor(*name) : std::nullopt;
    if (found) to = *found;
    return found.has_value();
}

/// Names of resources and texts are looked up when they are used, perhaps never in a test: the check does it here.
void AssetReader::CheckNames(const JsonValue& from, const TypeInfo& type)
{
    if (!assets.isChecking) return;
    const std::string name(std::string_view(from.get_string()));
    // The checks run later, so they hold a copy of the name and a pointer to Assets, and nothing
    // of the reader, which has moved on by then.
    if (type == TypeOf<LocalizedString>() || (type == TypeOf<TextContent>() && TextContent::IsReference(name)))
        CheckLater([library = &assets, name] { return FindTextFault(*library, LocalizedString(name)); });
    else if (type.Kind() == TypeKind::Record && type.HasElement() && !name.empty())
        CheckLater([library = &assets, name, &resource = type.Element()] {
            return library->Find(name, resource) ? "" : fmt::format("There is no {} \"{}\"", resource.Name(), name);
        });
}

AssetFault AssetReader::Here() const
{
    const TextPlace place = Place();
    return {file.ShownName, place.Line, place.Column, part, {}};
}

void AssetReader::CheckLater(std::function<std::string()> check)
{
    if (!assets.isChecking) return;
    // The place is taken now, while the reader still stands at the value.
    assets.promises.push_back({Here(), std::move(check)});
}

void AssetReader::ReadReference(const JsonValue& from, const TypeInfo& type, void* to)
{
    if (!FindObject) Fail("Only templates and scenes refer to objects");
    if (!from.is_string()) Fail("Expected the path of an object");
    const std::string_view path = from.get_string();
    Living* object = FindObject(path, type.Element());
    // Set refuses an object of the wrong class, which then gets the same fault as a missing one.
    if (!object || !type.Reference().Set(to, object))
        Fail(fmt::format("There is no {} \"{}\"", type.Element().Name(), path));
}

void AssetReader::ReadPointer(const JsonValue& from, const TypeInfo& type, void* to)
{
    if (!type.Holder().IsAsset) return ReadOwned(from, type, to);
    const std::shared_ptr<void> found =
        from.is_string() ? FindAsset(from.get_string(), type.Element()) : MakeAsset(from, type.Element());
    // Both ways ask for the Element type, so the address fits Adopt, which casts it without
    // adjusting it.
    type.Holder().Adopt(to, found.get(), found);
}

std::shared_ptr<void> AssetReader::FindAsset(std::string_view path, const TypeInfo& type)
{
    if (std::shared_ptr<void> found = assets.Find(path, type)) return found;
    Fail(fmt::format("There is no {} \"{}\"", type.Name(), path), SuggestAsset(path));
}

std::string AssetReader::SuggestAsset(std::string_view path) const
{
    // The path itself exists, so the fault isn't a misspelling and a similar name wouldn't help.
    if (assets.Has(path)) return {};
    const std::vector<std::string> paths = assets.Paths();
    // Views into `paths`, hence the copy into a string on return.
    const std::vector<std::string_view> names(paths.begin(), paths.end());
    return std::string(Suggest(path, names));
}

/// An asset that stands in the file in place of its path.
std::shared_ptr<void> AssetReader::MakeAsset(const JsonValue& from, const TypeInfo& declared)
{
    if (!from.is_object()) Fail(fmt::format("Expected the path of a {}, or its members", declared.Name()));
    const TypeInfo& type = FindTagged(from, declared);
    const JsonValue* name = from.get_object().if_contains("$name");
    const std::string known = name && name->is_string() ? std::string(std::string_view(name->get_string())) : "";
    const Assets::Made made = assets.MakePart(file, known, type);
    assets.NotePlace(made, *this);
    // Tested before reading, so that no members go into an object that can't serve here.
    if (!made.Object || !made.Type->Is(declared)) Fail(fmt::format("This can't be a {}", declared.Name()));
    made.Object->Read(*this, from);
    return Assets::PartOf(made, declared);
}

void AssetReader::Report(const JsonError& fault)
{
    assets.Report({file.ShownName, fault.Line(), fault.Column(), part, fault.Message(), fault.Meant()});
}

// Tells a binding from plain text: {hp}, {!dead} and {_x} count, {0} and {{hp}} don't. In "{{{hp}"
// the first two braces are skipped as a pair, and the third opens a binding.
bool IsBinding(std::string_view text)
{
    for (std::size_t at = text.find('{'); at != std::string_view::npos; at = text.find('{', at + 1))
    {
        // A brace at the very end of the text gets '\0', which matches none of the cases.
        const char first = at + 1 < text.size() ? text[at + 1] : '\0';
        if (first == '{')
            at++; // stands for the brace itself
        else if (std::isalpha(static_cast<unsigned char>(first)) || first == '!' || first == '_')
            return true;
    }
    return false;
}

} // namespace Engine
