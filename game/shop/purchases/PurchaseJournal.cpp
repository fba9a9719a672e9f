/*
 * Remembers which product each transaction brought, which products are owned and how many cents
 * were spent, and copies all three to and from the save data. Consumables are charged by
 * RecordTransaction and lasting products by RecordOwnership, so a lasting order that passes
 * through both is counted once.
 */
#include "game/shop/purchases/PurchaseJournal.h"

#include <limits>

namespace KV
{

bool PurchaseJournal::Contains(std::string_view transactionId, std::string_view productId) const
{
    // An unknown transaction makes both this and HasConflictingTransaction false, so a false here
    // alone doesn't tell a new order from a conflicting one.
    const std::string* granted = transactions.Find(transactionId);
    return granted && *granted == productId;
}

bool PurchaseJournal::HasConflictingTransaction(std::string_view transactionId, std::string_view productId) const
{
    const std::string* granted = transactions.Find(transactionId);
    return granted && *granted != productId;
}

void PurchaseJournal::RecordTransaction(const std::string& transactionId, const IapProductConfig& product)
{
    transactions[transactionId] = product.Id();
    if (product.Kind == IapProductKind::Consumable) AddSpent(product);
}

void PurchaseJournal::RecordOwnership(const IapProductConfig& product)
{
    // A product that is restored again is already in the set and adds nothing to the sum.
    if (ownedProducts.Add(std::string(product.Id()))) AddSpent(product);
}

void PurchaseJournal::AddSpent(const IapProductConfig& product)
{
    // Added in 64 bits and capped: 2147483600 plus 499 is stored as 2147483647 instead of
    // overflowing.
    spentCents = static_cast<int>(std::min<std::int64_t>(std::int64_t(spentCents) + product.FallbackPriceCents(),
                                                         std::numeric_limits<int>::max()));
}

void PurchaseJournal::Load(const SaveData& data)
{
    transactions = data.Purchases.Transactions;
    ownedProducts = {};
    for (const std::string& product : data.Purchases.OwnedProducts)
        ownedProducts.Add(product);
    spentCents = data.Purchases.SpentCents;
}

void PurchaseJournal::Save(SaveData& data)
{
    data.Purchases.Transactions = transactions;
    data.Purchases.OwnedProducts.assign(ownedProducts.begin(), ownedProducts.end());
    data.Purchases.SpentCents = spentCents;
}

} // namespace KV
