#include "tests/support/ChildProcess.h"

#include "engine/core/Errors.h"

#include <cerrno>
#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace Engine;

namespace
{

/// An error ends it at once: what the parent has on its stack stays the parent's.
[[noreturn]] void Act(const std::function<void(int)>& act, int report) noexcept
{
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    act(report);
    _exit(0);
}

} // namespace

ChildProcess::ChildProcess(const std::function<void(int)>& act)
{
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) throw Error(std::string("There can be no further pipe: ") + std::strerror(errno));
    const pid_t child = fork();
    if (child == 0)
    {
        close(ends[0]); // so that it can't write any more when nobody listens
        Act(act, ends[1]);
    }
    const int reason = errno;
    close(ends[1]);
    if (child < 0) // as a target of `kill`, that would be everybody
    {
        close(ends[0]);
        throw Error(std::string("There can be no further process: ") + std::strerror(reason));
    }
    process = child;
    reports = ends[0];
}

ChildProcess::~ChildProcess()
{
    Kill();
    close(reports);
}

bool ChildProcess::Kill()
{
    if (process == 0) return false;
    kill(process, SIGKILL);
    const int status = Await();
    return WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL;
}

bool ChildProcess::Finish()
{
    return process != 0 && Await() == 0;
}

int ChildProcess::Await()
{
    int status = -1;
    while (waitpid(process, &status, 0) < 0 && errno == EINTR)
        ;
    process = 0;
    return status;
}
