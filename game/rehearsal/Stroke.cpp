/*
 * Reads and writes strokes as text, also for JSON, and plays them as touches of a finger. Places
 * are fractions of the display until SendTouch turns them into its units.
 */
#include "game/rehearsal/Stroke.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Clock.h"
#include "engine/data/Json.h"
#include "engine/host/Application.h"

#include <boost/json/value.hpp>
#include <cmath>
#include <cstdio>
#include <fmt/format.h>

namespace KV
{

void Stroke::Mark(Marks<Stroke>& marks)
{
    marks.Shape(
        [](const JsonValue& from, Stroke& to) {
            // Null when the JSON value is no string, which ends in the same error as unreadable
            // text.
            const auto* text = from.if_string();
            const std::optional<Stroke> stroke = text ? ReadStroke(std::string(*text)) : std::nullopt;
            if (!stroke) throw JsonError("Expected a stroke such as \"0.7,0.25 to 0.72,0.37 in 0.4, lift after 0.6\"");
            to = *stroke;
        },
        [](const Stroke& from, JsonValue& to) { to = WriteStroke(from); });
}

std::optional<Stroke> ReadStroke(const std::string& text)
{
    Stroke stroke;
    int end = -1;
    // %n stores how far the reading came and is not counted, so 5 means that the lift part is
    // missing and the finger lifts at the end of the movement. "0.7,0.25 to 0.72,0.37 in 0.4" ends
    // at 28, its full length. Anything left over makes end differ from the size, and the text is
    // refused.
    const int count =
        std::sscanf(text.c_str(), "%f,%f to %f,%f in %f %n, lift after %f %n", &stroke.From.x, &stroke.From.y,
                    &stroke.To.x, &stroke.To.y, &stroke.Duration, &end, &stroke.Lift, &end);
    if (count == 5) stroke.Lift = stroke.Duration;
    // One infinite or NaN number makes the sum infinite or NaN, so a single test covers all six.
    const float sum = stroke.From.x + stroke.From.y + stroke.To.x + stroke.To.y + stroke.Duration + stroke.Lift;
    const bool isWhole = end == static_cast<int>(text.size()) && std::isfinite(sum);
    return isWhole && stroke.Duration >= 0 && stroke.Lift >= 0 ? std::optional<Stroke>(stroke) : std::nullopt;
}

// fmt writes the shortest digits that read back as the same float, so ReadStroke returns an equal
// stroke.
std::string WriteStroke(const Stroke& stroke)
{
    return fmt::format("{},{} to {},{} in {}, lift after {}", stroke.From.x, stroke.From.y, stroke.To.x, stroke.To.y,
                       stroke.Duration, stroke.Lift);
}

// On a display 1920 wide, x = 0.5 is sent as 960.
void SendTouch(TouchEvent::Kind what, Vec2 place, int finger)
{
    Application& application = Application::Current();
    application.Send(TouchEvent{what, finger, place.x * static_cast<float>(application.Display().Width()),
                                place.y * static_cast<float>(application.Display().Height())});
}

Task<> DrawAsync(Stroke stroke, Token token, int finger)
{
    const double beginning = Clock::Current().UnscaledNow();
    SendTouch(TouchEvent::Kind::Down, stroke.From, finger);
    for (bool isDown = true; isDown;)
    {
        // Settle turns a cancelled wait into an outcome instead of an exception, so the loop still
        // sends Up and no finger stays down.
        const Outcome<> frame = co_await Settle(NextFrame(token));
        const auto time = static_cast<float>(Clock::Current().UnscaledNow() - beginning);
        isDown = frame.HasValue() && time < stroke.Lift;
        SendTouch(isDown ? TouchEvent::Kind::Moved : TouchEvent::Kind::Up, stroke.PlaceAt(time), finger);
    }
    // Cancellation is passed on to the caller only now, after the finger has been lifted.
    token.ThrowIfCancelled();
}

} // namespace KV
