#pragma once

#include "engine/host/Settings.h"

namespace Engine
{

/// What `run` gives when it can't make sense of the arguments: how the program is used is printed.
inline constexpr int WronglyUsed = 2;

/// All that the main function of a program does: runs it with what stands behind its name, and says what ended it when
/// it throws. The result is its exit code. `--help` prints `usage` and all settings instead.
int RunProgram(int count, char** arguments, int (*run)(const Settings& given), std::string_view usage);

} // namespace Engine
