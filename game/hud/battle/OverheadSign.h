#pragma once

#include "engine/core/Subscription.h"
#include "engine/scene/Transform.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Keeps a sign over a place in the world, as seen by the player: it is equally large on the screen however far the
/// place is, and nothing covers it, because it hangs in the air right before the camera.
class OverheadSign : public Component
{
public:
    Ref<Transform> over;
    float height = 1.5f; // metres above it

    void OnEnabled() override;

    void OnDisabled() override { cameraMoved.Reset(); }

private:
    void Hang(const Transform& eye);

    Subscription cameraMoved;

    BOOST_DESCRIBE_CLASS(OverheadSign, (Component), (over, height), (), ())
};

} // namespace KV
