/*
 * Plays haptic presets on a virtual SDL game controller and counts the pulses that reach its heavy
 * motor. SDL calls back into Controller with each rumble while the application is stepped. The
 * controller is created before the application and can be detached early, to see that support ends
 * with it.
 */
#include "engine/audio/Haptics.h"
#include "engine/host/Application.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>
#include <vector>

using namespace Engine;

namespace
{

/// A game controller that notes how its motors are driven. Attached while it lives.
class Controller
{
public:
    Controller()
    {
        SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER);
        SDL_VirtualJoystickDesc wish{};
        wish.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
        wish.type = SDL_JOYSTICK_TYPE_GAMECONTROLLER;
        wish.naxes = SDL_CONTROLLER_AXIS_MAX;
        wish.nbuttons = SDL_CONTROLLER_BUTTON_MAX;
        // SDL hands this pointer back with each rumble, so the object must stay where it is while
        // attached.
        wish.userdata = this;
        wish.Rumble = [](void* self, Uint16 heavy, Uint16 light) {
            // A rumble of zero on both motors is a stop and is not counted as a pulse.
            if (heavy + light > 0) static_cast<Controller*>(self)->Pulses.push_back(heavy);
            return 0;
        };
        index = SDL_JoystickAttachVirtualEx(&wish);
    }

    ~Controller()
    {
        Detach();
        SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
    }

    void Detach()
    {
        // The index is negative after a failed attachment or an earlier Detach, so the destructor
        // may call this again.
        if (index >= 0) SDL_JoystickDetachVirtual(index);
        index = -1;
    }

    std::vector<int> Pulses; // of the heavy motor

private:
    int index;
};

TEST(Haptics, AreFeltOnAnAttachedController)
{
    Controller controller;
    Application application;
    Haptics& haptics = Haptics::Current();
    const auto play = [&](HapticPreset preset) {
        controller.Pulses.clear();
        haptics.Play(preset);
        // 60 steps of 0.01 seconds leave 0.6 seconds for the pulses of a preset to come.
        for (int i = 0; i < 60; i++)
            application.Step(0.01);
        return controller.Pulses.size();
    };
    EXPECT_EQ(play(HapticPreset::Success), 0u);
    EXPECT_FALSE(haptics.IsVersionSupported());

    haptics.Initialize();
    EXPECT_TRUE(haptics.IsVersionSupported() && haptics.HapticsEnabled() && haptics.MeetsAdvancedRequirements());
    EXPECT_EQ(play(HapticPreset::Success), 2u);
    EXPECT_EQ(play(HapticPreset::None), 0u);
    EXPECT_EQ(play(HapticPreset::RigidImpact), 1u);
    haptics.OutputEnabled = false;
    EXPECT_EQ(play(HapticPreset::HeavyImpact), 0u);
    EXPECT_EQ(haptics.LastPreset(), HapticPreset::HeavyImpact);
    // Five presets were asked for by now and four count. The one with the output off is still
    // remembered as the last.
    EXPECT_EQ(haptics.PlayCount(), 4);

    controller.Detach();
    EXPECT_FALSE(haptics.IsVersionSupported());
    haptics.OutputEnabled = true;
    EXPECT_EQ(play(HapticPreset::Success), 0u);
}

} // namespace
