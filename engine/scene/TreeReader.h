#pragma once

#include "engine/data/AssetReader.h"
#include "engine/scene/TemplateFile.h"

#include <boost/json/fwd.hpp>
#include <string>
#include <string_view>
#include <unordered_map>

namespace Engine
{

class AuthoredBindings;
class AuthoredEvent;
struct AuthoredStep;

/// Makes the tree that a template or scene describes. It goes through the file twice: first all objects and components
/// come into being, then their members are read, which may refer to what stands further down.
class TreeReader
{
public:
    TreeReader(AssetReader& reader, TemplateFile& file);
    ~TreeReader();

    void Read(const JsonValue& from);

    /// For people: "Turret/Barrel, MeshRenderer".
    static std::string PlaceOf(const SceneObject& object, const SceneObject& top, const Component* component = nullptr);

    /// A key such as "Turret/Barrel/BoxCollider hull": the word says something about the object on the path.
    struct Key
    {
        std::string_view Path, Word, Label;
    };

    static Key Split(std::string_view key);

private:
    using Members = boost::json::object;

    enum class Step
    {
        MakeObjects, // the only one that reports a path to nowhere
        MakeComponents,
        Fill
    };

    template <class Visit>
    void EachMember(const Members& from, SceneObject& object, Visit visit);

    SceneObject& Begin(const Members& from);
    SceneObject& CopyTemplate(const std::string& path);
    void Make(const Members& from, SceneObject& object);
    void MakeChildren(const JsonValue& from, SceneObject& parent);
    void MakeComponent(const Key& key, SceneObject& object);
    const TypeInfo& FindComponentType(std::string_view name) const;
    Component* FindComponent(const SceneObject& object, const Key& key) const;

    void Fill(const Members& from, SceneObject& object);
    void FillWord(std::string_view word, const JsonValue& from, SceneObject& object);
    void FillActive(const JsonValue& from, SceneObject& object);
    AuthoredBindings& BindingsOf(SceneObject& object) const;
    void FillChildren(const JsonValue& from);
    void FillComponent(const JsonValue& from, Component& component);
    void KeepBindings(const JsonValue& from, Component& component, const std::vector<AuthoredBinding>& bound);

    Living* FindTarget(std::string_view path) const;
    Living* FindTarget(std::string_view path, const TypeInfo& type) const;
    bool ReadEvent(const JsonValue& from, AuthoredEvent& event);
    AuthoredStep ReadStep(const JsonValue& from);
    static std::string_view SuggestAction(std::string_view name, const TypeInfo& type);

    template <class T>
    T ReadValue(const JsonValue& from)
    {
        T value{};
        reader.Read(from, TypeOf<T>(), &value);
        return value;
    }

    AssetReader& reader;
    TemplateFile& file;
    Step step = Step::MakeObjects;
    std::unordered_map<const JsonValue*, SceneObject*> children; // by what describes them
    Component* current = nullptr;                                // whose members are being read
    decltype(AssetReader::FindObject) outerFindObject;           // of the file in which this one stands in place
    decltype(AssetReader::ReadSpecial) outerReadSpecial;
};

} // namespace Engine
