#pragma once

#include "game/core/save/migrations/TreeMigration.h"

namespace KV
{

/// Components left the game: each is paid out in soft currency.
class Migration_1_2_0 : public TreeMigration
{
public:
    std::string_view Name() const override { return "KV.Skarnhold.Persistence.Migrations.Migration_1_2_0"; }

    std::string_view MigrateToVersion() const override { return "1.2.0"; }

protected:
    bool Change(boost::json::object& record) const override;
};

} // namespace KV
