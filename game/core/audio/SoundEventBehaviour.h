#pragma once

#include "engine/audio/SoundEvent.h"
#include "engine/scene/Component.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Plays a sound when its object appears, or when an authored event says so.
class SoundEventBehaviour : public Component
{
public:
    void OnEnabled() override;
    void OnDisabled() override;

    void Play();
    void Stop();

private:
    std::shared_ptr<SoundEvent> sound;
    bool is2D = true; // a sound of the screen; otherwise it comes from the object's place
    bool playOnEnable = true;
    bool stopOnDisable = false;

    BOOST_DESCRIBE_CLASS(SoundEventBehaviour, (Component), (Play, Stop), (), (sound, is2D, playOnEnable, stopOnDisable))
};

/// Lets an authored event begin a piece of music, in place of what plays.
class UIMusicEvent : public Component
{
public:
    void Play();

private:
    std::shared_ptr<SoundEvent> sound;

    BOOST_DESCRIBE_CLASS(UIMusicEvent, (Component), (Play), (), (sound))
};

} // namespace KV
