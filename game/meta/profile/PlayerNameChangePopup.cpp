/*
 * Lets the player edit his name, checks each change and stores the confirmed one. Typed text and
 * changes of the profile's name both pass through TakeName, which keeps Name and IsValid together.
 * A confirmed name is saved before the popup closes.
 */
#include "game/meta/profile/PlayerNameChangePopup.h"

#include "engine/async/Combine.h"
#include "game/core/save/PersistenceManager.h"

namespace KV
{

void PlayerNameChangePopupViewModel::OnEnabled()
{
    MaxLength.Set(profile.MaxNameLength());
    TakeName(profile.Name().Value());
    const auto take = [this](const std::string& value) { TakeName(value); };
    WhileEnabled(profile.Name().Subscribe(take)); // "You" changes with the language
    WhileEnabled(NameChanged.Subscribe(take));
    WhileEnabled(Confirm.Subscribe([this] {
        // TrySetName checks the name again and comes last, so a blocked frame leaves the profile
        // unchanged.
        if (!uiFrame.IsInteractable.Value() || !profile.TrySetName(Name.Value())) return;
        persistence.Save();
        Leave();
    }));
    WhileEnabled(Close.Subscribe([this] { Leave(); }));
}

void PlayerNameChangePopupViewModel::TakeName(const std::string& value)
{
    Name.Set(value);
    IsValid.Set(profile.IsValidName(value));
}

void PlayerNameChangePopupViewModel::Leave()
{
    if (uiFrame.IsInteractable.Value()) Forget(uiFrame.Hide<PlayerNameChangePopup>(), this);
}

} // namespace KV
