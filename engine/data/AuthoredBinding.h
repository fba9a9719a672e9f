#pragma once

#include <boost/describe/class.hpp>
#include <string>

namespace Engine
{

/// A member that an authored file binds to a view model in place of giving it a value: "{PlayerStatus.HealthPercents}",
/// "{OwnedCount} / {TotalCount}".
struct AuthoredBinding
{
    std::string Member; // from the component: "Content", "Tracks[0].Duration"
    std::string Text;
    std::string File; // these three only while files are checked
    int Line = 0, Column = 0;
};

BOOST_DESCRIBE_STRUCT(AuthoredBinding, (), (Member, Text, File, Line, Column))

} // namespace Engine
