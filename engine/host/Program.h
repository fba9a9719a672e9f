#pragma once

#include <span>
#include <string_view>

namespace Engine
{

using Arguments = std::span<const std::string_view>;

/// All that the main function of a program does: runs it with the arguments behind its name, and says what ended it
/// when it throws, followed by how it is used. The result is its exit code.
int RunProgram(int count, char** arguments, int (*run)(Arguments), std::string_view usage = {});

} // namespace Engine
