/*
 * Indexes the files below the given folders by path and turns each into an object when it is first
 * asked for. Find goes from path to files through FilesAt, lets Read decode or parse a file once,
 * and picks the wanted type out of the result with PartOf; makers answer for what no file gives. A
 * file's State moves from Unread through Reading to Ready, and since a file counts as Reading
 * before its content is touched, assets that refer to each other in a circle meet the unfinished
 * object instead of recursing forever. `all` lists what reading has made, for unloading and for
 * the rules that CheckAll applies.
 */
#include "engine/data/Assets.h"

#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/data/AssetFile.h"
#include "engine/data/AssetReader.h"
#include "engine/data/StringTable.h"
#include "engine/data/Suggest.h"
#include "engine/data/TextAsset.h"
#include "engine/data/TypeRegistry.h"
#include "engine/data/Values.h"

#include <algorithm>
#include <boost/json/array.hpp>
#include <boost/json/object.hpp>
#include <boost/json/string.hpp>
#include <fmt/format.h>

namespace Engine
{

namespace
{

// Files with this ending need no decoder. Read prefers a decoder where there is one, and otherwise
// takes the file as authored.
constexpr std::string_view AuthoredEnding = ".json";

// Each new Assets takes this place and remembers the one before it in `previous`.
Assets* current = nullptr;

/// The names that parts of the file have, wherever they stand.
void CollectPartNames(const JsonValue& tree, std::set<std::string, std::less<>>& names)
{
    // A value is an array, an object or neither, so at most one of these branches runs, and plain
    // values end the recursion.
    if (const auto* elements = tree.if_array())
        for (const JsonValue& element : *elements)
            CollectPartNames(element, names);
    if (const auto* members = tree.if_object())
        for (const auto& [key, value] : *members)
        {
            // Names are gathered at every depth, so Find can tell that a part will still come
            // while the file is being read.
            if (key == "$name" && value.is_string()) names.emplace(value.get_string());
            CollectPartNames(value, names);
        }
}

/// What a file is that doesn't say so itself.
std::string_view DefaultType(const AssetFile& file)
{
    return ToLower(file.Path).starts_with("localization/") ? "StringTable" : "Template";
}

} // namespace

std::string AssetFault::ToText() const
{
    std::string message = Message;
    // The message follows a colon, so its first letter becomes small, but only if the second is a
    // small letter: "This key" becomes "this key", while "JSON" and "A Template" stay as they are.
    if (message.size() > 1 && std::islower(static_cast<unsigned char>(message[1])))
        message[0] = static_cast<char>(std::tolower(static_cast<unsigned char>(message[0])));
    if (message.ends_with('.')) message.pop_back();
    if (!Meant.empty()) message += fmt::format("; did you mean \"{}\"?", Meant);
    const std::string place = Line > 0 ? fmt::format("{}:{}:{}", File, Line, Column) : File;
    return Where.empty() ? fmt::format("{}: {}", place, message) : fmt::format("{}: {}: {}", place, Where, message);
}

Assets& Assets::Current()
{
    if (!current) throw InvalidOperationError("There are no assets, because no program has opened them.");
    return *current;
}

Assets* Assets::FindCurrent()
{
    return current;
}

Assets::Assets(const TypeRegistry& types) : types(types), previous(std::exchange(current, this))
{
    AddDecoder<TextAsset>(".txt", [](const std::string&, std::string content) {
        return std::make_shared<TextAsset>(std::move(content));
    });
    AddRule(&CheckTranslations);
}

void Assets::IndexFiles()
{
    // Sorting must come before the loop and after all folders were added: Paths drops repeated
    // paths by looking at neighbours, and AddMade searches for its place by halves.
    std::ranges::sort(files, {}, [](const auto& file) -> const std::string& { return file->Path; });
    for (const auto& file : files)
        byPath[ToLower(file->Path)].push_back(file);
}

// OnUnloaded runs for all assets while their references to each other still stand. Only then are
// these cut, because shared pointers in a circle would keep each other alive. Restoring `previous`
// requires that nested Assets end in the reverse order of their making.
Assets::~Assets()
{
    for (const Kept& made : all)
        LogErrors([&] { made.Object->OnUnloaded(); }, made.Object.get());
    for (const Kept& made : all)
        DropAssets(*made.Type, made.Start);
    current = previous;
}

// For "assets/UI/ShopScreen.json" below "assets", Path becomes "UI/ShopScreen" and Ending ".json",
// while ShownName keeps the whole text for messages. A folder that can't be opened adds no files.
void Assets::AddFolder(const std::string& folder)
{
    std::error_code error;
    std::filesystem::path shown =
        std::filesystem::path(folder).lexically_proximate(std::filesystem::current_path(error));
    // The working folder itself would otherwise put "./" before every shown name.
    if (shown == ".") shown.clear();
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder, error))
    {
        if (!entry.is_regular_file()) continue;
        std::filesystem::path inside = entry.path().lexically_relative(folder);
        auto file = std::make_shared<AssetFile>();
        file->Place = entry.path();
        file->Ending = ToLower(entry.path().extension().string());
        file->ShownName = (shown / inside).generic_string();
        // This changes `inside` itself, so ShownName has to be taken before it.
        file->Path = inside.replace_extension().generic_string();
        files.push_back(std::move(file));
    }
}

