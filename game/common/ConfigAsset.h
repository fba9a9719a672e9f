#pragma once

#include "engine/data/Asset.h"
#include "engine/data/Marks.h"
#include "game/common/UsingEngine.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace KV
{

/// Base of all configurations that saves, servers or other configurations name: vehicles, projectiles, levels, avatars.
class ConfigAsset : public Asset
{
public:
    using Asset::Asset;

    /// The asset's own name, where none was authored.
    const std::string& Id() const { return id.empty() ? Name() : id; }

    void SetId(std::string value) { id = std::move(value); }

private:
    std::string id;

    BOOST_DESCRIBE_CLASS(ConfigAsset, (Asset), (), (), (id))
};

/// Base of the catalogues: a list of configurations in authored order.
template <class T>
class ConfigsAsset : public Asset
{
public:
    using List = std::vector<std::shared_ptr<T>>;

    List Configs;

    /// Whether all entries are there.
    static bool ValidateConfigs(const List& configs)
    {
        return std::ranges::all_of(configs, [](const auto& config) { return config != nullptr; });
    }

private:
    BOOST_DESCRIBE_CLASS(ConfigsAsset, (Asset), (Configs), (), ())
};

} // namespace KV
