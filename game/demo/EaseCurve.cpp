/*
 * Draws an ease as a line across its element and moves a point along it, both placed by PlaceAt().
 */
#include "game/demo/EaseCurve.h"

#include "engine/core/Clock.h"

#include <cmath>

namespace KV
{

namespace
{

constexpr float Lowest = -0.4f, Highest = 1.4f; // elastic ones swing so far
constexpr float MovingShare = 0.75f;            // of a round; the rest of it the point rests

} // namespace

void EaseCurve::Draw(CanvasMesh& mesh)
{
    // 64 pieces have 65 ends; the one at time 0 is taken before the loop.
    constexpr int steps = 64;
    Vec2 last = PlaceAt(0);
    for (int i = 1; i <= steps; i++)
    {
        const Vec2 next = PlaceAt(static_cast<float>(i) / steps);
        mesh.AddLine(last, next, Thickness, Color);
        last = next;
    }
}

void EaseCurve::Update()
{
    const double rounds = Clock::Current().UnscaledNow() / Seconds;
    // With 1.6 s a round, 2 s are 1.25 rounds and leave 0.25; divided by 0.75 that is a third of
    // the way. From 0.75 on, the point is held at 1.
    const auto share = static_cast<float>(rounds - std::floor(rounds));
    if (Point) Point->SetOffset(PlaceAt(std::min(share / MovingShare, 1.f)) - Element().GetRect().Center());
}

Vec2 EaseCurve::PlaceAt(float time) const
{
    const Rect place = Element().GetRect();
    // Maps -0.4 to 1.4 onto 0 to 1: an ease value of 0 lies at about 0.22 of the height, 1 at
    // about 0.78.
    const float height = (Evaluate(Ease, time, &Curve) - Lowest) / (Highest - Lowest);
    return place.Min + Vec2(time, height) * place.Size();
}

} // namespace KV
