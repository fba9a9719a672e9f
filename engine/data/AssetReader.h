#pragma once

#include "engine/data/Assets.h"
#include "engine/data/AuthoredBinding.h"
#include "engine/data/JsonReader.h"

namespace Engine
{

/// Reads one of our own files. Beyond what documents from outside can say, they refer to assets by path or make them in
/// place, refer to objects, and bind members. A faulty value is reported with its place, keeps what it was, and the
/// rest is read.
class AssetReader : public JsonReader
{
public:
    AssetReader(Engine::Assets& assets, AssetFile& file);

    Engine::Assets& Assets() const { return assets; }

    /// The place of the value that is being read; the message is empty.
    AssetFault Here() const;

    /// Names the part of the file that `read` reads, for the faults in it: "Offers/Row, PriceBinder".
    template <class Function>
    void InPart(std::string name, Function read)
    {
        const std::string outer = std::exchange(part, std::move(name));
        Try(read);
        part = outer;
    }

    /// The class of the asset that the whole file is: its "$type", or else the given one.
    const TypeInfo& TypeOfFile(const JsonValue& root, std::string_view otherwise);

    /// Reads a component's fields. Members that the file binds keep their values and are added to `bindings`.
    void ReadComponent(const JsonValue& from, const TypeInfo& type, void* to, std::vector<AuthoredBinding>& bindings);

    /// What can only be told when all files have been read: `check` gives what is wrong with the present value, or an
    /// empty text. Without effect in the running game.
    void CheckLater(std::function<std::string()> check);

    /// The path that a misspelt one resembles; empty when there is such a file, or none of a similar name.
    std::string SuggestAsset(std::string_view path) const;

    /// Finds what a Ref member of the given type refers to; null when there is nothing. Set by whoever reads a tree of
    /// objects.
    std::function<Living*(std::string_view path, const TypeInfo& type)> FindObject;

    /// Reads values of types that only a tree of objects understands, such as authored events. False leaves the value
    /// to the usual rules.
    std::function<bool(const JsonValue& from, const TypeInfo& type, void* to)> ReadSpecial;

protected:
    bool ReadOtherwise(const JsonValue& from, const TypeInfo& type, void* to) override;
    void ReadPointer(const JsonValue& from, const TypeInfo& type, void* to) override;
    void ReadReference(const JsonValue& from, const TypeInfo& type, void* to) override;
    void Report(const JsonError& fault) override;

private:
    bool ReadNamedColor(const JsonValue& from, Color& to) const;
    void CheckNames(const JsonValue& from, const TypeInfo& type);
    std::shared_ptr<void> FindAsset(std::string_view path, const TypeInfo& type);
    std::shared_ptr<void> MakeAsset(const JsonValue& from, const TypeInfo& type);

    Engine::Assets& assets;
    AssetFile& file;
    std::string part;
    std::vector<AuthoredBinding>* bindings = nullptr;
    const JsonStep* component = nullptr; // the last step before the component's own members
};

/// Whether a text names something of a view model: "{Price}", but not "{0}", which is a pattern.
bool IsBinding(std::string_view text);

} // namespace Engine
