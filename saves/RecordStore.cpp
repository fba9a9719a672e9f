/*
 * Turns a record into versioned JSON text and back, knowing its type only through TypeInfo. A load
 * migrates the text, parses it, fills the record and rates the result as a Condition, which
 * decides whether the backup is asked and whether the main file is distrusted. Saving has no such
 * steps: it writes the whole record under the running version.
 */
#include "saves/RecordStore.h"

#include "engine/core/DateTime.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/data/JsonReader.h"
#include "engine/data/Values.h"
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

// The cast gives null for a source without backups. Load then makes do with the one state it gets,
// and DeleteAllSaves does nothing.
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
    if (!object) return;
    Condition condition = Read(std::move(*object), record);
    // The condition stays Damaged even when the backup takes over, so that the damaged file is
    // still distrusted below.
    if (condition == Condition::Damaged && recoverable) PreferBackup(record);
    if (condition == Condition::Useless && recoverable && (object = recoverable->RecoverFromBackup()))
        condition = Read(std::move(*object), record);
    if (condition == Condition::Useless) Log::Error("Unable to load a save object, create the new one.");
    // The next save would write down for good what got lost here, or what only a later version knows.
    if (condition != Condition::Whole && recoverable) recoverable->Distrust();
}

/// Costs the last change, and not whatever stood in the damaged part.
void RecordStore::PreferBackup(void* record)
{
    // Read into a record of its own, so that a backup with faults leaves the caller's record as it
    // was. Only a Whole one is preferred: a backup from a later version is turned down, too.
    std::optional<SaveObject> object = recoverable->LoadBackup();
    const TypeInfo::Owned older = type.New();
    if (!object || Read(std::move(*object), older.get()) != Condition::Whole) return;
    Log::Warning("A part of the newest state can't be read: the one before takes its place.");
    CopyValue(type, older.get(), record);
}

RecordStore::Condition RecordStore::Read(SaveObject object, void* record) const
{
    if (object.Data.empty()) return Condition::Useless;
    // Other versions may have had members that this one lacks. In a save of its own, one is a damaged name.
    Json settings = SerializerSettings;
    // Must come before Migrate, which raises the version. A save of 1.0.2 that is migrated to
    // 1.0.3 on build 1.0.3 would otherwise pass for the build's own, and its leftover members
    // would count as faults.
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
        return Condition::Useless;
    }

    // Faults of single members are collected here while the reading goes on; what is thrown
    // instead makes the whole state useless.
    std::vector<JsonError> faults;
    try
    {
        if (!tree.is_object()) throw InvalidDataError("Expected an object.");
        JsonReader(settings, object.Data, &faults).Read(tree, type, record);
    }
    catch (const Error& error)
    {
        Log::Error(fmt::format("Unable to load a save object. ({})", error.Sentence()));
        return Condition::Useless;
    }
    for (const JsonError& fault : faults)
        Log::Error(fmt::format("Save load error at path '{}': {}", fault.Path(), fault.Message()));

    if (!isWhole || !faults.empty()) return Condition::Damaged;
    const std::optional<SaveVersion> build = SaveVersion::Parse(Application::Current().Version());
    // A save of 1.2.0 on build 1.1.0 is from a later version. A save version that can't be parsed
    // is an empty optional, which compares as less than any build, and so counts as Whole.
    return build && SaveVersion::Parse(object.Version) > build ? Condition::FromLaterVersion : Condition::Whole;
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
            // With a save of 1.0.1 on build 1.0.4, a migration to 1.0.1 is passed over, one to
            // 1.0.3 runs, and one to 1.0.5 is skipped with a note in the log. An unreadable
            // version throws and counts as a failed migration.
            if (ReadVersion(object.Version) >= ReadVersion(target)) continue;
            if (buildVersion && ReadVersion(target) > *buildVersion)
            {
                Log::Info(
                    fmt::format("Migration {} -> {} skipped: the build version is {}", object.Version, target, build));
                continue;
            }
            // When this throws, neither text nor version has changed, and the next migration gets
            // the same text.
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
    // The version is the build's, whatever the loaded save had, so the next load passes over the
    // migrations up to it.
    source.Save({.Data = WriteJson(SerializerSettings, type, record),
                 .Version = Application::Current().Version(),
                 .Date = FormatTime("MM/dd/yyyy HH:mm:ss", ToLocal(UtcNow()))});
}

void RecordStore::DeleteAllSaves()
{
    if (recoverable) recoverable->DeleteAllSaves();
}

} // namespace Durabel
