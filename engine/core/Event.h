#pragma once

#include "engine/core/Subscription.h"

#include <functional>
#include <string_view>
#include <vector>

namespace Engine
{

void LogHandlerError(std::string_view pattern); // logs the exception in flight; {0} in the pattern is its sentence

/// Tells others that something happened, inside the call, in the order of subscription:
///
///     Subscription subscription = timer.Expired.Subscribe([this](int turn) { … });
///
/// A handler that was removed meanwhile is skipped, one that was added during a raise waits for the next. Event and
/// subscription may go in any order, also from inside a handler.
template <class... Args>
class Event
{
public:
    using Handler = std::move_only_function<void(const Args&...)>;

    Event() = default;
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;

    ~Event() { Clear(); }

    Subscription Subscribe(Handler handler)
    {
        Entry* entry = new Entry(this, std::move(handler));
        entry->Hold();
        entries.push_back(entry);
        return Subscription(*entry);
    }

    /// The first error of a handler reaches the caller, and the handlers after it don't hear of the event.
    void Raise(const Args&... args)
    {
        Each([&](Entry& entry) { entry.handler(args...); });
    }

    /// Never throws: the error of a handler is logged under `failure`, such as "Saving failed: {0}", and the rest are
    /// told.
    void RaiseEach(std::string_view failure, const Args&... args) noexcept
    {
        Each([&](Entry& entry) {
            try
            {
                entry.handler(args...);
            }
            catch (...)
            {
                LogHandlerError(failure);
            }
        });
    }

    /// Drops everybody.
    void Clear()
    {
        for (Raising* raising = this->raising; raising; raising = raising->outer)
            raising->cleared = true;
        for (Entry* entry : std::exchange(entries, {}))
            entry->Drop();
        raising = nullptr;
    }

    bool HasSubscribers() const
    {
        for (const Entry* entry : entries)
            if (entry->event) return true;
        return false;
    }

private:
    struct Entry final : Registration
    {
        Entry(Event* event, Handler handler) : event(event), handler(std::move(handler)) {}

        void Remove() noexcept override
        {
            if (Event* owner = std::exchange(event, nullptr)) owner->Forget(*this);
        }

        void Drop()
        {
            event = nullptr;
            Release();
        }

        Event* event; // null once removed
        Handler handler;
    };

    /// One call of Raise; they nest. `cleared`: the entries it walks are gone, and perhaps the event as well.
    struct Raising
    {
        Raising* outer;
        bool cleared = false;
    };

    template <class Call>
    void Each(Call call)
    {
        if (entries.empty()) return;
        Raising now{raising};
        raising = &now;

        struct Leave
        {
            Event& event;
            Raising& now;

            ~Leave()
            {
                if (now.cleared) return;
                event.raising = now.outer;
                if (!now.outer && event.hasRemoved) event.Sweep();
            }
        } leave{*this, now};

        const std::size_t count = entries.size();
        for (std::size_t i = 0; i < count && !now.cleared; i++)
        {
            Entry* entry = entries[i];
            if (!entry->event) continue;
            entry->Hold();

            struct Let
            {
                Entry* entry;

                ~Let() { entry->Release(); }
            } let{entry};

            call(*entry);
        }
    }

    void Forget(Entry& entry)
    {
        if (raising)
        {
            hasRemoved = true;
            return;
        }
        std::erase(entries, &entry);
        entry.Release();
    }

    void Sweep()
    {
        hasRemoved = false;
        std::vector<Entry*> gone;
        std::erase_if(entries, [&](Entry* entry) {
            if (!entry->event) gone.push_back(entry);
            return !entry->event;
        });
        for (Entry* entry : gone)
            entry->Release();
    }

    std::vector<Entry*> entries;
    Raising* raising = nullptr;
    bool hasRemoved = false;
};

} // namespace Engine
