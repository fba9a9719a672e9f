/*
 * Takes a binding's text apart from left to right. Plain characters gather in words until a path
 * in braces follows; they then become the Before of that part, or After when the text ends.
 */
#include "engine/ui/binding/BindingExpression.h"

#include "engine/core/Text.h"

#include <cctype>
#include <ranges>
#include <utility>

namespace Engine
{

namespace
{

std::vector<std::string> Split(std::string_view text, char separator)
{
    std::vector<std::string> pieces;
    for (const auto piece : std::views::split(text, separator))
        pieces.emplace_back(Trim(std::string_view(piece)));
    return pieces;
}

BindingExpression::Part ReadPart(std::string_view inside)
{
    BindingExpression::Part part{.Operators = Split(inside, '|')};
    // In "!Status.IsReady | Compact" the first piece is the path, and what remains are the
    // operators.
    const std::string path = std::move(part.Operators.front());
    part.Operators.erase(part.Operators.begin());
    part.IsNegated = path.starts_with('!');
    // IsNegated counts as 1 here and so skips the exclamation mark.
    part.Path = Split(std::string_view(path).substr(part.IsNegated), '.');
    return part;
}

} // namespace

BindingExpression BindingExpression::Parse(std::string_view text)
{
    BindingExpression expression;
    std::string words;
    while (!text.empty())
    {
        const std::size_t close = text.starts_with('{') ? text.find('}') : text.npos;
        const bool isBrace = text.starts_with("{{") || text.starts_with("}}"); // doubled, it stands for itself
        // Empty braces stay words, since splitting nothing gives no piece that ReadPart could take
        // as the path. The digit is tested last, when a closing brace is known to exist and
        // text[1] can be read.
        if (isBrace || close == text.npos || close == 1 || std::isdigit(static_cast<unsigned char>(text[1])))
        {
            words += text.front();
            text.remove_prefix(isBrace ? 2 : 1);
            continue;
        }
        expression.Parts.push_back(ReadPart(text.substr(1, close - 1)));
        expression.Parts.back().Before = std::exchange(words, {});
        text.remove_prefix(close + 1);
    }
    expression.After = words;
    return expression;
}

} // namespace Engine
