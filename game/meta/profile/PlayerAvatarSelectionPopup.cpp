/*
 * Fills the popup with one item per configured avatar and handles the taps on them. A tap goes
 * through Select, which changes the profile, saves it and then marks the chosen item again. The
 * items are built once in the constructor, while the subscriptions are made in OnEnabled.
 */
#include "game/meta/profile/PlayerAvatarSelectionPopup.h"

#include "engine/async/Combine.h"
#include "game/core/save/PersistenceManager.h"

namespace KV
{

PlayerAvatarSelectionPopupViewModel::PlayerAvatarSelectionPopupViewModel(UIFrame& uiFrame,
                                                                         PlayerProfileDataManager& profile,
                                                                         const std::shared_ptr<AvatarsConfig>& avatars,
                                                                         PersistenceManager& persistence)
    : uiFrame(uiFrame), profile(profile), persistence(persistence)
{
    std::vector<std::shared_ptr<PlayerAvatarItemViewModel>> items;
    for (const auto& avatar : avatars->Configs)
        items.push_back(std::make_shared<PlayerAvatarItemViewModel>(*avatar));
    Avatars.Replace(std::move(items));
}

void PlayerAvatarSelectionPopupViewModel::OnEnabled()
{
    // The id is captured by value, so the handler owns its string.
    for (const auto& item : Avatars)
        WhileEnabled(item->Select.Subscribe([this, id = item->Id.Value()] { Select(id); }));
    WhileEnabled(Close.Subscribe([this] {
        if (uiFrame.IsInteractable.Value()) Forget(uiFrame.Hide<PlayerAvatarSelectionPopup>(), this);
    }));
    RefreshSelection();
}

void PlayerAvatarSelectionPopupViewModel::Select(const std::string& id)
{
    // The frame is asked first: during a transition TrySetAvatar mustn't run, since it changes the
    // profile at once.
    if (!uiFrame.IsInteractable.Value() || !profile.TrySetAvatar(id)) return;
    persistence.Save();
    RefreshSelection();
}

void PlayerAvatarSelectionPopupViewModel::RefreshSelection()
{
    // May be null, and then no item is selected.
    const std::shared_ptr<AvatarConfig>& present = profile.Avatar().Value();
    for (const auto& item : Avatars)
        item->IsSelected.Set(present && item->Id.Value() == present->Id());
}

} // namespace KV
