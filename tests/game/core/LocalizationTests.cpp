/*
 * Checks that the chosen language reaches the save, the fonts and the bound texts. Languages holds
 * an application, the known locales and the manager that switches between them; BoundTexts adds
 * string tables, label files and a screen with Purse as its view model. A new value in the view
 * model or a new locale has to rewrite the labels on show, which the tests compare as plain text.
 */
#include "engine/data/Assets.h"
#include "engine/data/DataTypes.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/ui/UiTypes.h"
#include "engine/ui/binding/ViewModelComponent.h"
#include "engine/ui/text/Font.h"
#include "engine/ui/text/Text.h"
#include "game/core/CoreTypes.h"
#include "game/core/localization/LocalizationFontFallbacks.h"
#include "game/core/localization/LocalizationManager.h"
#include "game/core/localization/LocalizedStringArguments.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

struct Languages : testing::Test
{
    Engine::Application Application;
    Localization Texts{{{"en", "English"}, {"de", "Deutsch"}, {"ja", "日本語"}}};
    LocalizationManager Manager{"startup-locale"};

    Preferences& Preferences = Application.Preferences();
};

TEST_F(Languages, BeginWithTheLastOneAndThenFollowTheSave)
{
    // Left over from an earlier start, this decides the language until a save with a locale is
    // loaded.
    Preferences.SetText("startup-locale", "de");
    Manager.Initialize();
    EXPECT_EQ(Manager.SelectedLocale().Code, "de");
    SaveData data;
    Manager.Load(data);
    EXPECT_EQ(Manager.SelectedLocale().Code, "de") << "a new player has chosen none";
    data.Settings.Locale = "ja";
    Manager.Load(data);
    EXPECT_EQ(Manager.SelectedLocale().Code, "ja");
    EXPECT_EQ(Preferences.Text("startup-locale"), "ja");
    // A code that isn't among the known locales ends in English instead of keeping the Japanese of
    // the save before.
    data.Settings.Locale = "xx";
    Manager.Load(data);
    EXPECT_EQ(Manager.SelectedLocale().Code, "en");
    // Leaves the running language alone. The Save below has to set the preference to the language
    // in use, so "de" doesn't last.
    Manager.ChangeStartupLocale("de");
    EXPECT_EQ(Manager.SelectedLocale().Code, "en");

    // Save may change only the locale of these settings; the music flag has to come through
    // untouched.
    data.Settings = {.IsMusicEnabled = true, .IsValid = true, .Locale = ""};
    Manager.Save(data);
    EXPECT_EQ(data.Settings.Locale, "en");
    EXPECT_TRUE(data.Settings.IsMusicEnabled);
    EXPECT_EQ(Preferences.Text("startup-locale"), "en");
}

TEST_F(Languages, ReorderTheFallbacksOfFontsAndAddNone)
{
    const auto a = std::make_shared<Font>("a"), japanese = std::make_shared<Font>("j"), b = std::make_shared<Font>("b");
    const std::vector authored{a, japanese, b};
    LocalizationFontFallbacksConfig config;
    config.PrimaryFonts = {std::make_shared<Font>("text", authored), std::make_shared<Font>("title", std::vector{a, b}),
                           nullptr}; // one has no file
    config.LocaleFallbacks = {{"ja", japanese}};
    const Font &text = *config.PrimaryFonts[0], &title = *config.PrimaryFonts[1];

    LocalizationFontFallbacks fallbacks(config, Manager);
    fallbacks.OnEntryPointLoading().Result();
    // Two rounds show that switching back and forth leaves nothing behind. With "ja" the Japanese
    // font moves to the front, so a, j, b becomes j, a, b, while the title font, which doesn't
    // list it, gains nothing. "de" has no entry and brings the authored order back.
    for (int i = 0; i < 2; i++)
    {
        Manager.ChangeLocale("ja");
        EXPECT_EQ(text.Fallbacks(), (std::vector{japanese, a, b}));
        EXPECT_EQ(title.Fallbacks(), (std::vector{a, b}));
        Manager.ChangeLocale("de");
        EXPECT_EQ(text.Fallbacks(), authored);
    }
    Manager.ChangeLocale("ja");
    // Restores the authored order although "ja" is still selected, and later changes of language
    // no longer reach the fonts.
    fallbacks.Dispose();
    EXPECT_EQ(text.Fallbacks(), authored);
    Manager.ChangeLocale("de");
    Manager.ChangeLocale("ja");
    EXPECT_EQ(text.Fallbacks(), authored);
}

class Purse : public ViewModel
{
public:
    Observable<LocalizedString> Title;
    Observable<std::string> Rank;
    Observable<int> Coins;
    Observable<LocalizedStringArguments> Owner;