// State Ready keeps Read from looking for a file on disk. In `byPath` the asset goes behind those
// already at that path, so Find tries them first; in `files` it goes where the order demands.
void Assets::AddMade(std::string path, Made made)
{
    auto file = std::make_shared<AssetFile>();
    file->Path = std::move(path);
    file->State = AssetFile::State::Ready;
    file->Made = std::move(made);
    byPath[ToLower(file->Path)].push_back(file);
    const auto place = std::ranges::upper_bound(files, file->Path, {}, [](const auto& other) { return other->Path; });
    files.insert(place, std::move(file));
}

// DecoderOf looks up the file's ending in small letters, so `ending` must be given that way, with
// its dot. A second decoder for the same ending replaces the first.
void Assets::AddDecoder(std::string ending, const TypeInfo& type, Decode decode, bool isCostly)
{
    decoders[std::move(ending)] = {&type, std::move(decode), isCostly};
}

const Assets::Decoder* Assets::DecoderOf(const AssetFile& file) const
{
    const auto found = decoders.find(file.Ending);
    return found == decoders.end() ? nullptr : &found->second;
}

/// Something can be made of it. What the build makes assets of, such as recipes, can lie beside them.
bool Assets::IsReadable(const AssetFile& file) const
{
    return file.Ending == AuthoredEnding || DecoderOf(file) || file.Made.Object;
}

// The list is a copy that shares the files, so a caller can go on looping over it while reading or
// waiting changes the index.
std::vector<std::shared_ptr<AssetFile>> Assets::FilesAt(std::string_view path) const
{
    const auto found = byPath.find(ToLower(path));
    if (found == byPath.end()) return {};
    std::vector<std::shared_ptr<AssetFile>> readable = found->second;
    std::erase_if(readable, [&](const auto& file) { return !IsReadable(*file); });
    return readable;
}

bool Assets::Has(std::string_view path) const
{
    // Only the file counts: "Configs/Products#gold" is found even if nothing in it is named gold.
    return !FilesAt(path.substr(0, path.find('#'))).empty();
}

std::shared_ptr<const JsonValue> Assets::Peek(std::string_view path, const TypeInfo*& type) const
{
    // The file stays Unread, so a later Find still reads it in full. Files with a decoder and
    // those that code has added are passed over.
    for (const auto& file : FilesAt(path))
        if (file->State == AssetFile::State::Unread && !DecoderOf(*file)) try
            {
                const std::string text = ReadFile(file->Place).value_or("");
                auto tree = std::make_shared<const JsonValue>(ParseTree(text, {.HasComments = true, .Depth = 256}));
                const JsonValue* tag = tree->is_object() ? tree->get_object().if_contains("$type") : nullptr;
                type = types.Find(tag && tag->is_string() ? std::string_view(tag->get_string()) : DefaultType(*file));
                if (type) return tree;
            }
            catch (const Error&) // whoever reads it will tell
            {}
    return nullptr;
}

std::vector<std::string> Assets::Paths(std::string_view folder) const
{
    std::vector<std::string> paths;
    // The slash keeps "UI" from also matching "UIExtra/Row".
    const std::string start = folder.empty() ? "" : ToLower(folder) + "/";
    // A picture and an authored file may share one path. They stand side by side in the sorted
    // list, so comparing with the last entry is enough.
    for (const auto& file : files)
        if (ToLower(file->Path).starts_with(start) && Has(file->Path) && (paths.empty() || paths.back() != file->Path))
            paths.push_back(file->Path);
    return paths;
}

