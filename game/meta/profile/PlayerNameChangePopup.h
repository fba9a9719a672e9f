#pragma once

#include "engine/ui/UIFrame.h"
#include "game/meta/profile/PlayerProfileDataManager.h"

namespace KV
{

class PersistenceManager;

/// The player gives himself a name, which is checked while he types. The default one takes his own away.
class PlayerNameChangePopupViewModel : public ViewModel
{
public:
    PlayerNameChangePopupViewModel(UIFrame& uiFrame, PlayerProfileDataManager& profile, PersistenceManager& persistence)
        : uiFrame(uiFrame), profile(profile), persistence(persistence)
    {}

    Observable<std::string> Name{""};
    Observable<bool> IsValid{false};
    Observable<int> MaxLength;
    Command<std::string> NameChanged; // he has typed
    Command<> Confirm{IsValid};
    Command<> Close;

protected:
    void OnEnabled() override;

private:
    void TakeName(const std::string& value);
    void Leave();

    UIFrame& uiFrame;
    PlayerProfileDataManager& profile;
    PersistenceManager& persistence;

    BOOST_DESCRIBE_CLASS(PlayerNameChangePopupViewModel, (ViewModel),
                         (Name, IsValid, MaxLength, NameChanged, Confirm, Close), (), ())
};

class PlayerNameChangePopup : public Popup<PlayerNameChangePopupViewModel>
{};

} // namespace KV
