#pragma once

#include "engine/data/TypeOf.h"

#include <string>

namespace KV
{

/// Which build this is, from the text that the build leaves among the resources. Empty where there is none.
struct BuildInfo
{
    std::string BuildNumber, Date;
    std::string IP, MachineInfo; // of the machine that made it; empty in a player's build

    static const BuildInfo& Data();

    /// In one line, for reports.
    std::string ToString() const;
};
BOOST_DESCRIBE_STRUCT(BuildInfo, (), (BuildNumber, Date, IP, MachineInfo))

} // namespace KV
