#pragma once

#include "engine/scene/Component.h"

namespace Engine
{

/// The ears in the world, on the object of the camera. When there are several, the one that woke last hears.
class AudioListener : public Component
{
public:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    BOOST_DESCRIBE_CLASS(AudioListener, (Component), (), (), ())
};

} // namespace Engine
