/*
 * Fills the profile screen with the player's figures and answers its four commands. Name, picture
 * and id are taken over at construction, the figures each time the model is enabled, so a figure
 * that changes while the screen is open shows only after the next enabling. Opening a popup and
 * closing the screen both depend on IsCurrent.
 */
#include "game/meta/profile/PlayerProfileScreen.h"

#include "engine/async/Combine.h"
#include "engine/host/Application.h"
#include "engine/host/Device.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/meta/profile/PlayerAvatarSelectionPopup.h"
#include "game/meta/profile/PlayerNameChangePopup.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

// Halves go to the even neighbour: 66.5 gives "66%" and 67.5 gives "68%".
std::string FormatPercent(float value)
{
    return fmt::format("{}%", ToInt32(RoundHalfEven(value)));
}

} // namespace

PlayerProfileScreenViewModel::PlayerProfileScreenViewModel(Scope& scope, UIFrame& uiFrame,
                                                           PlayerProfileDataManager& profile,
                                                           PlayerProfileStatistics& statistics, PlayerIdProvider& ids)
    : Name(profile.Name()), Avatar(Map(profile.Avatar(), SpriteOf)), PlayerId(ids.PlayerId()), scope(scope),
      uiFrame(uiFrame), statistics(statistics)
{}

void PlayerProfileScreenViewModel::OnEnabled()
{
    // Both handlers hold a copy of this lambda, because they outlive the call and a reference to
    // the local would dangle.
    const auto open = [this](const std::type_info& popup) {
        if (IsCurrent()) Forget(OpenPopup(scope, popup), this);
    };
    WhileEnabled(EditName.Subscribe([open] { open(typeid(PlayerNameChangePopup)); }));
    WhileEnabled(EditAvatar.Subscribe([open] { open(typeid(PlayerAvatarSelectionPopup)); }));
    // Works without IsCurrent, as it leaves the screens alone. The event comes after the text has
    // been handed over.
    WhileEnabled(CopyId.Subscribe([this] {
        Application::Current().Device().SetClipboardText(PlayerId.Value());
        IdCopied.Raise();
    }));
    WhileEnabled(Close.Subscribe([this] {
        if (IsCurrent()) Forget(uiFrame.Hide<PlayerProfileScreen>(), this);
    }));
    ShowStatistics();
}

void PlayerProfileScreenViewModel::ShowStatistics()
{
    Level.Set(statistics.Level());
    TanksUnlocked.Set(fmt::format("{}/{}", statistics.TanksUnlocked(), statistics.TanksTotal()));
    TotalPower.Set(statistics.TotalPower());
    Battles.Set(statistics.Battles());
    Wins.Set(statistics.Wins());
    WinRate.Set(FormatPercent(statistics.WinRatePercent()));
    BestWinStreak.Set(statistics.BestWinStreak());
    Accuracy.Set(FormatPercent(statistics.AccuracyPercent()));
    Trophies.Set(statistics.Trophies());
}

bool PlayerProfileScreenViewModel::IsCurrent() const
{
    // The cast gives null for another kind of screen and also when there is no current one, so
    // both count as not current.
    return uiFrame.IsInteractable.Value() && dynamic_cast<PlayerProfileScreen*>(uiFrame.Current());
}

} // namespace KV
