/*
 * Turns key presses into changes of the proving ground. The handler passes each pressed key to
 * Press, which picks the action; the fields keep the lane and the wind, so that later keys go on
 * from there.
 */
#include "tools/proving-ground/Keys.h"

#include "engine/async/Combine.h"
#include "engine/host/Application.h"
#include "engine/render/Graphics.h"
#include "game/rehearsal/proving/Arsenal.h"

#include <algorithm>
#include <cstdio>
#include <fmt/format.h>

using namespace Engine;

// The subscription is the last field: the handler finds the others ready, and it ends before they
// do.
Keys::Keys(KV::ProvingGround& ground, std::string lane, float windDegrees)
    : ground(ground), lane(std::move(lane)), windDegrees(windDegrees),
      events(Application::Current().OnWindowEvent(WindowLayer::DebugPanel, [this](const WindowEvent& event) {
          if (const auto* key = std::get_if<KeyEvent>(&event); key && key->IsDown) Press(key->Key);
          return false;
      }))
{}

void Keys::Press(const std::string& key)
{
    const std::vector<std::string> lanes = ground.Lanes();
    // "1" gives 0, the first lane, and "0" gives -1, as longer key names do.
    const int number = key.size() == 1 ? key[0] - '1' : -1;
    if (number >= 0 && number < std::ssize(lanes)) Enter(lanes[static_cast<std::size_t>(number)]);
    if (key == "R") Enter(lane);
    if (key == "Q") TurnWind(-1);
    if (key == "E") TurnWind(1);
    if (key == "[") Load(-1);
    if (key == "]") Load(1);
    if (key == "M") Forget(ground.Mend());
    if (key == "P") CaptureFrame().Save(fmt::format("proving-{}.png", ++pictures));
}

void Keys::Enter(const std::string& name)
{
    lane = name;
    ground.Enter(lane);
    std::printf("Lane %s\n", lane.c_str());
}

void Keys::Load(int change)
{
    const std::vector<std::string> kinds = KV::ListArsenal();
    const auto present = std::ranges::find(kinds, ground.Ammunition) - kinds.begin();
    // Adding the size keeps the sum from going below zero, where % would stay negative: of five
    // kinds, one back from 0 is (0 - 1 + 5) % 5 = 4, the last.
    ground.Ammunition = kinds[static_cast<std::size_t>((present + change + std::ssize(kinds)) % std::ssize(kinds))];
    ground.Enter(lane);
    std::printf("%s\n", ground.Ammunition.c_str());
}

void Keys::TurnWind(float change)
{
    windDegrees = std::clamp(windDegrees + change, -20.f, 20.f);
    ground.TurnWind(windDegrees);
    std::printf("Wind %+.0f degrees\n", static_cast<double>(windDegrees));
}
