/*
 * Declares the step to version 1.0.7, which supplies only its names and Change(); parsing and
 * writing come from the inherited Migrate().
 */
#pragma once

#include "game/core/save/migrations/TreeMigration.h"

namespace KV
{

/// Names that nobody had chosen go.
class Migration_1_0_7 : public TreeMigration
{
public:
    std::string_view Name() const override { return "KV.Skarnhold.Persistence.Migrations.Migration_1_0_7"; }

    std::string_view MigrateToVersion() const override { return "1.0.7"; }

protected:
    bool Change(boost::json::object& record) const override;
};

} // namespace KV
