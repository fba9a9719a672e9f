/*
 * Sends press and click through one Play, which decides whether anything is heard.
 */
#include "game/core/audio/UIButtonSound.h"

#include "engine/audio/Sounds.h"

namespace KV
{

void UIButtonSound::OnCreated()
{
    button = Get<Button>();
}

void UIButtonSound::OnPointerDown(const PointerEvent&)
{
    Play(pointerDownSound.get());
}

void UIButtonSound::OnPointerClick(const PointerEvent&)
{
    Play(pointerClickSound.get());
}

void UIButtonSound::Play(const SoundEvent* sound) const
{
    // An object without a button plays its sounds unconditionally, and a sound left unset is
    // simply skipped.
    if (sound && (!button || button->IsInteractable())) Sounds::Current().PlayUi(sound);
}

} // namespace KV
