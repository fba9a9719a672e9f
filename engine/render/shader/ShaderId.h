#pragma once

#include <string>
#include <string_view>

namespace Engine
{

/// The name of a shader value as a number. Make it once and keep it:
///
///     static const ShaderId baseColor("_BaseColor");
class ShaderId
{
public:
    ShaderId() = default;
    explicit ShaderId(std::string_view name);

    const std::string& Name() const;

    /// Small and dense, for tables; 0 is no name.
    int Number() const { return number; }

    bool operator==(const ShaderId&) const = default;

private:
    int number = 0;
};

} // namespace Engine
