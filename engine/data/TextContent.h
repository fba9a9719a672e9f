#pragma once

#include "engine/data/LocalizedString.h"

#include <string>

namespace Engine
{

/// What a text control shows: letters as they stand, or a text that follows the language. In files "@Table/Entry" names
/// one of these.
class TextContent
{
public:
    TextContent() = default;

    TextContent(std::string text) : plain(std::move(text)) {}

    TextContent(std::string_view text) : plain(text) {}

    TextContent(const char* text) : plain(text) {}

    TextContent(LocalizedString text) : localized(std::move(text)) {}

    /// Whether a file means an entry by it.
    static bool IsReference(std::string_view written) { return written.starts_with('@') && written.contains('/'); }

    /// In the language of the moment.
    std::string ToText() const;

    /// The same where tags are understood: what was put into it is guarded.
    std::string ToMarkup() const { return localized.IsEmpty() ? plain : localized.ToText(&Guard); }

    /// Stands for a "<" that begins no tag.
    static constexpr char PlainBracket = '\x0E';

    /// The text with nothing in it that could be a tag.
    static std::string Guard(std::string text);

    bool operator==(const TextContent&) const = default;

    static void Mark(Marks<TextContent>& marks);

private:
    std::string plain;
    LocalizedString localized;
};

} // namespace Engine
