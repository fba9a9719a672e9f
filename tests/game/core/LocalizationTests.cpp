#include "engine/host/Application.h"
#include "engine/ui/Font.h"
#include "game/core/localization/LocalizationFontFallbacks.h"
#include "game/core/localization/LocalizationManager.h"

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
    data.Settings.Locale = "xx";
    Manager.Load(data);
    EXPECT_EQ(Manager.SelectedLocale().Code, "en");
    Manager.ChangeStartupLocale("de");
    EXPECT_EQ(Manager.SelectedLocale().Code, "en");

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
    config.PrimaryFonts = {std::make_shared<Font>("text", authored),
                           std::make_shared<Font>("title", std::vector{a, b})};
    config.LocaleFallbacks = {{"ja", japanese}};
    const Font &text = *config.PrimaryFonts[0], &title = *config.PrimaryFonts[1];

    LocalizationFontFallbacks fallbacks(config, Manager);
    fallbacks.OnEntryPointLoading().Result();
    for (int i = 0; i < 2; i++)
    {
        Manager.ChangeLocale("ja");
        EXPECT_EQ(text.Fallbacks(), (std::vector{japanese, a, b}));
        EXPECT_EQ(title.Fallbacks(), (std::vector{a, b}));
        Manager.ChangeLocale("de");
        EXPECT_EQ(text.Fallbacks(), authored);
    }
    Manager.ChangeLocale("ja");
    fallbacks.Dispose();
    EXPECT_EQ(text.Fallbacks(), authored);
    Manager.ChangeLocale("de");
    Manager.ChangeLocale("ja");
    EXPECT_EQ(text.Fallbacks(), authored);
}

} // namespace
