/*
 * Hands the savables and migrations to the base manager and decides when a save goes through: at
 * once, or, while a SavedChange is open, as a mark that its destructor acts on.
 */
#include "game/core/save/PersistenceManager.h"

#include "engine/data/TypeOf.h"
#include "engine/host/Application.h"
#include "game/core/save/SavedChange.h"

template class Durabel::BasePersistenceManager<KV::SaveData>;

namespace KV
{

PersistenceManager::PersistenceManager(Durabel::ISaveSource& source, Engine::All<ISavable> savableObjects,
                                       Engine::All<Durabel::ISaveDataMigration> migrations)
    : BasePersistenceManager(source)
{
    // Members with their initial value aren't written, so changing a default in SaveData also
    // changes what existing saves mean.
    store.SerializerSettings.LeavesOut = Engine::Json::Leaves::Initial;
    for (ISavable& savable : savableObjects)
        Register(savable);
    std::vector<const Durabel::ISaveDataMigration*> steps;
    for (const Durabel::ISaveDataMigration& migration : migrations)
        steps.push_back(&migration);
    InitializeMigration(std::move(steps));
}

void PersistenceManager::Save()
{
    if (change)
        change->isWanted = true;
    else
        BasePersistenceManager::Save();
}

void PersistenceManager::OnApplicationFocus(bool hasFocus)
{
    // Focus can be lost before loading is done, when there is no loaded progress to write.
    if (!hasFocus && IsLoaded()) Save();
}

void PersistenceManager::DeleteAllSaves()
{
    DeleteAll();
    Engine::Application::Current().Quit();
}

} // namespace KV
