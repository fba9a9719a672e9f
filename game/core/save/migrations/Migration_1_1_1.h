#pragma once

#include "game/core/save/migrations/TreeMigration.h"

#include <functional>
#include <optional>

namespace KV
{

/// Names that the game had made up are told from chosen ones, and what the player has spent so far is added up.
class Migration_1_1_1 : public TreeMigration
{
public:
    struct Product
    {
        bool IsConsumable = false;
        int FallbackCents = 0;
    };

    /// Finds a product of the catalogue by its identifier.
    using FindProduct = std::function<std::optional<Product>(std::string_view id)>;

    explicit Migration_1_1_1(FindProduct findProduct) : findProduct(std::move(findProduct)) {}

    std::string_view Name() const override { return "KV.Skarnhold.Persistence.Migrations.Migration_1_1_1"; }

    std::string_view MigrateToVersion() const override { return "1.1.1"; }

protected:
    bool Change(boost::json::object& record) const override;

private:
    bool MigrateSpent(boost::json::object& record) const;

    FindProduct findProduct;
};

} // namespace KV
