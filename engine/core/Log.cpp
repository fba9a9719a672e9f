/*
 * Passes each log entry to the innermost capture or, when there is none, to the sinks. The calls
 * for the levels build an entry and hand it to Write, which picks the way; sinks and captures
 * enter themselves in one shared Diary. A single recursive mutex guards it and stays locked while
 * sinks run, so a slow sink holds up other threads that log.
 */
#include "engine/core/Log.h"

#include <algorithm>
#include <cstdio>
#include <mutex>

namespace Engine
{

struct LogCapture::State
{
    std::vector<LogEntry> entries;
};

namespace
{

struct Diary
{
    std::recursive_mutex mutex; // a sink may log
    std::vector<std::pair<int, std::shared_ptr<Log::Sink>>> sinks;
    std::vector<std::vector<LogEntry>*> captures;
    int lastSink = 0;
};

Diary& TheDiary()
{
    // Built on first use, so code that logs before main finds it ready.
    static Diary diary;
    return diary;
}

LogEntry Entry(LogLevel level, std::string_view text, const Living* context)
{
    // Keeps the id, not the pointer, so the entry may outlive its context.
    return {level, std::string(text), context ? context->InstanceId() : 0};
}

std::string WithoutMarks(std::string_view text, std::string_view opening, std::string_view closing)
{
    std::string plain;
    for (auto end = text.find(closing); end != text.npos; end = text.find(closing))
    {
        const std::string_view before = text.substr(0, end);
        // The nearest opening before the closing mark is its partner. Without one, start and
        // therefore bracket are npos, and the closing mark stays in the text.
        const std::size_t start = before.rfind(opening), bracket = before.find('>', start);
        if (bracket == text.npos)
            plain.append(before).append(closing);
        else
            plain.append(before.substr(0, start)).append(before.substr(bracket + 1));
        text.remove_prefix(end + closing.size());
    }
    return plain.append(text);
}

} // namespace

std::string LogEntry::PlainText() const
{
    return WithoutMarks(WithoutMarks(Text, "<b>", "</b>"), "<color=", "</color>");
}

void Log::Write(LogEntry entry)
{
    Diary& diary = TheDiary();
    std::scoped_lock lock(diary.mutex);
    if (!diary.captures.empty())
    {
        diary.captures.back()->push_back(std::move(entry));
        return;
    }
    // A copy, since a sink may add or remove sinks during the loop; the shared_ptr keeps a sink
    // alive even while it removes itself.
    const auto sinks = diary.sinks;
    for (const auto& [id, sink] : sinks)
        (*sink)(entry);
}

void Log::Info(std::string_view text, const Living* context)
{
    Write(Entry(LogLevel::Info, text, context));
}

void Log::Warning(std::string_view text, const Living* context)
{
    Write(Entry(LogLevel::Warning, text, context));
}

void Log::Error(std::string_view text, const Living* context)
{
    Write(Entry(LogLevel::Error, text, context));
}

void Log::Exception(const std::exception_ptr& error, const Living* context)
{
    Write(Entry(LogLevel::Exception, DescribeError(error), context));
}

Subscription Log::AddSink(Sink sink)
{
    Diary& diary = TheDiary();
    std::scoped_lock lock(diary.mutex);
    const int id = ++diary.lastSink;
    diary.sinks.emplace_back(id, std::make_shared<Sink>(std::move(sink)));
    return Subscription([id] {
        Diary& diary = TheDiary();
        std::scoped_lock lock(diary.mutex);
        std::erase_if(diary.sinks, [id](const auto& entry) { return entry.first == id; });
    });
}

Subscription Log::AddConsole()
{
    return AddSink([](const LogEntry& entry) {
        const char* mark = entry.Level == LogLevel::Info      ? ""
                           : entry.Level == LogLevel::Warning ? "Warning: "
                                                              : "Error: ";
        std::fprintf(stderr, "%s%s\n", mark, entry.PlainText().c_str());
    });
}

LogCapture::LogCapture() : state(std::make_shared<State>())
{
    Diary& diary = TheDiary();
    std::scoped_lock lock(diary.mutex);
    // A raw pointer into the state, so the destructor must take it out before the state goes.
    diary.captures.push_back(&state->entries);
}

LogCapture::~LogCapture()
{
    Diary& diary = TheDiary();
    std::scoped_lock lock(diary.mutex);
    // Found by address, not position: captures may end in any order.
    std::erase(diary.captures, &state->entries);
}

std::vector<LogEntry> LogCapture::Entries() const
{
    std::scoped_lock lock(TheDiary().mutex);
    return state->entries;
}

bool LogCapture::Contains(std::string_view text) const
{
    std::scoped_lock lock(TheDiary().mutex);
    return std::ranges::any_of(state->entries, [&](const LogEntry& entry) { return entry.Text.contains(text); });
}

void LogCapture::Clear()
{
    std::scoped_lock lock(TheDiary().mutex);
    state->entries.clear();
}

void LogHandlerError(std::string_view pattern)
{
    // Needs a caller inside a catch block; elsewhere there is no current exception.
    const std::string sentence = DescribeError(std::current_exception());
    std::string text(pattern);
    // Fills the first {0} only; a pattern without one is logged without the error's description.
    if (const auto place = text.find("{0}"); place != std::string::npos) text.replace(place, 3, sentence);
    Log::Error(text);
}

} // namespace Engine
