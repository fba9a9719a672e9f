#pragma once

#include "tools/yard/Shot.h"

#include <string>
#include <vector>

/// One line of a script.
struct Step
{
    double At = 0;    // seconds from the start
    std::string Verb; // the second word of the line
    std::string Name; // of the object, the effect or the picture
    Engine::Vec3 From, To;
    Shot Shot;
    float Value = 0; // a number of hits, a speed, a part in percent, or a switch
};

/// Places are world positions, names with blanks stand in quotation marks:
///
///     0.0  look -4,9,0 to 8,4,14
///     0.5  hit Tower at 2.1,0.6,-1.2 radius 0.8 paint #282018 0.3
///     0.5  shoot from 0,3,-20 to 0,2,0 radius 1 depth 0.3        // whatever stands in the way
///     0.5  hit "Farmhouse/South wall" at 6,5,18                    // a part of a structure
///     0.5  pierce from 8,6,10 to 8,6,30 radius 0.4               // all that stands along the line, in one frame
///     1.0  volley "Wall 1" 60 radius 0.5                         // all in one frame, all over it
///     1.0  roll from 3,3,-2 to 3,3,9 8                           // a ball, and its speed
///     2.0  collapse Tower on
///     2.0  protect Tower on                                      // the cells that hold it
///     2.0  threshold Tower 25
///     2.0  debris Lumps                                          // what hits throw: a file of assets/Debris,
///     2.0  falls Ruin                                            // or None, or Pieces; and what becomes of islands
///     3.0  picture after.png
///     3.0  strip fall.png                                        // six moments of the next seven seconds
///     3.0  recover Tower                                         // a structure with all its parts
///
/// Pieces is how it begins: they are set beside the object, each in a colour of its own. Throws an Error that names the
/// line.
std::vector<Step> ReadScript(const std::string& text);