// Only what has been made can match, so files that are still unread are never read for this.
std::string Assets::PathOf(const Living& part) const
{
    for (const auto& file : files)
    {
        if (file->Made.Object && file->Made.Object->Has(part)) return file->Path;
        for (const auto& [name, made] : file->Parts)
            if (made.Object->Has(part)) return file->Path + "#" + name;
    }
    return {};
}

bool Assets::IsIncomplete(const Asset& asset) const
{
    // ReadAuthored stores the object before filling it, which is why it can be recognised here
    // while its file is still Reading.
    return std::ranges::any_of(files, [&](const auto& file) {
        return file->State == AssetFile::State::Reading && file->Made.Object.get() == &asset;
    });
}

std::shared_ptr<void> Assets::Find(std::string_view path, const TypeInfo& type)
{
    const std::size_t hash = path.find('#');
    // Several files can share a path with different endings, so one that doesn't offer the type
    // only passes the search on to the next.
    for (const auto& file : FilesAt(path.substr(0, hash)))
    {
        const Decoder* decoder = DecoderOf(*file);
        // The decoder's type is known beforehand, which spares decoding a file that can't give
        // what is wanted.
        if (decoder && !decoder->Type->Is(type)) continue;
        // If this file is already being read further up, this returns at once with what has been
        // made so far.
        const Made& whole = Read(*file);
        if (hash == std::string_view::npos)
        {
            if (std::shared_ptr<void> found = PartOf(whole, type)) return found;
            continue;
        }
        const std::string_view name = path.substr(hash + 1);
        // While the file is Reading, a name that stands further down is enough, and MakePart makes
        // the part early. Once it is Ready, only parts that were really made count.
        const bool mayCome = file->State == AssetFile::State::Reading && file->PartNames.contains(name);
        if (!mayCome && !file->Parts.contains(name)) continue;
        if (std::shared_ptr<void> found = PartOf(MakePart(*file, std::string(name), type), type)) return found;
    }
    // Makers are asked last, for exactly this type and not for derived ones, and get the path
    // whole, with any "#".
    const auto maker = makers.find(&type);
    return maker == makers.end() ? nullptr : FindMade(maker->second, std::string(path));
}

std::shared_ptr<void> Assets::FindMade(Maker& maker, const std::string& name)
{
    const auto known = maker.Made.find(name);
    if (known != maker.Made.end()) return known->second;
    const std::shared_ptr<void> made = maker.Make(name); // it may ask for others
    // If `Make` came back to the same name on its way, the entry stored first wins, so everybody
    // gets one object. Null is stored as well, so an unknown name isn't asked for again.
    return maker.Made.emplace(name, made).first->second;
}

/// Where in the asset the wanted type begins, with a hold on the whole asset.
std::shared_ptr<void> Assets::PartOf(const Made& made, const TypeInfo& type)
{
    if (!made.Object) return nullptr;
    // The offset counts from Start, where `made.Type` begins; the Asset inside may begin
    // elsewhere. A type that isn't a base of the class is looked for among the parts that the
    // asset offers.
    const std::optional<std::ptrdiff_t> offset = made.Type->OffsetOf(type);
    void* const part = offset ? static_cast<std::byte*>(made.Start) + *offset : made.Object->FindPart(type);
    return part ? std::shared_ptr<void>(made.Object, part) : nullptr;
}

// A file that fails is Ready too: its fault is reported once, and later calls get whatever was
// made up to then, perhaps nothing, without trying again.
const Assets::Made& Assets::Read(AssetFile& file)
{
    if (file.State != AssetFile::State::Unread) return file.Made;
    file.State = AssetFile::State::Reading;
    try
    {
        std::string content = ReadFile(file.Place).value_or("");
        if (const Decoder* decoder = DecoderOf(file))
            file.Made = decoder->Function(file.Place.stem().string(), std::move(content));
        else
            ReadAuthored(file, std::move(content));
    }
    catch (const JsonError& error)
    {
        Report({file.ShownName, error.Line(), error.Column(), {}, error.Message(), error.Meant()});
    }
    catch (const std::exception& error)
    {
        Report({.File = file.ShownName, .Message = error.what()});
    }
    file.State = AssetFile::State::Ready;
    file.Text = {};
    // Make has already listed the authored assets; adding them here would unload and check them
    // twice.
    if (file.Made.Object && DecoderOf(file)) all.push_back({file.Made, {.File = file.ShownName}});
    return file.Made;
}

