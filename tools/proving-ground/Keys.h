#pragma once

#include "engine/core/Subscription.h"
#include "engine/host/WindowEvent.h"
#include "game/rehearsal/proving/ProvingGround.h"

/// What a person does in the window besides driving and aiming:
///
///     1 to 8    a lane                     M    mend all craters
///     Q E       wind to the left, right    P    save a picture
///     R         back to the start            [ ]  another projectile
class Keys
{
public:
    Keys(KV::ProvingGround& ground, std::string lane, float windDegrees);

private:
    void Press(const std::string& key);
    void Enter(const std::string& name);
    void TurnWind(float change);
    void Load(int change);

    KV::ProvingGround& ground;
    std::string lane;
    float windDegrees;
    int pictures = 0;
    Engine::Subscription events;
};
