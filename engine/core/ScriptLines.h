#pragma once

#include "engine/core/Math.h"

#include <functional>
#include <istream>
#include <string>

namespace Engine
{

/// Gives a text to `read` line by line, without comments, which begin with //, and without empty lines. Throws
/// InvalidDataError for the first line that `read` refuses or doesn't read to its end.
void ReadScriptLines(const std::string& text, const std::function<bool(std::istream& words)>& read);

/// A position as "10,12,0".
bool ReadPlace(std::istream& words, Vec3& place);

/// Whether the next word is this one.
bool ReadWord(std::istream& words, std::string_view expected);

} // namespace Engine
