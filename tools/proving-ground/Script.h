#pragma once

#include "engine/core/Math.h"

#include <optional>
#include <string>
#include <vector>

/// One line of a script: what the hand does, and when. Places are parts of the screen, from the bottom left.
struct Step
{
    double At = 0;
    std::string Verb;           // lane, hold, drag, show, picture
    std::string Name;           // of the lane, the button or the picture
    double Duration = 0;        // of a hold or a drag
    Engine::Vec2 From, To;      // of a drag; of an aim to show, its yaw and pitch
    std::optional<double> Lift; // how long after its beginning a drag ends; none: when it has come to its end
};

///     0.5  hold Forward 3
///     4.0  drag 0.7,0.25 to 0.72,0.37 in 0.4, lift after 0.6
///     4.8  show 10,25                 // an aim to copy: yaw and pitch
///     4.8  picture aim.png
///
/// Throws an Error that names the line.
std::vector<Step> ReadScript(const std::string& text);
