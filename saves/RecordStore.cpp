#include "saves/RecordStore.h"

#include "engine/core/DateTime.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/data/JsonReader.h"
#include "engine/host/Application.h"
#include "saves/ISaveDataMigration.h"
#include "saves/SaveVersion.h"

#include <fmt/format.h>

using namespace Engine;

namespace Durabel
{

namespace
{

SaveVersion ReadVersion(std::string_view text)
{
    const std::optional<SaveVersion> version = SaveVersion::Parse(text);
    if (!version) throw InvalidDataError(fmt::format("\"{}\" isn't a version.", text));
    return *version;
}

} // namespace

RecordStore::RecordStore(ISaveSource& source, const TypeInfo& type)
    : source(source), recoverable(dynamic_cast<IRecoverableSaveSource*>(&source)), type(type)
{}

/// A faulty member costs no more than itself. What equals a fresh record is written all the same.
Json RecordStore::DefaultSettings()
{
    Json settings = Json::Save;
    settings.LeavesOut = Json::Leaves::Nothing;
    return settings;
}

void RecordStore::Load(void* record)
{
    std::optional<SaveObject> object = source.Load();
    if (!object || TryLoadSaveData(std::move(*object), record)) return;
    if (recoverable)
    {
        object = recoverable->RecoverFromBackup();
        if (object && TryLoadSaveData(std::move(*object), record)) return;
        if (object) recoverable->Distrust();
    }
    Log::Error("Unable to load a save object, create the new one.");
}

bool RecordStore::TryLoadSaveData(SaveObject object, void* record)
{
    if (object.Data.empty()) return false;
    // Other versions may have had members that this one lacks. In a save of its own, one is a damaged name.
    Json settings = SerializerSettings;
    settings.FailsOnUnknown = object.Version == Application::Current().Version();
    const bool isWhole = Migrate(object);

    JsonValue tree;
    try
    {
        tree = ParseTree(object.Data);
    }
    catch (const JsonError& error)
    {
        Log::Error(fmt::format("Save data is not valid JSON ({}).", error.Message()));
        return false;
    }

    std::vector<JsonError> faults;
    try
    {
        if (!tree.is_object()) throw InvalidDataError("Expected an object.");
        JsonReader(settings, object.Data, &faults).Read(tree, type, record);
    }
    catch (const Error& error)
    {
        Log::Error(fmt::format("Unable to load a save object. ({})", error.Sentence()));
        return false;
    }
    for (const JsonError& fault : faults)
        Log::Error(fmt::format("Save load error at path '{}': {}", fault.Path(), fault.Message()));

    // The next save would write down for good what got lost here, or what only a later version knows.
    const std::optional<SaveVersion> build = SaveVersion::Parse(Application::Current().Version());
    const bool isFromLater = build && SaveVersion::Parse(object.Version) > build;
    if (recoverable && !(isWhole && faults.empty() && !isFromLater)) recoverable->Distrust();
    return true;
}

/// False when one of the migrations failed. The text is then as the one before has left it.
bool RecordStore::Migrate(SaveObject& object) const
{
    const std::string build = Application::Current().Version();
    const std::optional<SaveVersion> buildVersion = SaveVersion::Parse(build);
    bool isWhole = true;
    for (const ISaveDataMigration* migration : Migrations)
        try
        {
            const std::string_view target = migration->MigrateToVersion();
            if (ReadVersion(object.Version) >= ReadVersion(target)) continue;
            if (buildVersion && ReadVersion(target) > *buildVersion)
            {
                Log::Info(
                    fmt::format("Migration {} -> {} skipped: the build version is {}", object.Version, target, build));
                continue;
            }
            object.Data = migration->Migrate(object.Data);
            Log::Info(fmt::format("Migration {} -> {} performed", object.Version, target));
            object.Version = target;
        }
        catch (const std::exception&)
        {
            isWhole = false;
            Log::Error(
                fmt::format("Migration error {}: {}", migration->Name(), DescribeError(std::current_exception())));
        }
    return isWhole;
}

void RecordStore::Save(const void* record)
{
    source.Save({.Data = WriteJson(SerializerSettings, type, record),
                 .Version = Application::Current().Version(),
                 .Date = FormatTime("MM/dd/yyyy HH:mm:ss", ToLocal(UtcNow()))});
}

void RecordStore::DeleteAllSaves()
{
    if (recoverable) recoverable->DeleteAllSaves();
}

} // namespace Durabel
