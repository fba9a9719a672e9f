/*
 * Declares the values that the profile screen shows and the commands that it takes. Enabling the
 * model connects the commands and fills in the figures; the screen type itself adds only
 * IHidesLevel to its window.
 */
#pragma once

#include "engine/ui/UIFrame.h"
#include "game/hud/IHidesLevel.h"
#include "game/meta/profile/PlayerIdProvider.h"
#include "game/meta/profile/PlayerProfileStatistics.h"

namespace KV
{

/// The player's name, picture and record. The figures are those of the moment at which it opens.
class PlayerProfileScreenViewModel : public ViewModel
{
public:
    PlayerProfileScreenViewModel(Scope& scope, UIFrame& uiFrame, PlayerProfileDataManager& profile,
                                 PlayerProfileStatistics& statistics, PlayerIdProvider& ids);

    ReadOnly<std::string> Name;
    ReadOnly<std::shared_ptr<Sprite>> Avatar;
    Observable<std::string> PlayerId;
    Observable<int> Level;
    Observable<std::string> TanksUnlocked; // "2/6"
    Observable<int> TotalPower, Battles, Wins;
    Observable<std::string> WinRate; // "67%"
    Observable<int> BestWinStreak;
    Observable<std::string> Accuracy;
    Observable<int> Trophies;

    Command<> EditName, EditAvatar, CopyId, Close;
    ObservableEvent<> IdCopied;

protected:
    // The subscriptions made here last only while the model is enabled, so each enabling makes
    // them anew.
    void OnEnabled() override;

private:
    void ShowStatistics();
    bool IsCurrent() const;

    // The model keeps references only, so all three must outlive it.
    Scope& scope;
    UIFrame& uiFrame;
    PlayerProfileStatistics& statistics;

    // Reflection finds only the members listed here, so a new value or command has to be added to
    // the list as well.
    BOOST_DESCRIBE_CLASS(PlayerProfileScreenViewModel, (ViewModel),
                         (Name, Avatar, PlayerId, Level, TanksUnlocked, TotalPower, Battles, Wins, WinRate,
                          BestWinStreak, Accuracy, Trophies, EditName, EditAvatar, CopyId, Close, IdCopied),
                         (), ())
};

class PlayerProfileScreen : public Window<PlayerProfileScreenViewModel>, public IHidesLevel
{};

} // namespace KV
