#include "engine/data/Localization.h"
#include "engine/data/TypeRegistry.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/binding/SampleViewModel.h"
#include "engine/ui/text/Text.h"
#include "game/hud/UIFrameExtensions.h"
#include "tests/game/app/PlayedGame.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <set>

using namespace KV;

namespace
{

/// Texts that read alike in both languages, and why.
const std::set<std::string> Untranslated{
    "SKARNHOLD", // the name of the game
    "Mission 1", // the same word
    "7°",        // an angle
    "Hangar",    // the same word
    "OK",        // likewise
    "Shop",      // likewise; "Laden" is also what one does with a saved game
    "VS",        // between two names
    "You",       // the name of a player without one
};

/// What a view says, by the place where it says it.
std::vector<std::string> TextsOf(SceneObject& view)
{
    std::vector<Text*> controls;
    view.GetAllInChildren<Text>(controls, Inactive::Include);
    std::vector<std::string> texts;
    for (const Text* control : controls)
        texts.push_back(control->Content.ToText());
    return texts;
}

bool HasLetters(const std::string& text)
{
    return std::ranges::any_of(text, [](unsigned char letter) { return std::isalpha(letter) || letter >= 0x80; });
}

/// How many texts the view has. Those that don't follow the language are faults.
std::size_t CheckTexts(SceneObject& view)
{
    Localization& languages = *Localization::Find();
    languages.Select("en");
    const std::vector<std::string> english = TextsOf(view);
    languages.Select("de");
    const std::vector<std::string> german = TextsOf(view);
    EXPECT_EQ(english.size(), german.size());
    for (std::size_t i = 0; i < std::min(english.size(), german.size()); i++)
        if (HasLetters(english[i]) && !Untranslated.contains(english[i])) EXPECT_NE(english[i], german[i]);
    return english.size();
}

/// Each screen is opened as the game does it, and then with samples of all that its view model could ever show.
TEST(Languages, ReachEveryTextOfEveryScreen)
{
    PlayedGame game;
    game.BeginAndLoad();
    auto& frame = game.Get<UIFrame>();

    std::size_t seen = 0;
    for (const TypeInfo* type : TypeRegistry::Current().Derived(TypeOf<UIView>()))
    {
        SCOPED_TRACE(type->Name());
        UIView& view = FindOrCreate(frame, game.Get<IViewFactory>(), type->Id());
        seen += CheckTexts(view.Object());
        game.application.Finish(frame.Show(view, SampleViewModel::Of(view.ViewModelType(), "@Settings/Title")));
        seen += CheckTexts(view.Object());
        game.application.Finish(frame.Hide(view));
    }
    EXPECT_GT(seen, 20u);
}

} // namespace
