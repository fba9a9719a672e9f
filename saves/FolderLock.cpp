#include "saves/FolderLock.h"

#include "engine/core/Errors.h"
#include "engine/host/Folders.h"

#include <cerrno>
#include <fcntl.h>
#include <fmt/format.h>
#include <sys/file.h>
#include <unistd.h>

namespace Durabel
{

FolderLock::FolderLock(const std::filesystem::path& folder)
{
    Engine::MakeDataFolder(folder);
    // Programs that this one starts, such as a browser, must not inherit the lock and keep it.
    descriptor = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0 || flock(descriptor, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) return;
    close(descriptor);
    throw Engine::InvalidOperationError(fmt::format(
        "The game runs already, and two can't keep their saves in the same folder, {}. Close the other one, "
        "or start this one with a folder of its own: --data=FOLDER.",
        folder.string()));
}

FolderLock::~FolderLock()
{
    if (descriptor >= 0) close(descriptor);
}

} // namespace Durabel
