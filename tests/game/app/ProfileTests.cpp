/*
 * Plays the loaded game through its profile windows and checks what the player can change there.
 * One test opens the profile, tries names and avatars in popups, and restarts the game to see what
 * was saved. The other types a name while a keyboard covers part of the screen. Both reach the
 * window on top through Model.
 */
#include "engine/host/Device.h"
#include "engine/ui/InputField.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/meta/profile/PlayerAvatarSelectionPopup.h"
#include "game/meta/profile/PlayerInfoPanel.h"
#include "game/meta/profile/PlayerNameChangePopup.h"
#include "game/meta/profile/PlayerProfileScreen.h"
#include "tests/game/app/PlayedGame.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

class ProfileScreen : public testing::Test
{
protected:
    ProfileScreen()
    {
        game.BeginAndLoad();
        game.Play(1);
    }

    // Null when the window on top isn't a View, so a popup that failed to open shows as a null
    // model.
    template <class View>
    auto Model()
    {
        const auto* view = dynamic_cast<View*>(game.Get<UIFrame>().Current());
        return view ? view->GetViewModel() : nullptr;
    }

    PlayedGame game;
};

TEST_F(ProfileScreen, LetsThePlayerCallHimselfWhatHeLikes)
{
    const UIView& panel = *game.Get<UIFrame>().Find<PlayerInfoPanel>();
    EXPECT_TRUE(panel.IsVisible());
    game.Get<PlayerInfoPanelViewModel>().OpenProfile.Execute();
    game.Play(1);
    EXPECT_FALSE(panel.IsVisible());
    const std::shared_ptr<PlayerProfileScreenViewModel> profile = Model<PlayerProfileScreen>();
    const std::string defaultName = profile->Name.Value();

    // Blanks alone and a name of 42 letters and spaces are refused; blanks around a name are cut
    // off.
    const struct
    {
        const char *Typed, *Then; // empty: it can't be confirmed
    } cases[] = {{"   ", ""}, {" Anna ", "Anna"}, {"a name that is much too long for any panel", ""}};

    for (const auto& [typed, then] : cases)
    {
        // Read anew in each round: the first refusal keeps the default name, the last one keeps
        // "Anna".
        const std::string before = profile->Name.Value();
        profile->EditName.Execute();
        game.Play(1);
        const auto popup = Model<PlayerNameChangePopup>();
        ASSERT_TRUE(popup);
        EXPECT_EQ(popup->Name.Value(), before);
        EXPECT_TRUE(game.Get<UIFrame>().Current()->Object().GetInChildren<InputField>()->IsFocused());
        popup->NameChanged.Execute(typed);
        popup->Confirm.Execute();
        // Also run after a refused name, so that the next round starts from the profile again.
        popup->Close.Execute();
        game.Play(1);
        EXPECT_EQ(profile->Name.Value(), *then ? then : before);
    }

    profile->EditAvatar.Execute();
    game.Play(1);
    const auto avatars = Model<PlayerAvatarSelectionPopup>();
    // The second choice shows that the first is given up, and 1 is what the save must hold below.
    for (const int chosen : {3, 1})
    {
        avatars->Avatars[chosen]->Select.Execute();
        for (int i = 0; const auto& avatar : avatars->Avatars)
            EXPECT_EQ(avatar->IsSelected.Value(), i++ == chosen);
    }
    profile->CopyId.Execute();
    EXPECT_EQ(game.application.Device().ClipboardText(), profile->PlayerId.Value());

    // Destroys the old application, so the data manager is fetched afresh afterwards and the old
    // panel must not be touched.
    game.KillAndRestart();
    const auto& saved = game.Get<PlayerProfileDataManager>();
    EXPECT_EQ(saved.Name().Value(), "Anna");
    EXPECT_EQ(saved.AvatarNumber(), 1);
    // Had the default been "Anna", the check of the saved name would prove nothing.
    EXPECT_NE(defaultName, "Anna");
}

TEST_F(ProfileScreen, TakesANameWhileTheKeyboardCoversHalfTheScreen)
{
    constexpr float keyboard = 500;
    game.application.Device().KeyboardHeight = keyboard;
    game.application.Finish(OpenPopup(game.Get<Scope>(), typeid(PlayerNameChangePopup), {}));
    game.Play(1);
    UIView& popup = *game.Get<UIFrame>().Current();
    // Screen y grows upwards, so the lower edge of the button must lie above the keyboard's 500.
    EXPECT_GT(popup.GetTransform().Find("Body/Confirm")->As<RectTransform>()->ScreenRect().Min.y, keyboard);
    game.application.Send(TextEvent{"Anna"}); // in place of "You"
    game.Play(0.1);
    EXPECT_EQ(Model<PlayerNameChangePopup>()->Name.Value(), "Anna");
}

} // namespace
