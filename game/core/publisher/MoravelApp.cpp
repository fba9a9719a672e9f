/*
 * Starts the publisher's SDK with the key from the settings and passes its word of an unconfirmed
 * purchase on as an event.
 */
#include "game/core/publisher/MoravelApp.h"

#include "engine/host/Application.h"
#include "partners/MoravelSdk.h"

namespace KV
{

namespace
{

const Setting KeySetting("moravel-key", "KEY", "is the game's key at its publisher");

} // namespace

MoravelApp& MoravelApp::Current()
{
    return Application::Current().Shared<MoravelApp>();
}

void MoravelApp::Init()
{
    // The callback looks the shared instance up when it runs, so it holds no pointer to this one.
    Partners::MoravelSdk::Current().Start({
        .AppKey = Application::Current().Settings().Text(KeySetting),
        .DisableAutoBanner = true,
        .NonConfirmedPurchaseReceived = [] { Current().NonConfirmedPurchaseReceived.Raise(); },
    });
}

} // namespace KV
