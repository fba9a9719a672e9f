#include "game/core/publisher/MoravelApp.h"

#include "engine/host/Application.h"
#include "partners/MoravelSdk.h"

namespace KV
{

MoravelApp& MoravelApp::Current()
{
    return Application::Current().Shared<MoravelApp>();
}

void MoravelApp::Init()
{
    Partners::MoravelSdk::Current().Start({
        .AppKey = Application::Current().Settings().Text("moravel-key"),
        .DisableAutoBanner = true,
        .NonConfirmedPurchaseReceived = [] { Current().NonConfirmedPurchaseReceived.Raise(); },
    });
}

} // namespace KV
