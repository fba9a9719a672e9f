#pragma once

#include "engine/data/Asset.h"

#include <optional>
#include <string>
#include <vector>

namespace Engine
{

/// The names of the layers, from layer 0 up: the asset "Configs/Layers". Files call layers by these names.
class Layers : public Asset
{
public:
    std::vector<std::string> Names;

    std::optional<int> Find(std::string_view name) const;

    /// The number of a layer that a file names. Throws an Error that says what is wrong.
    static int Read(const JsonValue& from);

private:
    BOOST_DESCRIBE_CLASS(Layers, (Asset), (Names), (), ())
};

} // namespace Engine
