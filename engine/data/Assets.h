#pragma once

#include "engine/async/Task.h"
#include "engine/core/Math.h"
#include "engine/data/Asset.h"
#include "engine/data/TypeOf.h"

#include <optional>
#include <unordered_map>

namespace Engine
{

class TypeRegistry;
struct AssetFile;

/// Something wrong in a file of ours, and where.
struct AssetFault
{
    std::string File; // "assets/UI/ShopScreen.json"
    int Line = 0, Column = 0;
    std::string Where; // which part of the file, for people: "Offers/Row, PriceBinder"
    std::string Message;
    std::string Meant = {}; // the name that a misspelt one resembles

    /// assets/UI/ShopScreen.json:41:9: Offers/Row, PriceBinder: there is no member "Prise"; did you mean "Price"?
    std::string ToText() const;
};

/// All data that comes with the program, by path, loaded when first asked for:
///
///     std::shared_ptr<WindConfig> wind = assets.Load<WindConfig>("Configs/Wind");   // the same object for everybody
///
/// Paths have no ending, and letter case doesn't count. They are only ever looked up among the files found at the
/// start, never turned into a file's name: what isn't there can't be reached, whoever sends the path.
/// "Configs/Products#gold" is the part of that file that is named so. Assets may refer to each other in circles.
class Assets : public Living
{
public:
    /// The one that was made last.
    static Assets& Current();

    /// The same, or null when there is none.
    static Assets* FindCurrent();

    /// Finds all files below the folders: the authored ones, and those that the build has made.
    template <class Folders = std::vector<std::string>>
    Assets(const TypeRegistry& types, const Folders& folders) : Assets(types)
    {
        for (const std::string& folder : folders)
            AddFolder(folder);
        IndexFiles();
    }

    /// Calls OnUnloaded of every asset, then cuts the references between them.
    ~Assets() override;

    /// T is an asset, or a part that an asset offers, such as a component of a template. Throws KeyNotFoundError when
    /// there is none.
    template <class T>
    std::shared_ptr<T> Load(std::string_view path)
    {
        std::shared_ptr<T> found = Find<T>(path);
        if (!found) ThrowMissing(path, TypeOf<T>());
        return found;
    }

    /// Null when there is no such file, or something else in it.
    template <class T>
    std::shared_ptr<T> Find(std::string_view path)
    {
        return std::static_pointer_cast<T>(Find(path, TypeOf<T>()));
    }

    /// The same, with a costly file decoded beside the frame.
    template <class T>
    Task<std::shared_ptr<T>> FindAsync(std::string path)
    {
        co_await Prepare(path);
        co_return Find<T>(path);
    }

    std::shared_ptr<void> Find(std::string_view path, const TypeInfo& type);

    /// Whether there is such a file, without reading it.
    bool Has(std::string_view path) const;

    /// The class and the content of one of our own files that nobody has read yet, without making anything of it. Null
    /// for all others.
    std::shared_ptr<const JsonValue> Peek(std::string_view path, const TypeInfo*& type) const;

    /// Of all files below a folder, or of all there are, in alphabetical order.
    std::vector<std::string> Paths(std::string_view folder = {}) const;

    /// Of an asset, or of the asset that a part belongs to. Empty when it comes from no file.
    std::string PathOf(const Living& part) const;

    /// Its file is being read further up: it may lack fields, and can't serve as the beginning of a copy.
    bool IsIncomplete(const Asset& asset) const;

    /// An asset that code has made, under a path as if a file had brought it.
    template <class T>
    void Add(std::string path, std::shared_ptr<T> asset)
    {
        T* const start = asset.get();
        AddMade(std::move(path), {std::move(asset), &TypeOf<T>(), start});
    }

    /// For files with this ending, ".png". `decode` gets the file's name and content, and may throw an Error with what
    /// is wrong.
    template <class T>
    void AddDecoder(std::string ending, std::function<std::shared_ptr<T>(std::string, std::string)> decode)
    {
        AddDecoder(std::move(ending), TypeOf<T>(), Erase(std::move(decode)), false);
    }

    /// The same for what takes its time: FindAsync calls it on a worker.
    template <class T>
    void AddCostlyDecoder(std::string ending, std::function<std::shared_ptr<T>(std::string, std::string)> decode)
    {
        AddDecoder(std::move(ending), TypeOf<T>(), Erase(std::move(decode)), true);
    }

