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
constexpr float Lean = 5;                        // degrees from the vertical, where each move would whirl the picture
constexpr float Margin = 2;                      // degrees that are seen above the horizon, or below the target
constexpr float VehicleMargin = 5;               // degrees below a target that has to be seen as a whole
constexpr float FarthestEnemy = 70;              // metres: some roll on from 60, and some stand on hills

/// Another place for the camera.
struct Detour
{
    float Climb = 0;    // degrees, towards the place above what is seen
    float Distance = 1; // a share
};

/// What changes the picture least comes first. What lies ahead is seen from behind, also from close by, but hardly from
/// above: so that comes last, and as far away as it can, or a roof is all that one sees.
constexpr Detour Detours[] = {{0, 1},      {10, 1}, {20, 1},   {25, 1},    {0, 0.7f},  {10, 0.7f},  {20, 0.7f},
                              {-15, 0.7f}, {30, 1}, {0, 0.5f}, {10, 0.5f}, {20, 0.5f}, {-15, 0.4f}, {0, 0.35f},
                              {15, 0.35f}, {40, 1}, {60, 1},   {60, 0.7f}, {60, 0.4f}};

Vec3 Apply(const Detour& detour, Vec3 seen, Vec3 place)
{
    const Vec3 way = place - seen;
    const float climb = std::min(detour.Climb, std::max(0.f, Angle(way, Axis::Up) - Lean));
    return seen + RotateTowards(way, Axis::Up, climb) * detour.Distance;
}

/// Lets the picture rise until the horizon is in it, as far as the target stays in it. From so near above that this
/// hides all who stand ahead, it looks over the target, unless that must be kept.
void Raise(CameraState& state, Vec3 target, bool keepsTarget)
{
    const Vec3 way = target - state.Position;
    const float height = std::max(0.f, -way.y);
    const float edge = state.Lens.FieldOfView / 2, up = std::tan(ToRadians(edge));
    const float place = ToDegrees(std::atan((state.ScreenPlace.y * 2 - 1) * up)); // from the middle of the picture
    const float withHorizon = edge - Margin - (Angle(way, Axis::Up) - 90);
    const float withOthers = withHorizon + ToDegrees(std::atan(height / FarthestEnemy));
    const float lower =
        keepsTarget ? std::max(VehicleMargin - edge, withHorizon) : std::clamp(Margin - edge, withHorizon, withOthers);
    state.ScreenPlace.y = (std::tan(ToRadians(std::min(place, lower))) / up + 1) / 2;
}

} // namespace

void ClearView::Adjust(VirtualCamera& camera, CameraState& state, CameraStage stage, float seconds)
{
    if (stage != CameraStage::Body || !camera.LookAt) return;
    const Vec3 seen = camera.LookAt->Position() + Axis::Up * Height;
    const Vec3 way = seconds > 0 ? GetWay((seen - lastSeen) / seconds) : Vec3();
    const std::optional<std::size_t> best = FindDetour(seen, way, state.Position);
    stays = !showsWhatLiesAhead && !best && seconds > 0 && (stays || seen == lastSeen);
    lastSeen = seen;
    Choose(best.value_or(chosen), seconds, way == Vec3() ? Rest : camera.PlaceDamping);

    const Vec3 place = state.Position, goal = Apply(Detours[chosen], seen, place) - place;
    shift = Lerp(shift, goal, seconds > 0 ? VirtualCamera::DampedShare(camera.PlaceDamping, seconds) : 1);
    if (!IsClear(seen, place + shift))
    {
        state.Rotation = FromToRotation(seen - place - shift, seen - place - goal) * state.Rotation;
        shift = goal;
    }
    state.Position += shift;
    if (best || seconds == 0)
        lastPlace = state.Position;
    else if (stays)
        state.Position = lastPlace;
    if (showsWhatLiesAhead) Raise(state, camera.LookAt->Position(), keepsTarget);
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

std::optional<std::size_t> ClearView::FindDetour(Vec3 seen, Vec3 way, Vec3 place) const
{
    std::optional<std::size_t> forNow;
    for (std::size_t i = 0; i < std::size(Detours); i++)
    {
        const Vec3 other = Apply(Detours[i], seen, place);
        if (!IsClear(seen, other)) continue;
        if (IsClear(seen + way, other + way)) return i;
        if (!forNow) forNow = i;
    }
    return forNow;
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
