#include "engine/async/FrameLoop.h"
#include "engine/core/Log.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <gtest/gtest.h>
#include <unistd.h>

using namespace Engine;

namespace
{

constexpr unsigned PatienceInSeconds = 300; // a little less than CTest's own, which ends a test without a word

[[noreturn]] void EndHangingTest(int)
{
    std::fprintf(stderr, "This test has run for %u seconds. Tasks that still wait:\n", PatienceInSeconds);
    for (const std::string& name : FrameLoop::Pending())
        std::fprintf(stderr, "    %s\n", name.c_str());
    std::abort();
}

/// Besides its own expectations, a test fails when an error was logged that no LogCapture took, when it leaves a task
/// behind that never ends, and when it hangs.
class HouseRules : public testing::EmptyTestEventListener
{
    void OnTestStart(const testing::TestInfo&) override
    {
        console = Log::AddSink([](const LogEntry& entry) {
            if (entry.Level >= LogLevel::Error) ADD_FAILURE() << "Logged error: " << entry.Text;
        });
        if (!std::getenv("KILLS") && !std::getenv("MINUTES")) alarm(PatienceInSeconds); // who asks for more gets it
    }

    void OnTestEnd(const testing::TestInfo&) override
    {
        alarm(0);
        if (!FrameLoop::Pending().empty()) const FrameLoop last; // logs those that hang as it goes
        console.Reset();
    }

    Subscription console;
};

} // namespace

int main(int argc, char** argv)
{
    testing::InitGoogleTest(&argc, argv);
    std::signal(SIGALRM, EndHangingTest);
    testing::UnitTest::GetInstance()->listeners().Append(new HouseRules);
    return RUN_ALL_TESTS();
}

#if __has_feature(address_sanitizer)

/// Graphics drivers keep memory that the leak check can tell from ours only while they are loaded, so they stay.
extern "C" int dlclose(void*)
{
    return 0;
}

extern "C" const char* __lsan_default_suppressions()
{
    return "leak:libSDL2\n";
}

extern "C" const char* __lsan_default_options()
{
    return "print_suppressions=0";
}

#endif
