#pragma once

#include <boost/describe/class.hpp>
#include <string>

namespace KV
{

struct SettingsSaveData
{
    bool IsSoundsEnabled = false;
    bool IsMusicEnabled = false;
    bool IsHapticEnabled = false;
    float RenderScale = 0;
    bool IsValid = false; // was ever written: until then the others say nothing
    std::string Locale;   // "de"
};

BOOST_DESCRIBE_STRUCT(SettingsSaveData, (),
                      (IsSoundsEnabled, IsMusicEnabled, IsHapticEnabled, RenderScale, IsValid, Locale))

} // namespace KV
