#pragma once

#include <functional>
#include <sys/types.h>

/// A copy of this process that does one thing, for tests of what a kill leaves behind. It dies with this object, and
/// with the thread that made it.
///
///     ChildProcess writer([&](int) {
///         while (true)
///             WriteFile(file, content);
///     });
///     usleep(500);
///     writer.Kill();
class ChildProcess
{
public:
    /// What `act` writes to `report` can be read from `Reports`. Throws when the system has no room for a process more.
    explicit ChildProcess(const std::function<void(int report)>& act);
    ~ChildProcess();
    ChildProcess(const ChildProcess&) = delete;
    ChildProcess& operator=(const ChildProcess&) = delete;

    /// Whether it was still at work.
    bool Kill();

    /// Waits for its end. Whether it got there without an error.
    bool Finish();

    /// Ends with the process; what it has said before it was killed can still be read.
    int Reports() const { return reports; }

private:
    int Await();

    pid_t process = 0; // 0 once it has ended
    int reports = -1;
};
