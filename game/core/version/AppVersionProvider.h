#pragma once

#include <string>

namespace KV
{

class AppVersionProvider
{
public:
    /// As players read it, "1.2.0 (345)": the publisher's build version, or else that of the program, and the number of
    /// the build.
    static std::string Version();
};

} // namespace KV
