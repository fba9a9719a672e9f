#pragma once

#include <cstdint>
#include <deque>
#include <filesystem>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <variant>

namespace Partners
{

/// Writes reports into a file, one line of JSON each, without waiting for the disk. A text that holds a JSON object
/// stands there as that object. Beyond 5 MiB a new file begins, and the one before stays as "….old".
class ReportLog
{
public:
    explicit ReportLog(std::filesystem::path file) : file(std::move(file)) {}

    ~ReportLog() { Flush(); }

    ReportLog(const ReportLog&) = delete;
    ReportLog& operator=(const ReportLog&) = delete;

    using Value = std::variant<std::string_view, std::int64_t, double>;

    void Write(std::string_view name, std::initializer_list<std::pair<std::string_view, Value>> values);

    bool HasWaiting() const { return !waiting.empty(); }

    /// Hands to the system what was written since the last time.
    void Flush();

    const std::deque<std::string>& Recent() const { return recent; }

private:
    const std::filesystem::path file;
    std::string waiting;
    std::deque<std::string> recent;
    bool hasFailed = false;
};

} // namespace Partners
