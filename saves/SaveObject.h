#pragma once

#include <boost/describe/class.hpp>
#include <string>

namespace Durabel
{

/// What a save file holds.
struct SaveObject
{
    std::string Data;    // the record, as JSON text
    std::string Version; // of the program that wrote it
    std::string Date;    // when, on the player's clock; for people only
};

BOOST_DESCRIBE_STRUCT(SaveObject, (), (Data, Version, Date))

} // namespace Durabel
