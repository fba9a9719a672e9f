#pragma once

#include "saves/ISaveDataMigration.h"

#include <boost/json/fwd.hpp>

namespace KV
{

/// A migration that edits the record as a tree and never through its types, so it stays right when these change. What
/// has another shape than it expects is left as it is.
class TreeMigration : public Durabel::ISaveDataMigration
{
public:
    std::string Migrate(const std::string& data) const final;

protected:
    /// False when there was nothing to do. An error leaves the whole record unchanged.
    virtual bool Change(boost::json::object& record) const = 0;
};

} // namespace KV
