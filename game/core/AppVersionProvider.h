#pragma once

#include <string>

namespace KV
{

class AppVersionProvider
{
public:
    /// As players read it: the publisher's build version, or else that of the program.
    static std::string Version();
};

} // namespace KV
