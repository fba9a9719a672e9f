#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace KV
{

struct CareerReport
{
    std::string Story; // a line for each step
    std::vector<std::string> Faults;
    int Saves = 0, Starts = 0;
};

/// Plays a career in which anything happens in any order, adverts that end late and listeners that fail included. At
/// any save the program may end, and goes on from exactly that text. In each of these texts the books balance: there is
/// no price without its purchase, and no purchase without its price. It ends with the first fault.
CareerReport PlayRandomCareer(std::uint64_t seed, int steps);

} // namespace KV
