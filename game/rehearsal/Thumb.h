#pragma once

#include "engine/core/Random.h"
#include "engine/ui/UIView.h"
#include "game/battle/VehicleScope.h"
#include "game/rehearsal/Stroke.h"

#include <string_view>

namespace KV
{

/// A scripted thumb that plays as people do: it looks for things on the screen, and touches them where they are.
///
///     co_await thumb.TapAsync(startScreen, "Battle");
///     co_await thumb.ShootAsync(player, opponent.Position());
class Thumb : public Living
{
public:
    /// Ends when it is cancelled, in the middle of whatever the thumb does.
    explicit Thumb(Token token) : token(std::move(token)) {}

    /// Whether a touch of that button would do something now.
    static bool CanTap(const UIView& window, const std::string& button);

    /// Waits until a button of the window can be pressed, and presses it, unless the window goes before. Its name may
    /// be a path, "Values/Music".
    Task<> TapAsync(Ref<UIView> window, std::string button) const;

    /// Holds whatever lies there, for so many seconds.
    Task<> TouchAsync(Ref<RectTransform> element, float duration) const;

    /// Draws this stroke as slowly as the hand that shows it. It is measured in heights of the canvas.
    Task<> CopyAsync(Vec2 stroke) const;

    /// Draws a stroke until the barrel stands as a hit on the target wants it, holds still, and lifts. Does
    /// nothing when it isn't the player's turn.
    Task<> ShootAsync(Ref<VehicleScope> player, Vec3 target) const;

    /// A tap or a drag from anywhere, in every other case from something that can be pressed.
    static Stroke Fumble(Random& random);

private:
    Token token;
};

} // namespace KV
