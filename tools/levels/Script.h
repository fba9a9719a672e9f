#pragma once

#include "engine/core/Math.h"

#include <string>
#include <vector>

/// One line of a script.
struct Step
{
    double At = 0;    // seconds from the start
    std::string Verb; // the second word of the line
    std::string Name; // of the picture, or of a projectile
    Engine::Vec3 From, To;
};

/// What happens in a level, in world positions:
///
///     0.0  look 10,12,0 to 19,4,30
///     0.5  land Shell at 19,3.2,34      // goes off there, with all that it does to the land
///     0.5  picture after.png
///     0.5  strip fall.png               // six moments of the next seven seconds
///
/// Throws an Error that names the line.
std::vector<Step> ReadScript(const std::string& text);