    // Boost.Describe knows only the members listed here, so a new property has to be added to the
    // list too.
    BOOST_DESCRIBE_CLASS(Purse, (ViewModel), (Title, Rank, Coins, Owner), (), ())
};

struct BoundTexts : Languages
{
    BoundTexts()
    {
        RegisterDataTypes(Types);
        RegisterSceneTypes(Types);
        RegisterUiTypes(Types);
        RegisterCoreTypes(Types);
        Types.Add<Purse>();
        // {0:00} is the number of coins with at least two digits, and {1} and {2} come from Owner.
        // "Private" is an entry of its own, so an argument can be translated along with the
        // sentence around it.
        Texts.AddTable("en", "Shop",
                       {{"Owned", "{1} {2} owns {0:00} coins"}, {"Private", "Private"}, {"Title", "Shop"}});
        Texts.AddTable("de", "Shop",
                       {{"Owned", "{1} {2} hat {0:00} Münzen"}, {"Private", "Gefreiter"}, {"Title", "Laden"}});
        Holder.SetViewModel(Player);
    }

    // Makes a new instance of the label on each call and hangs it below Holder, whose view model
    // it shows.
    Text& Show(const std::string& label)
    {
        return *Instantiate(Files.Load<SceneObject>(label), {.Parent = &Holder.Object()})->Get<Text>();
    }

    // Files is built with Types, so Types has to be declared before it.
    TypeRegistry Types;
    Assets Files{Types, {"tests/game/core/Labels"}};
    ViewModelComponent& Holder = Scenes::Current().Active().Create("Screen").Add<ViewModelComponent>();
    std::shared_ptr<Purse> Player = std::make_shared<Purse>();
};

TEST_F(BoundTexts, ShowNothingUntilEverythingIsThere)
{
    const std::vector<std::function<void(Purse&)>> steps{
        [](Purse& purse) { purse.Title.Set(LocalizedString("@Shop/Owned")); },
        [](Purse& purse) { purse.Coins.Set(5); },
        [](Purse& purse) { purse.Owner.Set({{LocalizedString("@Shop/Private"), "Ryan"}}); },
    };
    Text &bound = Show("Bound"), &authored = Show("Authored");
    const auto expect = [&](std::string_view text) {
        EXPECT_EQ(bound.Content.ToText(), text);
        EXPECT_EQ(authored.Content.ToText(), text);
    };
    // The order of arrival may not matter: each of the three values comes last in at least one
    // row, and the text has to stay empty until then.
    for (const std::vector<int>& order : {std::vector{0, 1, 2}, {2, 1, 0}, {1, 2, 0}, {0, 2, 1}})
    {
        const auto purse = std::make_shared<Purse>();
        Holder.SetViewModel(purse); // the text of the one before is gone
        expect("");
        for (const int step : order)
        {
            EXPECT_EQ(bound.Content.ToText(), "");
            steps[step](*purse);
        }
        expect("Private Ryan owns 05 coins");
        purse->Coins.Set(12);
        expect("Private Ryan owns 12 coins");
        Manager.ChangeLocale("de");
        expect("Gefreiter Ryan hat 12 Münzen");
        // The next round compares with the English text first.
        Manager.ChangeLocale("en");
    }
}

TEST_F(BoundTexts, ChangeTheEntryOfTheirTable)
{
    Text& rank = Show("Rank");
    EXPECT_EQ(rank.Content.ToText(), "");
    Player->Rank.Set("Private");
    EXPECT_EQ(rank.Content.ToText(), "Private");
    // Rank still holds "Private", but both properties feed this label and the later Set wins.
    Player->Title.Set(LocalizedString("@Shop/Title"));
    EXPECT_EQ(rank.Content.ToText(), "Shop") << "the latest one counts";
    // An empty rank clears the label; it doesn't fall back to the title set before.
    Player->Rank.Set("");
    EXPECT_EQ(rank.Content.ToText(), "");
}

TEST_F(BoundTexts, FollowTheLanguageAsPlainText)
{
    Player->Title.Set(LocalizedString("@Shop/Title"));
    const Text& plain = Show("Plain");
    EXPECT_EQ(plain.Content.ToText(), "Shop");
    Manager.ChangeLocale("de");
    EXPECT_EQ(plain.Content.ToText(), "Laden");
    // With the reference cleared, the change of language after it must not bring the old text
    // back.
    Player->Title.Clear();
    Manager.ChangeLocale("en");
    EXPECT_EQ(plain.Content.ToText(), "");
}

} // namespace
