#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/core/Math.h"
#include "engine/data/TypeOf.h"
#include "engine/host/WindowEvent.h"
#include "game/common/UsingEngine.h"

#include <optional>
#include <string>

namespace KV
{

/// The way of a finger over the screen. Places are parts of the screen, from the bottom left; times are seconds. As a
/// text, in which the lift may be left out:
///
///     0.7,0.25 to 0.72,0.37 in 0.4, lift after 0.6
struct Stroke
{
    Vec2 From, To;
    float Duration = 0;
    float Lift = 0; // since the beginning

    Vec2 PlaceAt(float time) const { return time < Duration ? Lerp(From, To, time / Duration) : To; }

    bool operator==(const Stroke&) const = default;

    static void Mark(Marks<Stroke>& marks);
    BOOST_DESCRIBE_CLASS(Stroke, (), (From, To, Duration, Lift), (), ())
};

/// None when the text isn't that of a stroke.
std::optional<Stroke> ReadStroke(const std::string& text);
std::string WriteStroke(const Stroke& stroke);

/// Draws it on the application's screen as the frames go by. Who cancels it lifts the finger.
Task<> DrawAsync(Stroke stroke, Token token = {}, int finger = 0);

/// The next frame hears of it.
void SendTouch(TouchEvent::Kind what, Vec2 place, int finger = 0);

} // namespace KV
