#pragma once

#include <filesystem>

/// Plays a minute of what a game sounds like, for ears and eyes: Minute.wav, and its picture with the left side above
/// the right one. Silence behind the load screen, menu music, a battle in which an engine drives past, shots, muted
/// sounds, and a victory.
void RecordMinute(const std::filesystem::path& folder);
