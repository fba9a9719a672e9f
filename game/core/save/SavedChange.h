#pragma once

#include "game/core/save/DeferredNotifications.h"

#include <concepts>
#include <string_view>
#include <vector>

namespace KV
{

class PersistenceManager;

/// Changes several stores as one. At its end the change is saved, then everybody is told, the last store first:
///
///     const SavedChange change(persistence, "Shop exchange was applied, but saving failed: {0}", inventory, vehicles);
///
/// When saving throws, that is logged in these words, the change stands, and everybody is told. One inside another, in
/// whatever service, leaves saving and telling to the outer one, and so does a plain Save(): a price can't reach the
/// disk without what it has paid for. It has ended before anybody is told, since listeners begin changes of their own.
///
/// It stands in plain functions only. A coroutine that waits inside one would keep the whole game from saving.
class [[nodiscard]] SavedChange
{
public:
    SavedChange(PersistenceManager& persistence, std::string_view failure);

    template <class... Stores>
        requires(requires(Stores& store) {
            { store.DeferNotifications() } -> std::same_as<NotificationDeferral>;
        } && ...)
    SavedChange(PersistenceManager& persistence, std::string_view failure, Stores&... stores)
        : SavedChange(persistence, failure)
    {
        (outer->deferrals.push_back(stores.DeferNotifications()), ...);
    }

    SavedChange(const SavedChange&) = delete;
    SavedChange& operator=(const SavedChange&) = delete;

    ~SavedChange();

    /// There was nothing to change, so there is nothing to save, unless somebody else has a reason.
    void LeaveUnsaved() { hasChanged = false; }

private:
    friend class PersistenceManager;

    PersistenceManager& persistence;
    std::string_view failure;
    SavedChange* outer; // this one, when it is the outermost
    bool hasChanged = true;
    bool isWanted = false;                       // by those inside this one
    std::vector<NotificationDeferral> deferrals; // of the outermost, for all
};

} // namespace KV
