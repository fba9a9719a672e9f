#pragma once

#include "engine/inject/All.h"
#include "game/core/events/IApplicationFocusable.h"
#include "game/core/save/SaveData.h"
#include "saves/BasePersistenceManager.h"

extern template class Durabel::BasePersistenceManager<KV::SaveData>;

namespace KV
{

class SavedChange;

/// Loads and saves the player's progress. Services that change saved state say so with a SavedChange, or call Save()
/// afterwards: it costs little, and the disk comes later.
///
/// It knows all savables from the start, so none of them can take it in its constructor.
class PersistenceManager : public Durabel::BasePersistenceManager<SaveData>, public IApplicationFocusable
{
public:
    PersistenceManager(Durabel::ISaveSource& source, Engine::All<ISavable> savableObjects,
                       Engine::All<Durabel::ISaveDataMigration> migrations);

    /// Inside a SavedChange this waits for its end, or a price would reach the disk without what it has paid for.
    void Save();

    /// Whoever turns away may never come back.
    void OnApplicationFocus(bool hasFocus) override;

    /// Deletes all progress and ends the program. Nothing that is still said to be saved reaches the disk.
    void DeleteAllSaves();

private:
    friend class SavedChange;

    SavedChange* change = nullptr; // the outermost of those that are open
};

} // namespace KV
