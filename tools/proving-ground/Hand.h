#pragma once

#include "engine/host/WindowEvent.h"
#include "game/battle/VehicleFireSystem.h"
#include "game/battle/aim/VehicleAimSystem.h"
#include "game/rehearsal/proving/ProvingGround.h"
#include "tools/proving-ground/Script.h"

#include <filesystem>

/// Plays a script on the screen, frame by frame, and tells of each stroke what it did to the barrel.
class Hand
{
public:
    Hand(KV::ProvingGround& ground, std::vector<Step> steps, std::filesystem::path pictures);

    void Play();

private:
    struct Trial
    {
        Engine::Task<> Drawing;
        double End = 0; // of the finger's way
        KV::VehicleAimAngles Before;
        int Moves = 0, LateFrames = 0;
    };

    void Begin(const Step& step);
    void FollowStroke();
    void Tell(const Trial& stroke) const;
    double Now() const;

    KV::ProvingGround& ground;
    std::vector<Step> steps;
    std::filesystem::path pictures;
    double start = 0;
    std::optional<Trial> stroke;
    std::optional<double> release; // of the held button
    Engine::Vec2 button;
    std::string picture;
};
