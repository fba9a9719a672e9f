/*
 * Follows one currency through the log and compares it with the inventory.
 */
#include "game/rehearsal/soak/Purse.h"

#include "game/common/WireboxProvider.h"
#include "game/core/inventory/InventoryStorage.h"

#include <cstdio>
#include <fmt/format.h>

namespace KV
{

// fmt fills in only the event; each %d stays for sscanf in Hear.
Purse::Purse(ItemType item, const char* event)
    : item(item), format(fmt::format("<color=blue>[Analytics]</color> <b>{}</b>. Before: %d, Delta: %d", event))
{}

bool Purse::Hear(const std::string& text)
{
    int before = 0, delta = 0;
    if (std::sscanf(text.c_str(), format.c_str(), &before, &delta) != 2) return true;
    const bool isRight = !content || *content == before;
    // Taken over even after a mismatch, so one gap is reported once: 100 and -30 give 70.
    content = before + delta;
    return isRight;
}

bool Purse::IsRight() const
{
    return !content || WireboxProvider::Resolve<InventoryStorage>()->GetItemData(item).Quantity.Value() == *content;
}

} // namespace KV
