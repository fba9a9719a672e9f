#pragma once

#include "game/rehearsal/Stroke.h"

#include <string>
#include <vector>

/// One line of a script: what the hand does, and when.
struct Step
{
    double At = 0;
    std::string Verb;    // lane, load, wind, put, hold, drag, show, picture
    std::string Name;    // of the lane, the projectile, the prop, the button or the picture
    double Duration = 0; // of a hold
    float Distance = 0;  // of a prop, ahead of the tank
    float Degrees = 0;   // of wind, positive to the right
    KV::Stroke Drag;
    Engine::Vec2 Aim; // to show: its yaw and pitch
};

///     0.0  load Grenade               // for the next lane
///     0.0  lane Craters
///     0.0  wind -8                    // degrees, positive to the right
///     0.0  put GroundMine 8           // metres ahead
///     0.5  hold Forward 3
///     4.0  drag 0.7,0.25 to 0.72,0.37 in 0.4, lift after 0.6
///     4.8  show 10,25                 // an aim to copy: yaw and pitch
///     4.8  picture aim.png
///
/// Throws an Error that names the line.
std::vector<Step> ReadScript(const std::string& text);