    /// For names that belong to no file. `make` gives null for one that it doesn't know, and is asked once for each.
    template <class T>
    void AddMaker(std::function<std::shared_ptr<T>(const std::string& name)> make)
    {
        makers[&TypeOf<T>()].Make = std::move(make);
    }

    /// Colours that authored files may name: "Muted" in place of "#8c8070".
    std::function<std::optional<Color>(std::string_view name)> FindColor;

    /// Whether all files are read to find their faults.
    bool IsChecking() const { return isChecking; }

    /// Runs work on a worker; the task ends once it is done. While there is none, all work is done at once.
    std::function<Task<>(std::function<void()> work)> RunElsewhere;

    /// Told of each fault in a file. While there is none, they are logged as errors.
    std::function<void(const AssetFault&)> OnFault;

    void Report(const AssetFault& fault) const;

    /// The same at one of the members of an asset that our own files describe.
    void ReportAt(const Asset& asset, std::string_view member, std::string message) const;

    /// Reads every file and applies all rules: those of the types, those that AssetReader::CheckLater has gathered, and
    /// those of whole subjects.
    void CheckAll();

    /// A rule of a whole subject, which reports its faults by itself.
    void AddRule(std::function<void(Assets&)> rule) { rules.push_back(std::move(rule)); }

    const TypeRegistry& Types() const { return types; }

private:
    friend class AssetReader;
    friend struct AssetFile;

    /// An asset, and where in its memory the known type begins.
    struct Made
    {
        std::shared_ptr<Asset> Object;
        const TypeInfo* Type = nullptr;
        void* Start = nullptr;
    };

    struct Kept : Made
    {
        AssetFault Place; // for rules that know no better one
    };

    /// Something to look at when everything has been read; gives what is wrong, or an empty text.
    struct Promise
    {
        AssetFault Place;
        std::function<std::string()> Check;
    };

    struct Maker
    {
        std::function<std::shared_ptr<void>(const std::string& name)> Make;
        std::unordered_map<std::string, std::shared_ptr<void>> Made;
    };

    using Decode = std::function<Made(std::string name, std::string content)>;

    struct Decoder
    {
        const TypeInfo* Type;
        Decode Function;
        bool IsCostly;
    };

    template <class T>
    static Decode Erase(std::function<std::shared_ptr<T>(std::string, std::string)> decode)
    {
        return [decode = std::move(decode)](std::string name, std::string content) {
            std::shared_ptr<T> made = decode(std::move(name), std::move(content));
            T* const start = made.get();
            return Made{std::move(made), &TypeOf<T>(), start};
        };
    }

    explicit Assets(const TypeRegistry& types);
    void AddMade(std::string path, Made made);
    void AddDecoder(std::string ending, const TypeInfo& type, Decode decode, bool isCostly);
    void AddFolder(const std::string& folder);
    void IndexFiles();
    std::vector<std::shared_ptr<AssetFile>> FilesAt(std::string_view path) const;
    const Decoder* DecoderOf(const AssetFile& file) const;
    bool IsReadable(const AssetFile& file) const;
    Task<> Prepare(std::string path);
    Task<> DecodeElsewhere(std::shared_ptr<AssetFile> file);

    const Made& Read(AssetFile& file);
    void ReadAuthored(AssetFile& file, std::string content);
    Made MakePart(AssetFile& file, const std::string& name, const TypeInfo& type);
    Made Make(const TypeInfo& type, const AssetFile& file, std::string name);
    void NotePlace(const Made& made, const AssetReader& reader);
    void CheckDoubles() const;
    void CheckTypeRules();
    static std::shared_ptr<void> FindMade(Maker& maker, const std::string& name);
    static std::shared_ptr<void> PartOf(const Made& made, const TypeInfo& type);
    [[noreturn]] void ThrowMissing(std::string_view path, const TypeInfo& type) const;

    const TypeRegistry& types;
    Assets* previous;
    std::vector<std::shared_ptr<AssetFile>> files;                                   // in alphabetical order
    std::unordered_map<std::string, std::vector<std::shared_ptr<AssetFile>>> byPath; // in small letters
    std::unordered_map<std::string, Decoder> decoders;
    std::unordered_map<const TypeInfo*, Maker> makers;
    std::vector<Kept> all; // in the order in which they were made
    std::vector<std::function<void(Assets&)>> rules;
    std::vector<Promise> promises;
    bool isChecking = false;
};

} // namespace Engine
