#include "game/battle/cameras/ClearView.h"

#include "engine/physics/Physics.h"
#include "engine/render/camera/VirtualCamera.h"

namespace KV
{

namespace
{

constexpr float Height = 0.8f, HalfWidth = 0.8f; // of what is seen
constexpr float Elbow = 0.7f;                    // metres around the camera into which nothing solid comes
constexpr float Foresight = 0.3f;                // seconds
constexpr float Rest = 1.5f;                     // seconds in which it stays where a shell has ended

/// Another place for the camera.
struct Detour
{
    float Climb = 0;    // degrees, towards the place above what is seen
    float Distance = 1; // a share
};

/// What changes the picture least comes first.
constexpr Detour Detours[] = {{0, 1},      {10, 1},    {20, 1}, {0, 0.7f},  {-15, 0.7f}, {15, 0.7f}, {30, 1}, {0, 0.5f},
                              {-15, 0.4f}, {20, 0.5f}, {40, 1}, {35, 0.6f}, {0, 0.35f},  {45, 0.4f}, {60, 1}};

Vec3 Apply(const Detour& detour, Vec3 seen, Vec3 place)
{
    return seen + RotateTowards(place - seen, Axis::Up, detour.Climb) * detour.Distance;
}

} // namespace

void ClearView::Adjust(VirtualCamera& camera, CameraState& state, CameraStage stage, float seconds)
{
    if (stage != CameraStage::Body || !camera.LookAt) return;
    const Vec3 seen = camera.LookAt->Position() + Axis::Up * Height;
    const Vec3 way = seconds > 0 ? GetWay((seen - lastSeen) / seconds) : Vec3();
    lastSeen = seen;
    Choose(FindDetour(seen, way, state.Position), seconds, way == Vec3() ? Rest : camera.PlaceDamping);

    const Vec3 goal = Apply(Detours[chosen], seen, state.Position) - state.Position;
    shift = Lerp(shift, goal, seconds > 0 ? VirtualCamera::DampedShare(camera.PlaceDamping, seconds) : 1);
    if (!IsClear(seen, state.Position + shift)) shift = goal;
    state.Position += shift;
}

/// What the target will soon have made, unless it hits something: shells fly through gates, and the camera ducks in
/// time.
Vec3 ClearView::GetWay(Vec3 speed) const
{
    const Vec3 way = speed * Foresight;
    const std::optional<Hit> end = Physics::Current().RayCast(lastSeen, way, Length(way) + HalfWidth, {obstacles});
    return end ? NormalizeOrZero(way) * std::max(0.f, end->Distance - HalfWidth) : way;
}

/// It stays with a detour for a moment, so that the picture doesn't tremble.
void ClearView::Choose(std::size_t best, float seconds, float patience)
{
    needless = best < chosen ? needless + seconds : 0;
    if (best < chosen && needless < patience && seconds > 0) return;
    chosen = best;
    needless = 0;
}

std::size_t ClearView::FindDetour(Vec3 seen, Vec3 way, Vec3 place) const
{
    std::optional<std::size_t> forNow;
    for (std::size_t i = 0; i < std::size(Detours); i++)
    {
        const Vec3 other = Apply(Detours[i], seen, place);
        if (!IsClear(seen, other)) continue;
        if (IsClear(seen + way, other + way)) return i;
        if (!forNow) forNow = i;
    }
    return forNow.value_or(chosen);
}

/// A pole or a lantern hides little: one of three lines may be cut.
bool ClearView::IsClear(Vec3 seen, Vec3 place) const
{
    const Physics& physics = Physics::Current();
    const Vec3 way = place - seen, aside = NormalizeOrZero(Cross(Axis::Up, way)) * HalfWidth;
    if (physics.SphereCast(seen + way / 2.f, Elbow, way, Length(way) / 2, {obstacles})) return false;
    int cut = 0;
    for (const Vec3 from : {seen, seen - aside, seen + aside})
        cut += physics.RayCast(from, place - from, Length(place - from), {obstacles}).has_value();
    return cut < 2;
}

} // namespace KV
