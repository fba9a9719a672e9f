#pragma once

#include "engine/core/Errors.h"
#include "engine/core/Living.h"
#include "engine/core/Subscription.h"

#include <exception>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine
{

enum class LogLevel
{
    Info,
    Warning,
    Error,
    Exception
};

struct LogEntry
{
    LogLevel Level = LogLevel::Info;
    std::string Text; // `<b>` … `</b>` marks what is bold, `<color=blue>` … `</color>` what has a colour
    int Context = 0;  // instance id of the object that speaks, or 0

    /// For whoever draws neither. A mark without its partner is part of somebody's text, and stays.
    std::string PlainText() const;
};

/// The program's diary. Callable from any thread; texts are kept verbatim.
class Log
{
public:
    static void Info(std::string_view text, const Living* context = nullptr);
    static void Warning(std::string_view text, const Living* context = nullptr);
    static void Error(std::string_view text, const Living* context = nullptr);
    static void Exception(const std::exception_ptr& error, const Living* context = nullptr);
    static void Write(LogEntry entry);

    using Sink = std::function<void(const LogEntry&)>;

    /// Sinks hear each entry inside the call, on the thread that logs, one entry at a time.
    static Subscription AddSink(Sink sink);

    /// Prints entries on the program's error output, as plain text.
    static Subscription AddConsole();
};

/// For calls to others whose failure must not stop the caller. The call may end the context.
template <class Call>
void LogErrors(Call call, const Living* context = nullptr) noexcept
{
    const int id = context ? context->InstanceId() : 0;
    try
    {
        call();
    }
    catch (...)
    {
        Log::Write({LogLevel::Exception, DescribeError(std::current_exception()), id});
    }
}

/// Takes all entries for itself while it lives; the innermost capture wins. In tests, an error entry that no capture
/// took fails the test in which it appeared.
class LogCapture
{
public:
    LogCapture();
    ~LogCapture();
    LogCapture(const LogCapture&) = delete;
    LogCapture& operator=(const LogCapture&) = delete;

    std::vector<LogEntry> Entries() const;
    bool Contains(std::string_view text) const;
    void Clear();

private:
    struct State;
    std::shared_ptr<State> state;
};

} // namespace Engine
