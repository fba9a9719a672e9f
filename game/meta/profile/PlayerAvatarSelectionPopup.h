/*
 * Declares the avatar popup and the view models behind it. Each item carries its own Select
 * command, but the popup's view model listens to it and sets IsSelected, so the items know nothing
 * of the profile or of each other.
 */
#pragma once

#include "engine/ui/UIFrame.h"
#include "game/meta/profile/PlayerProfileDataManager.h"

namespace KV
{

// A forward declaration is enough for the reference member; the source file includes the full
// type.
class PersistenceManager;

// Takes id and sprite from the config at construction and keeps no reference to it.
class PlayerAvatarItemViewModel : public ViewModel
{
public:
    explicit PlayerAvatarItemViewModel(const AvatarConfig& avatar) : Id(avatar.Id()), Sprite(avatar.Sprite) {}

    Observable<std::string> Id;
    Observable<std::shared_ptr<Engine::Sprite>> Sprite;
    Observable<bool> IsSelected{false};
    Command<> Select;

    BOOST_DESCRIBE_CLASS(PlayerAvatarItemViewModel, (ViewModel), (Id, Sprite, IsSelected, Select), (), ())
};

/// All pictures that the player can take. It stays open, so that he can see how each looks.
class PlayerAvatarSelectionPopupViewModel : public ViewModel
{
public:
    PlayerAvatarSelectionPopupViewModel(UIFrame& uiFrame, PlayerProfileDataManager& profile,
                                        const std::shared_ptr<AvatarsConfig>& avatars, PersistenceManager& persistence);

    ObservableCollection<PlayerAvatarItemViewModel> Avatars;
    Command<> Close;

protected:
    void OnEnabled() override;

private:
    void Select(const std::string& id);
    void RefreshSelection();

    UIFrame& uiFrame;
    PlayerProfileDataManager& profile;
    PersistenceManager& persistence;

    BOOST_DESCRIBE_CLASS(PlayerAvatarSelectionPopupViewModel, (ViewModel), (Avatars, Close), (), ())
};

class PlayerAvatarSelectionPopup : public Popup<PlayerAvatarSelectionPopupViewModel>
{};

} // namespace KV
