/*
 * Runs a text of steps, parted by semicolons, against the running application. RunDebugScript cuts
 * off one step after the other, and RunStep tells by the first word what to do, while TakeWord
 * shortens the step to what follows that word. A step without a known word is the path of an
 * option in DebugPanel. Waiting happens in coroutines, so frames go on meanwhile.
 */
#include "engine/debug/internal/DebugScript.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/debug/DebugPanel.h"
#include "engine/debug/SystemDialogs.h"
#include "engine/host/Application.h"
#include "engine/render/Graphics.h"

#include <fmt/format.h>
#include <functional>

namespace Engine
{

namespace
{

/// Takes a word with the space behind it off the step.
bool TakeWord(std::string_view& step, std::string_view word)
{
    // The word must end with the step or before a space: "wait 2" leaves "2", "quit" leaves
    // nothing, and "waiting" isn't taken for "wait".
    if (!step.starts_with(word) || (step.size() > word.size() && step[word.size()] != ' ')) return false;
    step = Trim(step.substr(word.size()));
    return true;
}

/// Tries in every frame, since options and dialogs come and go with the game.
Task<> KeepTrying(std::function<bool()> attempt, std::string what)
{
    constexpr double patience = 30; // seconds
    const Moment end(patience, Time::Unscaled);
    while (!attempt())
    {
        if (end.HasCome()) throw KeyNotFoundError(fmt::format("\"{}\" didn't appear.", what));
        co_await NextFrame(Application::Current().ExitToken());
    }
}

/// A short touch, at a place given as in a picture: pixels from the left and from the top.
Task<> Tap(std::string place)
{
    Application& application = Application::Current();
    const std::size_t space = place.find(' ');
    const auto x = ParseNumber<float>(place.substr(0, space));
    const auto y = ParseNumber<float>(space == std::string::npos ? "" : Trim(std::string_view(place).substr(space)));
    if (!x || !y) throw InvalidDataError("\"tap\" needs two numbers, x and y.");
    // Touches count from the bottom: in a window 960 high, 100 from the top becomes 860.
    TouchEvent touch{.X = *x, .Y = static_cast<float>(application.Display().Height()) - *y};
    for (const TouchEvent::Kind what : {TouchEvent::Kind::Down, TouchEvent::Kind::Up})
    {
        touch.What = what;
        application.Send(touch);
        co_await NextFrame(application.ExitToken());
    }
}

Task<> RunStep(std::string text)
{
    const Token exit = Application::Current().ExitToken();
    std::string_view step = text;
    if (TakeWord(step, "wait"))
        co_await Delay(ParseNumber<double>(step).value_or(0), exit, Time::Unscaled);
    else if (TakeWord(step, "press"))
        co_await KeepTrying([step] { return SystemDialogs::Current().Press(step); }, std::string(step));
    else if (TakeWord(step, "tap"))
        co_await Tap(std::string(step));
    else if (TakeWord(step, "show"))
        DebugPanel::Current().Show(step);
    else if (TakeWord(step, "picture"))
    {
        if (!Application::Current().Display().CanDraw()) throw InvalidOperationError("Nothing is drawn.");
        co_await NextFrame(exit, Phase::EndOfFrame);
        CaptureFrame().Save(step);
    }
    else if (TakeWord(step, "quit"))
        Application::Current().Quit();
    else
    {
        // Only the first equals sign counts: "a=b=c" writes "b=c" to "a". Without one, the path is
        // run.
        const std::size_t equals = step.find('=');
        const std::string path(Trim(step.substr(0, equals)));
        const DebugPanel& panel = DebugPanel::Current();
        // The lambda may hold references, since this coroutine keeps path and panel while it waits
        // here.
        co_await KeepTrying([&] { return panel.Has(path); }, path);
        equals == std::string_view::npos ? panel.Run(path) : panel.Write(path, Trim(step.substr(equals + 1)));
    }
}

} // namespace

Task<> RunDebugScript(std::string script)
{
    const Token exit = Application::Current().ExitToken();
    do
        co_await NextFrame(exit);
    while (DebugPanel::Current().HoldsScript);
    for (std::string_view rest = script; !rest.empty(); co_await NextFrame(exit))
    {
        // After the last semicolon, find gives npos, and min makes it the length of the rest. From
        // "show A; wait 2", the first 6 characters are taken, and " wait 2" stays.
        const std::size_t end = std::min(rest.size(), rest.find(';'));
        const std::string step(Trim(rest.substr(0, end)));
        rest.remove_prefix(std::min(rest.size(), end + 1));
        if (step.empty()) continue;
        Log::Info("Script: " + step);
        // A failure ends up in the outcome and is logged, so the next step still gets its turn.
        const Outcome<> outcome = co_await Settle(RunStep(step));
        if (outcome.IsFailed()) Log::Exception(outcome.Failure());
    }
}

} // namespace Engine
