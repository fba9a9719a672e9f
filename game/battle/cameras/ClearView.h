#pragma once

#include "engine/data/TypeOf.h"
#include "engine/render/camera/CameraExtension.h"
#include "engine/scene/LayerMask.h"
#include "game/common/UsingEngine.h"

#include <optional>

namespace KV
{

/// Keeps what a view looks at in sight: where houses, hills or roofs stand between, the camera climbs or comes closer,
/// by as little as it can.
class ClearView : public CameraExtension
{
public:
    void Adjust(VirtualCamera& camera, CameraState& state, CameraStage stage, float seconds) override;

private:
    Vec3 GetWay(Vec3 speed) const;
    void Choose(std::size_t best, float seconds, float patience);
    std::optional<std::size_t> FindDetour(Vec3 seen, Vec3 way, Vec3 place) const;
    bool IsClear(Vec3 seen, Vec3 place) const;

    LayerMask obstacles;
    bool showsWhatLiesAhead = false; // the picture rises with the camera, so that those who aim still see at whom
    bool keepsTarget = false;        // in the picture even then

    std::size_t chosen = 0; // the present detour; the first is none
    float needless = 0;     // seconds since a smaller one would do
    Vec3 shift;             // on the way to the chosen one
    Vec3 lastSeen;
    Vec3 lastPlace; // from which the target could be seen

    /// It stays there, or it would end behind the wall in which the target has come to rest. Not so the view of those
    /// who aim: it turns with them.
    bool stays = false;

    BOOST_DESCRIBE_CLASS(ClearView, (CameraExtension), (), (), (obstacles, showsWhatLiesAhead, keepsTarget))
};

} // namespace KV
