/*
 * Looks up texts by locale, table and entry, and fills their placeholders for the selected
 * language. A new object puts itself into `current` and keeps the one before it, and
 * LocalizedString::ToText gets there through the static Find. ToText fetches the pattern first and
 * turns arguments into values only as placeholders ask for them, which leads back into ToText when
 * an argument is itself localized.
 */
#include "engine/data/Localization.h"

#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/data/Assets.h"
#include "engine/data/StringTable.h"

#include <algorithm>
#include <deque>
#include <fmt/format.h>

namespace Engine
{

namespace
{

Localization* current = nullptr;

} // namespace

Localization* Localization::Find()
{
    return current;
}

Localization::Localization(std::vector<Locale> locales)
    : previous(std::exchange(current, this)), locales(std::move(locales))
{
    // The parameter of the same name is already moved from, so the check must read the member.
    // Default and Selected rely on a first locale.
    if (this->locales.empty()) throw ArgumentError("The game has no language.", "locales");
}

// The other constructor has finished before any table loads, so if a load throws, the destructor
// still runs and resets `current`.
Localization::Localization(Assets& assets) : Localization(assets.Load<LocalesConfig>(LocalesConfig::Path)->Locales)
{
    for (const Locale& locale : locales)
        for (const std::string& path : assets.Paths("Localization/" + locale.Code))
        {
            const auto table = assets.Load<StringTable>(path);
            AddTable(locale.Code, table->Name(), table->Entries);
        }
}

Localization::~Localization()
{
    // This fits objects that end in the reverse order of their making.
    current = previous;
}

void Localization::AddTable(std::string_view locale, std::string_view table, Texts texts)
{
    // A table of the same name is replaced whole, which ends the life of texts that Find pointed
    // to.
    tables[std::string(locale)][std::string(table)] = std::move(texts);
}

const Locale& Localization::Choose(std::initializer_list<std::string_view> codes) const
{
    for (const std::string_view code : codes)
    {
        // "de_DE.UTF-8" gives "de". The full code is tried before the bare language, and both
        // before the next code.
        const std::string_view language = code.substr(0, code.find_first_of("-_."));
        for (const std::string_view wanted : {code, language})
            if (const auto found = std::ranges::find(locales, wanted, &Locale::Code); found != locales.end())
                return *found;
    }
    return Default();
}

void Localization::Select(std::string_view code)
{
    const auto found = std::ranges::find(locales, code, &Locale::Code);
    const auto next = found == locales.end() ? 0 : static_cast<std::size_t>(found - locales.begin());
    if (next == selected) return;
    selected = next;
    // Raised after the switch, so that handlers calling ToText get the new language.
    Changed.Raise();
}

std::string Localization::ToText(const LocalizedString& text, TextGuard guard) const
{
    if (text.IsEmpty()) return {};
    const std::string* pattern = Find(text.Table, text.Entry);
    if (!pattern)
    {
        LogOnce(fmt::format("There is no text {} in {}.", text.Reference(), Selected().Name));
        return text.Entry;
    }
    if (pattern->find_first_of("{}") == std::string::npos) return *pattern;

    std::deque<PatternValue> values; // translated when asked for, and kept until the pattern is full
    // A deque leaves its elements in place as it grows; in a vector, pointers given out earlier
    // would dangle.
    const auto give = [&](const TextArgument& argument) { return &values.emplace_back(argument.ToValue(guard)); };
    const auto filled = TryFillPattern(*pattern, [&](std::string_view name) -> const PatternValue* {
        const std::optional<std::size_t> index = ParseNumber<std::size_t>(name);
        // With two arguments, {2} is out of range and falls through to a variable named "2".
        if (index && *index < text.Arguments.size()) return give(text.Arguments[*index]);
        for (const auto& [variable, value] : text.Variables)
            if (variable == name) return give(value);
        return nullptr;
    });
    if (!filled)
        LogOnce(fmt::format("The text {} in {} can't be filled: \"{}\"", text.Reference(), Selected().Name, *pattern));
    return filled.value_or(*pattern);
}

const std::string* Localization::Find(std::string_view table, std::string_view entry) const
{
    const auto locale = tables.find(Selected().Code);
    if (locale == tables.end()) return nullptr;
    const auto found = locale->second.find(table);
    return found == locale->second.end() ? nullptr : found->second.Find(entry);
}

void Localization::LogOnce(const std::string& fault) const
{
    if (logged.insert(fault).second) Log::Error(fault);
}

} // namespace Engine
