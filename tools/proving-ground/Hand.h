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
    Hand(KV::Skarnhold::ProvingGround& ground, std::vector<Step> steps, std::filesystem::path pictures);

    void Play();

private:
    struct Stroke
    {
        Step What;
        double Began = 0;
        KV::Skarnhold::VehicleAimAngles Before;
        int Moves = 0, LateFrames = 0;
    };

    void Begin(const Step& step);
    void Drag();
    void Tell(const Stroke& stroke) const;
    void Send(Engine::TouchEvent::Kind kind, Engine::Vec2 place, int finger) const;
    double Now() const;

    KV::Skarnhold::ProvingGround& ground;
    std::vector<Step> steps;
    std::filesystem::path pictures;
    double start = 0;
    std::optional<Stroke> stroke;
    std::optional<double> release; // of the held button
    Engine::Vec2 button;
    std::string picture;
};
