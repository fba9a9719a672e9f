#include "game/core/save/PersistenceManager.h"

#include "engine/data/TypeOf.h"
#include "engine/host/Application.h"
#include "game/core/save/SavedChange.h"

#include <algorithm>

template class Durabel::BasePersistenceManager<KV::SaveData>;

namespace KV
{

PersistenceManager::PersistenceManager(Durabel::ISaveSource& source, Engine::All<ISavable> savableObjects,
                                       Engine::All<Durabel::ISaveDataMigration> migrations)
    : BasePersistenceManager(source)
{
    store.SerializerSettings.LeavesOut = Engine::Json::Leaves::Initial;
    for (ISavable& savable : savableObjects)
        Register(savable);
    std::vector<const Durabel::ISaveDataMigration*> steps;
    for (const Durabel::ISaveDataMigration& migration : migrations)
        steps.push_back(&migration);
    InitializeMigration(std::move(steps));
}

/// The store has forgotten the orders that were granted last. A damaged number would be paid twice: orders count only
/// when none of the older ones is missing beside them.
void PersistenceManager::Rescue(const SaveData& damaged, SaveData& older)
{
    PurchasesSaveData& purchases = older.Purchases;
    const auto& granted = damaged.Purchases.Transactions;
    if (!std::ranges::all_of(purchases.Transactions, [&](const auto& old) { return granted.Contains(old.first); }))
        return;
    for (const auto& [transaction, product] : granted)
        if (!purchases.Transactions.Contains(transaction)) purchases.LostTransactions.Add(transaction, product);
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
    if (!hasFocus && IsLoaded()) Save();
}

void PersistenceManager::DeleteAllSaves()
{
    DeleteAll();
    Engine::Application::Current().Quit();
}

} // namespace KV
