#pragma once

#include "engine/data/Asset.h"
#include "engine/data/Localization.h"

namespace Engine
{

class Assets;

/// The texts of one subject in one language: assets/Localization/<locale>/<Table>.json, an object of entries and texts.
class StringTable : public Asset
{
public:
    Texts Entries;

    static void Mark(Marks<StringTable>& marks) { marks[&StringTable::Entries].Main(); }

private:
    BOOST_DESCRIBE_CLASS(StringTable, (Asset), (Entries), (), ())
};

/// The languages of the game, the default one first: assets/Localization/Locales.json.
class LocalesConfig : public Asset
{
public:
    static constexpr std::string_view Path = "Localization/Locales";

    std::vector<Locale> Locales;

private:
    BOOST_DESCRIBE_CLASS(LocalesConfig, (Asset), (Locales), (), ())
};

/// What is wrong with a reference to a text, for the asset check; empty when the text exists.
std::string FindTextFault(Assets& assets, const LocalizedString& text);

/// Reports texts that one language lacks, and placeholders that differ between languages.
void CheckTranslations(Assets& assets);

} // namespace Engine
