/*
 * Passes the application's focus and pause changes on to the listeners, from Initialize until
 * Dispose.
 */
#include "game/core/events/ApplicationEventsHandler.h"

#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "game/common/UsingEngine.h"

namespace KV
{

void ApplicationEventsHandler::Initialize()
{
    Application& application = Application::Current();
    focus = application.FocusChanged.Subscribe([this](bool hasFocus) {
        // The error guard is inside the loop, so a failure ends one listener's call and not the
        // round.
        for (IApplicationFocusable& listener : focusableObjects)
            LogErrors([&] { listener.OnApplicationFocus(hasFocus); });
    });
    pause = application.PauseChanged.Subscribe([this](bool isPaused) {
        for (IApplicationPausable& listener : pausableObjects)
            LogErrors([&] { listener.OnApplicationPause(isPaused); });
    });
}

void ApplicationEventsHandler::Dispose()
{
    // Both callbacks capture this, so the subscriptions must end before the handler does.
    focus.Reset();
    pause.Reset();
}

} // namespace KV
