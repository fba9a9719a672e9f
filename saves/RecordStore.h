#pragma once

#include "engine/data/Json.h"
#include "saves/ISaveSource.h"

#include <vector>

namespace Durabel
{

class ISaveDataMigration;

/// Brings a described record to a save source and back: all of a save manager that needn't know the record's type.
class RecordStore
{
public:
    RecordStore(ISaveSource& source, const Engine::TypeInfo& type);

    /// The form of the record's text.
    Engine::Json SerializerSettings = DefaultSettings();

    /// In order. Those up to the version that saved, or beyond the one that runs, are skipped.
    std::vector<const ISaveDataMigration*> Migrations;

    /// Fills a fresh record with the newest state that can be read as a whole, or else with the newest that can be
    /// used; without any, it stays fresh.
    void Load(void* record);
    void Save(const void* record);

    /// See ISaveSource.
    Engine::Task<bool> Written(Engine::Token token) { return source.Written(std::move(token)); }

    /// Nothing can be saved any more after that.
    void DeleteAllSaves();

private:
    static Engine::Json DefaultSettings();

    enum class Condition
    {
        Useless,
        Damaged, // a part got lost
        FromLaterVersion,
        Whole
    };

    Condition Read(SaveObject object, void* record) const;
    void PreferBackup(void* record);
    bool Migrate(SaveObject& object) const;

    ISaveSource& source;
    IRecoverableSaveSource* const recoverable; // the same, or null
    const Engine::TypeInfo& type;
};

} // namespace Durabel
