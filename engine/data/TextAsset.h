#pragma once

#include "engine/data/Asset.h"

namespace Engine
{

/// A text that comes with the program as it stands, from a .txt file.
class TextAsset : public Asset
{
public:
    TextAsset() = default;

    explicit TextAsset(std::string text) : Text(std::move(text)) {}

    std::string Text;

private:
    BOOST_DESCRIBE_CLASS(TextAsset, (Asset), (Text), (), ())
};

} // namespace Engine
