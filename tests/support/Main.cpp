#include "engine/core/Log.h"

#include <gtest/gtest.h>

using namespace Engine;

/// An error in the log fails the test in which it appeared, unless a LogCapture took it.
int main(int argc, char** argv)
{
    testing::InitGoogleTest(&argc, argv);
    const Subscription console = Log::AddSink([](const LogEntry& entry) {
        if (entry.Level >= LogLevel::Error) ADD_FAILURE() << "Logged error: " << entry.Text;
    });
    return RUN_ALL_TESTS();
}
