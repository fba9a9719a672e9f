#pragma once

#include "engine/audio/SoundEvent.h"
#include "engine/ui/Button.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Lets a button be heard, as long as it can be used. It stands in the shared templates of buttons, before the button
/// itself: what that does may make it useless.
class UIButtonSound : public UiComponent, public IPointerDownHandler, public IPointerClickHandler
{
public:
    void OnCreated() override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerClick(const PointerEvent& event) override;

private:
    void Play(const SoundEvent* sound) const;

    std::shared_ptr<SoundEvent> pointerDownSound, pointerClickSound;
    Ref<Button> button; // of the same object, if there is one

    BOOST_DESCRIBE_CLASS(UIButtonSound, (UiComponent), (), (), (pointerDownSound, pointerClickSound))
};

} // namespace KV
