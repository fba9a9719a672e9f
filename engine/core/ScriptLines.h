#pragma once

#include <functional>
#include <istream>
#include <string>

namespace Engine
{

/// Gives a text to `read` line by line, without comments, which begin with //, and without empty lines. Throws
/// InvalidDataError for the first line that `read` refuses or doesn't read to its end.
void ReadScriptLines(const std::string& text, const std::function<bool(std::istream& words)>& read);

} // namespace Engine
