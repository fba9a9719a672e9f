#include "engine/audio/Sounds.h"
#include "engine/debug/DebugPage.h"
#include "engine/debug/DebugPanel.h"
#include "engine/debug/SystemDialogs.h"
#include "engine/host/Application.h"
#include "engine/net/HttpClient.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace
{

/// What nobody uses at the moment: compare with the empty frame of the application.
void FrameWithIdleRooms(benchmark::State& state)
{
    Application application;
    (void)HttpClient::Current();
    (void)Sounds::Current();
    (void)SystemDialogs::Current();
    DebugPage page("Game");
    page.Value("Player", "Gold", [] { return 5; });
    for (auto _ : state)
        application.Step(1.0 / 60);
}

BENCHMARK(FrameWithIdleRooms);

} // namespace