void Assets::ReadAuthored(AssetFile& file, std::string content)
{
    // The pointers in `repeats` lead into this text, so it has to be in its final place before
    // parsing and stay there.
    file.Text = std::move(content);
    std::vector<const char*> repeats;
    const JsonValue root = ParseTree(file.Text, {.HasComments = true, .Depth = 256, .Repeats = &repeats});
    for (const char* repeat : repeats)
    {
        const TextPlace place = PlaceAt(file.Text, static_cast<std::size_t>(repeat - file.Text.data()) - 1);
        Report({file.ShownName, place.Line, place.Column, {}, "This key stands here twice"});
    }
    // This must precede the reading, during which Find asks PartNames about parts that haven't
    // been reached.
    CollectPartNames(root, file.PartNames);

    AssetReader reader(*this, file);
    reader.InPart({}, [&] {
        // Whoever asks for this file while it is read gets the same object.
        file.Made = Make(reader.TypeOfFile(root, DefaultType(file)), file, file.Place.stem().string());
        NotePlace(file.Made, reader);
        file.Made.Object->Read(reader, root);
    });
}

Assets::Made Assets::Make(const TypeInfo& type, const AssetFile& file, std::string name)
{
    const std::shared_ptr<void> object = type.Make();
    if (!object) throw JsonError(fmt::format("A {} can't be made from a file.", type.Name()));
    // `type` must have Asset as a base. The object may begin at another address than the Asset in
    // it, so both are kept, and the pointer to the Asset shares ownership of the whole.
    auto* const asset =
        reinterpret_cast<Asset*>(static_cast<std::byte*>(object.get()) + *type.OffsetOf(TypeOf<Asset>()));
    asset->SetName(std::move(name));
    all.push_back({{std::shared_ptr<Asset>(object, asset), &type, object.get()}, {.File = file.ShownName}});
    return all.back();
}

/// A part may be asked for before the place in the file is reached where it stands: then it is made empty, and filled
/// there.
Assets::Made Assets::MakePart(AssetFile& file, const std::string& name, const TypeInfo& type)
{
    // A part without a name can't be referred to, so it isn't kept in `Parts`: each call makes a
    // new object, named after the file.
    if (name.empty()) return Make(type, file, file.Place.stem().string());
    const auto known = file.Parts.find(name);
    // `type` counts only when the part is first made. If a later caller wants another one, PartOf
    // decides whether the part can serve.
    return known != file.Parts.end() ? known->second : file.Parts.emplace(name, Make(type, file, name)).first->second;
}

// Whatever is skipped here is read by the Find that follows, on the spot. The path is taken by
// value because the coroutine may outlive the caller's text.
Task<> Assets::Prepare(std::string path)
{
    for (const auto& file : FilesAt(path))
    {
        const Decoder* decoder = DecoderOf(*file);
        if (!RunElsewhere || !decoder || !decoder->IsCostly || file->State != AssetFile::State::Unread) continue;
        // While a decoding is under way, further callers wait for the same one instead of starting
        // another.
        if (file->Decoding.IsDone()) file->Decoding = DecodeElsewhere(file);
        co_await file->Decoding;
    }
}

Task<> Assets::DecodeElsewhere(std::shared_ptr<AssetFile> file)
{
    struct Result
    {
        Made Asset;
        std::string Fault;
    };

    const auto result = std::make_shared<Result>();
    // The worker gets copies of the place and the function and writes only to `result`, so it
    // touches neither the file's state nor the lists. An exception is carried back as text and
    // reported after the wait.
    co_await RunElsewhere([result, place = file->Place, decode = DecoderOf(*file)->Function] {
        try
        {
            result->Asset = decode(place.stem().string(), ReadFile(place).value_or(""));
        }
        catch (const std::exception& error)
        {
            result->Fault = error.what();
        }
    });
    // A plain Find has read the file meanwhile and its object may be in use, so this result is
    // dropped to keep one object for everybody.
    if (file->State != AssetFile::State::Unread) co_return; // somebody couldn't wait
    file->State = AssetFile::State::Ready;
    file->Made = result->Asset;
    if (file->Made.Object) all.push_back({file->Made, {.File = file->ShownName}});
    if (!result->Fault.empty()) Report({.File = file->ShownName, .Message = result->Fault});
}

