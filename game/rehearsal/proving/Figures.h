#pragma once

#include <string>

namespace KV
{

/// How all tanks drive, as the developers want it; from the project's top. The program proving-ground renews it.
constexpr const char* FiguresFile = "game/rehearsal/proving/Figures.txt";

/// All lines that differ: in a word, or in a number by more than a tenth. Between them, lines may come and go.
std::string FindStrayFigures(const std::string& wanted, const std::string& found);

/// Puts them in place of the file's old ones, below the comment with which it begins.
void RenewFigures(const std::string& file, const std::string& figures);

} // namespace KV
