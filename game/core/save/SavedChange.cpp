/*
 * Joins nested changes into one save: inner ones pass their wish to the outermost, whose
 * destructor saves and then releases the deferrals.
 */
#include "game/core/save/SavedChange.h"

#include "game/core/save/PersistenceManager.h"

namespace KV
{

SavedChange::SavedChange(PersistenceManager& persistence, std::string_view failure)
    : persistence(persistence), failure(failure), outer(persistence.change ? persistence.change : this)
{
    persistence.change = outer;
}

SavedChange::~SavedChange()
{
    if (outer != this)
    {
        outer->isWanted |= hasChanged;
        return;
    }
    // Cleared before saving, or Save() would merely set isWanted again and write nothing.
    persistence.change = nullptr;
    try
    {
        if (hasChanged || isWanted) persistence.Save();
    }
    catch (...)
    {
        Engine::LogHandlerError(failure);
    }
    while (!deferrals.empty())
        deferrals.pop_back();
}

} // namespace KV
