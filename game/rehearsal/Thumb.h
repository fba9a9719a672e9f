#pragma once

#include "engine/core/Random.h"
#include "engine/ui/Button.h"
#include "engine/ui/UIView.h"
#include "game/battle/VehicleScope.h"
#include "game/rehearsal/Stroke.h"
#include "game/tutorials/controls/GenericControl.h"

#include <string_view>

namespace KV
{

/// How somebody touches things. Unless it is said otherwise he waits until they are ready, and never slips.
struct TouchHabit
{
    float Tap = 0.1f, Push = 0.7f; // seconds that he holds a button, and what drives
    double Haste = 0;              // above 0 he doesn't wait, but tries on and on, with such pauses
    float Slip = 0;                // how far his finger slides meanwhile, in heights of the canvas
    float Slant = 0;               // degrees between a stroke that he is shown and what he makes of it
};

/// A scripted thumb that plays as people do: it looks for things on the screen, and touches them where they are.
///
///     co_await thumb.TapAsync(startScreen, "Battle");
///     co_await thumb.ShootAsync(player, opponent.Position());
class Thumb : public Living
{
public:
    /// Ends when it is cancelled, in the middle of whatever the thumb does.
    explicit Thumb(Token token, TouchHabit habit = {}) : token(std::move(token)), habit(habit) {}

    /// Whether a touch of that button would do something now, or he is in haste and tries.
    bool CanTap(const UIView& window, const std::string& button) const;

    /// Waits until a button of the window can be pressed, and presses it, unless the window goes before. Its name may
    /// be a path, "Values/Music".
    Task<> TapAsync(Ref<UIView> window, std::string button) const;

    /// Whether he would touch it now.
    bool CanTap(const Button& button) const { return habit.Haste > 0 || button.IsInteractable(); }

    /// Holds whatever lies there, for so many seconds.
    Task<> TouchAsync(Ref<RectTransform> element, float duration) const;

    /// Touches what a lesson asks for as he is used to.
    Task<> FollowAsync(const GenericControl& control) const;

    /// Draws this stroke as slowly as the hand that shows it. It is measured in heights of the canvas.
    Task<> CopyAsync(Vec2 stroke) const;

    /// Draws a stroke until the barrel stands as a hit on the target wants it, holds still, and lifts. Does
    /// nothing when it isn't the player's turn.
    Task<> ShootAsync(Ref<VehicleScope> player, Vec3 target) const;

    /// A tap or a drag from anywhere, in every other case from something that can be pressed.
    static Stroke Fumble(Random& random);

private:
    Token token;
    TouchHabit habit;
};

} // namespace KV
