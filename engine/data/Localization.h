#pragma once

#include "engine/async/Task.h"
#include "engine/core/Event.h"
#include "engine/core/OrderedMap.h"
#include "engine/data/LocalizedString.h"

#include <map>
#include <set>

namespace Engine
{

/// A language that the game speaks.
struct Locale
{
    std::string Code; // "de"
    std::string Name; // as its speakers call it: "Deutsch"

    bool operator==(const Locale&) const = default;
    BOOST_DESCRIBE_CLASS(Locale, (), (Code, Name), (), ())
};

class Assets;

/// The texts of one subject in one language, by entry.
using Texts = OrderedMap<std::string, std::string>;

/// The string tables of all languages, and the language that is selected. One at a time: LocalizedString asks the one
/// that was made last.
class Localization
{
public:
    static Localization* Find();

    /// With all tables that lie among the assets.
    explicit Localization(Assets& assets);

    /// Without any yet. The first locale is the project's default.
    explicit Localization(std::vector<Locale> locales);
    ~Localization();
    Localization(const Localization&) = delete;
    Localization& operator=(const Localization&) = delete;

    void AddTable(std::string_view locale, std::string_view table, Texts texts);

    /// Done once texts can be shown.
    Task<> Initialization() const { return {}; }

    const std::vector<Locale>& Locales() const { return locales; }

    const Locale& Default() const { return locales.front(); }

    const Locale& Selected() const { return locales[selected]; }

    /// The first of these codes that is a locale of the game, else the default. "de-AT" finds "de".
    const Locale& Choose(std::initializer_list<std::string_view> codes) const;

    /// An unknown code selects the default. Raises Changed inside the call when the language differs.
    void Select(std::string_view code);

    Event<> Changed;

    /// A missing entry shows as its key and a bad pattern as it stands; both are logged once.
    std::string ToText(const LocalizedString& text, TextGuard guard = nullptr) const;

    /// In the selected language; null when there is no such entry.
    const std::string* Find(std::string_view table, std::string_view entry) const;

private:
    void LogOnce(const std::string& fault) const;

    Localization* previous;
    std::vector<Locale> locales;
    std::size_t selected = 0;
    std::map<std::string, std::map<std::string, Texts, std::less<>>, std::less<>> tables; // by locale, by name
    mutable std::set<std::string> logged;
};

} // namespace Engine
