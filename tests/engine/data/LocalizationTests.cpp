/*
 * Checks how a key such as "@Shop/Chests" becomes text: the table of the selected language
 * supplies a pattern, and the arguments given through With fill its placeholders by position or by
 * name. One Localization serves the whole test, so the order of the checks matters: each Select
 * decides what later ToText calls return.
 */
#include "engine/core/Log.h"
#include "engine/data/Json.h"
#include "engine/data/Localization.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

TEST(Localization, TranslatesTextsAndTheirArguments)
{
    Localization localization({{"en", "English"}, {"de", "Deutsch"}});
    localization.AddTable("en", "Shop", {{"Chests", "{0} {0|chest|chests} for {who}"}, {"You", "you"}, {"Bad", "{9}"}});
    localization.AddTable("de", "Shop", {{"Chests", "{0|Eine Kiste|{0} Kisten} für {who}"}, {"You", "dich"}});

    const LocalizedString text = LocalizedString("@Shop/Chests").With(2).With("who", LocalizedString("@Shop/You"));
    EXPECT_EQ(text.ToText(), "2 chests for you");
    // Positional and named arguments can be given in either order without affecting equality.
    EXPECT_EQ(text, LocalizedString("Shop", "Chests").With("who", LocalizedString("@Shop/You")).With(2));
    EXPECT_NE(text, LocalizedString("Shop", "Chests").With("who", LocalizedString("@Shop/Me")).With(2));
    EXPECT_EQ(ReadJson<LocalizedString>(R"("@Shop/You")", Json::Strict), LocalizedString("Shop", "You"));

    int changes = 0;
    const Subscription subscription = localization.Changed.Subscribe([&] { changes++; });
    localization.Select("de");
    localization.Select("de");
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(LocalizedString("@Shop/You").ToText(), "dich");
    // An unknown code falls back to "en", so the lookups further down read the English table.
    localization.Select("xx");
    EXPECT_EQ(localization.Selected().Code, "en");
    EXPECT_EQ(localization.Choose({"", "de_AT.UTF-8"}).Code, "de");

    LogCapture log;
    EXPECT_EQ(LocalizedString("@Shop/Missing").ToText(), "Missing");
    EXPECT_EQ(LocalizedString("@Shop/Bad").ToText(), "{9}");
    EXPECT_EQ(LocalizedString("@Shop/Bad").ToText(), "{9}");
    // Three lookups leave two entries, because the second "Bad" isn't logged again.
    EXPECT_EQ(log.Entries().size(), 2u);
}

} // namespace
