#pragma once

#include "game/core/save/migrations/TreeMigration.h"

namespace KV
{

/// Who had only finished levels when vehicles and upgrades came begins anew, with a little to start from.
class Migration_1_0_3 : public TreeMigration
{
public:
    std::string_view Name() const override { return "KV.Skarnhold.Persistence.Migrations.Migration_1_0_3"; }

    std::string_view MigrateToVersion() const override { return "1.0.3"; }

protected:
    bool Change(boost::json::object& record) const override;
};

} // namespace KV
