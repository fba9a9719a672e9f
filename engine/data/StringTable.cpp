/*
 * Checks the game's texts against the tables that Assets finds. FindTextFault looks one reference
 * up in the first configured language alone, while CheckTranslations holds the tables of each
 * language against those of every other one, in both directions, so a gap shows up whichever side
 * has it. CompareTables does the work for one table and one other language. Without a list of
 * languages both public functions report nothing.
 */
#include "engine/data/StringTable.h"

#include "engine/data/Assets.h"

#include <fmt/format.h>
#include <set>

namespace Engine
{

namespace
{

std::string TablePath(const Locale& locale, std::string_view table)
{
    return fmt::format("Localization/{}/{}", locale.Code, table);
}

/// The names of the placeholders: "{0}", "{0:00}" and "{0|one|many}" are the same.
std::set<std::string_view> Placeholders(std::string_view pattern)
{
    // The views point into `pattern`, which must outlive the set.
    std::set<std::string_view> names;
    for (std::size_t at = pattern.find('{'); at != std::string_view::npos; at = pattern.find('{', at + 1))
    {
        const std::string_view rest = pattern.substr(at + 1);
        // A doubled brace begins no placeholder, so its second half is stepped over: "{{0}}"
        // yields no name, while "{0:00}" yields "0".
        if (rest.starts_with('{'))
            at++;
        else
            names.insert(rest.substr(0, rest.find_first_of("}:|")));
    }
    return names;
}

/// What `table` has and the same table of another language lacks or says otherwise.
void CompareTables(Assets& assets, const StringTable& table, const Locale& otherLocale)
{
    const auto other = assets.Find<StringTable>(TablePath(otherLocale, table.Name()));
    // Without the other table each entry counts as missing, so an absent table gives one report
    // per entry.
    for (const auto& [entry, text] : table.Entries)
    {
        const std::string* translated = other ? other->Entries.Find(entry) : nullptr;
        if (!translated)
            assets.ReportAt(table, entry, fmt::format("\"{}\" is missing in {}", entry, otherLocale.Name));
        else if (Placeholders(text) != Placeholders(*translated))
            assets.ReportAt(table, entry, fmt::format("\"{}\" has other placeholders in {}", entry, otherLocale.Name));
    }
}

} // namespace

std::string FindTextFault(Assets& assets, const LocalizedString& text)
{
    const auto config = assets.Find<LocalesConfig>(LocalesConfig::Path);
    if (!config || config->Locales.empty() || text.IsEmpty()) return {};
    const auto table = assets.Find<StringTable>(TablePath(config->Locales.front(), text.Table));
    // A table that can't be found is the same fault as a missing entry.
    return table && table->Entries.Contains(text.Entry) ? "" : fmt::format("There is no text {}", text.Reference());
}

void CheckTranslations(Assets& assets)
{
    const auto config = assets.Find<LocalesConfig>(LocalesConfig::Path);
    if (!config) return;
    for (const Locale& locale : config->Locales)
        for (const std::string& path : assets.Paths("Localization/" + locale.Code))
            if (const auto table = assets.Find<StringTable>(path))
                for (const Locale& other : config->Locales)
                    if (other != locale) CompareTables(assets, *table, other);
}

} // namespace Engine
