/*
 * Declares two command line settings that Main.cpp defines, for sharing.
 */
#pragma once

#include "engine/host/Settings.h"

namespace KV
{

extern const Engine::Setting PicturesSetting, CountSetting;

} // namespace KV
