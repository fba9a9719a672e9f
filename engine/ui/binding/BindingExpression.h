#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Engine
{

/// The text of a binding, taken apart: "{OwnedCount} / {TotalCount}", "{!Status.IsReady}", "{Price | Compact}".
struct BindingExpression
{
    struct Part
    {
        std::string Before; // plain text in front of it
        bool IsNegated = false;
        std::vector<std::string> Path;
        std::vector<std::string> Operators; // classes, in the order in which they apply

        bool operator==(const Part&) const = default;
    };

    std::vector<Part> Parts;
    std::string After;

    /// A text without any path gives no parts. "{0}" and the like are placeholders of patterns, not paths.
    static BindingExpression Parse(std::string_view text);

    /// One path and no words: the value keeps its type.
    bool IsPlain() const { return Parts.size() == 1 && Parts.front().Before.empty() && After.empty(); }
};

} // namespace Engine
