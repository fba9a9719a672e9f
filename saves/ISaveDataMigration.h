#pragma once

#include <string>
#include <string_view>

namespace Durabel
{

/// Brings the text of a record, written by an older program, up to a version.
class ISaveDataMigration
{
public:
    virtual ~ISaveDataMigration() = default;

    /// For the log, with dots.
    virtual std::string_view Name() const = 0;

    /// "1.0.3"
    virtual std::string_view MigrateToVersion() const = 0;

    /// The changed text, or the same one when there is nothing to do. Throws when it can't be read.
    virtual std::string Migrate(const std::string& data) const = 0;
};

} // namespace Durabel
