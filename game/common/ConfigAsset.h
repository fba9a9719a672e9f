#pragma once

#include "engine/data/Asset.h"
#include "engine/data/TypeOf.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// A configuration that saves, documents and analytics name by its id.
class ConfigAsset : public Asset
{
public:
    using Asset::Asset;

    const std::string& Id() const { return id; }

    void SetId(std::string value) { id = std::move(value); }

private:
    std::string id;
    BOOST_DESCRIBE_CLASS(ConfigAsset, (Asset), (), (), (id))
};

} // namespace KV