// Lets go of the assets at a path so that the next Find reads them anew. False means that at least
// one had to stay; files that aren't loaded don't count against it.
bool AssetFile::Release(Assets& assets, std::string_view path, const TypeInfo& type)
{
    bool isReleased = true;
    for (const auto& file : assets.FilesAt(path))
    {
        Assets::Made& made = file->Made;
        if (file->State != State::Ready || !made.Object || !(assets.DecoderOf(*file) || made.Type->Is(type))) continue;
        constexpr int own = 2; // the file's, and the list's
        // Pointers to a part inside the asset share this count, so holding just a component keeps
        // the whole. A third owner, or any named part, makes the asset stay.
        if (!file->Parts.empty() || made.Object.use_count() > own)
        {
            isReleased = false;
            continue;
        }
        // The list's hold goes first; `made` keeps the object alive through OnUnloaded and gives
        // it up afterwards.
        std::erase_if(assets.all, [&](const Assets::Kept& kept) { return kept.Object == made.Object; });
        LogErrors([&] { made.Object->OnUnloaded(); }, made.Object.get());
        made = {};
        file->State = State::Unread;
    }
    return isReleased;
}

void Assets::Report(const AssetFault& fault) const
{
    if (OnFault)
        OnFault(fault);
    else
        Log::Error(fault.ToText());
}

void Assets::ReportAt(const Asset& asset, std::string_view member, std::string message) const
{
    for (const auto& file : files)
        if (file->Made.Object.get() == &asset)
        {
            // A step with nothing before it stands for a member at the top of the file.
            const JsonStep step{.Key = member};
            // During a check the places are kept, so many faults in one file cost one reading.
            // Otherwise the file is read afresh each time.
            if (!isChecking || !file->Places) file->Places.emplace(ReadFile(file->Place).value_or(""));
            const TextPlace place = file->Places->Find(&step);
            return Report({file->ShownName, place.Line, place.Column, {}, std::move(message)});
        }
}

// The order matters: promises and type rules need all files read, and the rules of whole subjects
// come last. Assets read before `isChecking` was set aren't read again, so their faults name the
// file without a line.
void Assets::CheckAll()
{
    isChecking = true;
    CheckDoubles();
    for (const auto& file : files)
        if (IsReadable(*file)) Read(*file);
    for (std::size_t i = 0; i < promises.size(); i++) // they may read further files
    {
        AssetFault fault = promises[i].Place;
        fault.Message = promises[i].Check();
        if (!fault.Message.empty()) Report(fault);
    }
    promises.clear();
    CheckTypeRules();
    for (const auto& rule : rules)
        rule(*this);
    // The places were kept only for ReportAt during the check.
    for (const auto& file : files)
        file->Places.reset();
    isChecking = false;
}

void Assets::CheckDoubles() const
{
    for (std::size_t i = 1; i < files.size(); i++)
        for (const auto& other : byPath.at(ToLower(files[i]->Path)))
            if (other != files[i] && other->Path < files[i]->Path && other->Ending == files[i]->Ending)
                Report({.File = files[i]->ShownName,
                        .Message = fmt::format("Only letter case tells this file from {}", other->ShownName)});
}

void Assets::NotePlace(const Made& made, const AssetReader& reader)
{
    if (!isChecking) return; // finding it takes a walk through the text
    // The asset was made a moment ago, so searching from the end finds it quickly.
    const auto kept =
        std::find_if(all.rbegin(), all.rend(), [&](const Kept& one) { return one.Object == made.Object; });
    if (kept != all.rend()) kept->Place = reader.Here();
}

void Assets::CheckTypeRules()
{
    for (std::size_t i = 0; i < all.size(); i++)
    {
        // A check may load further assets and so move the list in memory; hence the index and the
        // copy. Assets added on the way get their turn too.
        const Kept made = all[i];
        const auto check = [&](const TypeInfo& type, void* part, const std::string& where) {
            AssetFault fault = made.Place;
            fault.Where = where;
            for (std::string& message : types.Check(type, part))
            {
                fault.Message = std::move(message);
                Report(fault);
            }
        };
        // The asset itself is checked with no part named, then its parts, each with the text that
        // tells where it stands.
        check(*made.Type, made.Start, {});
        made.Object->EachPart(check);
    }
}

void Assets::ThrowMissing(std::string_view path, const TypeInfo& type) const
{
    // The known paths are passed along only if the file is missing. If it exists, the type or the
    // part is at fault, and similar paths would mislead.
    throw KeyNotFoundError(DescribeMissing(type.Name(), path, Has(path) ? std::vector<std::string>() : Paths()));
}

} // namespace Engine
