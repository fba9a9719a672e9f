/*
 * Turns reports into lines of JSON, which Write collects in memory and Flush appends to the file
 * in one go. The latest lines also stay in recent, whether or not they reach the disk.
 */
#include "partners/ReportLog.h"

#include "engine/core/DateTime.h"
#include "engine/core/Log.h"
#include "engine/data/Json.h"

#include <boost/json/object.hpp>
#include <boost/json/string.hpp>
#include <boost/json/value.hpp>
#include <fstream>

using namespace Engine;

namespace Partners
{

namespace
{

constexpr std::uintmax_t FileLimit = 5 << 20;
constexpr std::size_t MostRecent = 1000;

// A text with an opening brace that doesn't parse is kept as a plain string, so no report is lost.
JsonValue ToJson(std::string_view text)
{
    try
    {
        if (text.starts_with('{')) return ParseTree(text);
    }
    catch (const JsonError&)
    {}
    return boost::json::string(text);
}

JsonValue ToJson(auto number)
{
    return number;
}

} // namespace

void ReportLog::Write(std::string_view name, std::initializer_list<std::pair<std::string_view, Value>> values)
{
    boost::json::object line{{"Time", ToIso(UtcNow())}, {"Name", name}};
    for (const auto& [key, value] : values)
        std::visit([&](auto content) { line[key] = ToJson(content); }, value);
    recent.push_back(WriteTree(line));
    if (recent.size() > MostRecent) recent.pop_front();
    waiting += recent.back() + "\n";
}

void ReportLog::Flush()
{
    if (waiting.empty()) return;
    std::error_code none;
    create_directories(file.parent_path(), none);
    // Checked before appending: 5,242,000 bytes on the disk and 1,000 waiting exceed 5,242,880, so
    // the file is renamed first.
    if (const auto size = file_size(file, none); !none && size + waiting.size() > FileLimit)
        rename(file, file.string() + ".old", none);
    const bool isWritten{std::ofstream(file, std::ios::app | std::ios::binary) << waiting << std::flush};
    if (!isWritten && !std::exchange(hasFailed, true)) Log::Warning("Reports can't be written to " + file.string());
    // Dropped even after a failure, so the text can't pile up.
    waiting.clear();
}

} // namespace Partners
