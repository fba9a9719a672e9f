#pragma once

#include "engine/core/Log.h"
#include "saves/ISavable.h"
#include "saves/RecordStore.h"

#include <utility>
#include <vector>

namespace Durabel
{

/// Keeps the one record T, which several participants share, in step with a save source. T is described and starts as
/// what a new player has.
template <class T>
class BasePersistenceManager
{
public:
    explicit BasePersistenceManager(ISaveSource& source) : store(source, Engine::TypeOf<T>()) {}

    BasePersistenceManager(const BasePersistenceManager&) = delete;
    BasePersistenceManager& operator=(const BasePersistenceManager&) = delete;

    /// Participants load and save in the order of these calls.
    void Register(ISavable<T>& savable) { savables.push_back(&savable); }

    /// In order, before the first Load.
    void InitializeMigration(std::vector<const ISaveDataMigration*> migrations)
    {
        store.Migrations = std::move(migrations);
    }

    /// Always ends with a record: the newest that can be used, or a fresh one. Until then nobody can save, because the
    /// participants that wait for their turn would overrule it.
    void Load()
    {
        isLoaded = false;
        saveData = T();
        store.Load(&saveData);
        for (ISavable<T>* savable : savables)
            savable->Load(saveData);
        isLoaded = true;
    }

    /// Refused before the end of a Load, which would replace the player's progress by nothing.
    void Save()
    {
        isBehind = true;
        if (!isLoaded)
            return Engine::Log::Warning("Skip a save. Save method must be called after Load to prevent progress loss.");
        for (ISavable<T>* savable : savables)
            savable->Save(saveData);
        store.Save(&saveData);
        isBehind = false;
    }

    /// Ends once what Save was last called for, or a newer state, is on the disk, with true, or with false when that
    /// has failed: then save again. For what others may forget only afterwards, a paid order for one.
    Engine::Task<bool> Written(Engine::Token token)
    {
        if (isBehind) return false;
        return store.Written(std::move(token));
    }

    bool IsLoaded() const { return isLoaded; }

protected:
    ~BasePersistenceManager() = default;

    /// Nothing can be saved any more after that, and nobody is asked for it.
    void DeleteAll()
    {
        savables.clear();
        store.DeleteAllSaves();
    }

    RecordStore store;

private:
    std::vector<ISavable<T>*> savables;
    T saveData;
    bool isLoaded = false;
    bool isBehind = false; // the last Save has failed here
};

} // namespace Durabel
