/*
 * Draws the arc as short straight lines between points on a circle that fits the shorter side of
 * the element.
 */
#include "game/hud/widgets/Ring.h"

#include "engine/core/Math.h"

#include <cmath>
#include <numbers>

namespace KV
{

void Ring::Draw(CanvasMesh& mesh)
{
    constexpr int MostPieces = 72;
    // Half a ring takes 36 pieces of 5 degrees each. Rounding up keeps one piece for the smallest
    // share above zero.
    const int pieces = ToInt32(std::ceil(Clamp01(Share) * MostPieces));
    if (pieces == 0) return;
    const Rect place = Element().GetRect();
    const Vec2 middle = (place.Min + place.Max) * 0.5f;
    // A square of 100 with a width of 20 gives a radius of 40.
    const float radius = (std::min(place.Max.x - place.Min.x, place.Max.y - place.Min.y) - Width) / 2;
    const auto at = [&](int piece) {
        const float angle =
            2 * std::numbers::pi_v<float> * Clamp01(Share) * static_cast<float>(piece) / static_cast<float>(pieces);
        return middle + Vec2(std::sin(angle), std::cos(angle)) * radius;
    };
    for (int piece = 0; piece < pieces; piece++)
        mesh.AddLine(at(piece), at(piece + 1), Width, Color);
}

} // namespace KV
