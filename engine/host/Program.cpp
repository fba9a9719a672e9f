#include "engine/host/Program.h"

#include <cstdio>
#include <exception>
#include <vector>

namespace Engine
{

int RunProgram(int count, char** arguments, int (*run)(Arguments), std::string_view usage)
{
    try
    {
        return run(std::vector<std::string_view>(arguments + 1, arguments + count));
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "%s\n%.*s", error.what(), static_cast<int>(usage.size()), usage.data());
        return 1;
    }
}

} // namespace Engine
