#pragma once

#include "engine/core/OrderedSet.h"
#include "game/core/purchases/IapProductsConfig.h"
#include "game/core/save/SaveData.h"

namespace KV
{

/// What money has bought: which orders were granted, so that none is granted twice, and which lasting products the
/// player owns. Products are named by our ids.
class PurchaseJournal : public ISavable
{
public:
    /// The order is here with this very product.
    bool Contains(std::string_view transactionId, std::string_view productId) const;

    /// The order is here with another product.
    bool HasConflictingTransaction(std::string_view transactionId, std::string_view productId) const;

    bool IsOwned(std::string_view productId) const { return ownedProducts.Contains(productId); }

    /// The price of a consumable counts as spent with each order, that of a lasting product once it is owned.
    void RecordTransaction(const std::string& transactionId, const IapProductConfig& product);
    void RecordOwnership(const IapProductConfig& product);

    /// All that was ever spent, by our own prices.
    int SpentCents() const { return spentCents; }

    const OrderedMap<std::string, std::string>& Transactions() const { return transactions; }

    void Load(const SaveData& data) override;
    void Save(SaveData& data) override;

private:
    void AddSpent(const IapProductConfig& product);

    OrderedMap<std::string, std::string> transactions;
    OrderedSet<std::string> ownedProducts;
    int spentCents = 0;
};

} // namespace KV
