#include "engine/async/Task.h"

#include <string>

// Coroutines whose frame could not keep what they use.

using namespace Engine;

namespace
{

struct Plain
{
    // expected-error@*:* {{Nothing else can be kept while it waits}}
    Task<> Member() { co_return; }
};

struct Config
{
    int Value = 0;
};

// expected-error@*:* {{Nothing else can be kept while it waits}}
Task<int> Reference(const Config& config)
{
    co_return config.Value;
}

struct Other
{
    int Value = 0;
};

// expected-error@*:* {{Nothing else can be kept while it waits}}
Task<int> Pointer(Other* other)
{
    co_return other->Value;
}

// expected-error@*:* {{A coroutine takes text as a std::string, and a list as a std::vector}}
Task<int> View(std::string_view text)
{
    co_return static_cast<int>(text.size());
}

void Lambda()
{
    // expected-error@*:* {{A coroutine lambda takes its captures along}}
    (void)[x = 1]()->Task<int>
    {
        co_return x;
    }
    ();
}

} // namespace
