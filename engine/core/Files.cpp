#include "engine/core/Files.h"

#include "engine/core/Errors.h"

#include <array>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <fmt/format.h>
#include <mutex>
#include <sys/stat.h>
#include <unistd.h>
#include <vector>

namespace Engine
{

namespace
{

[[noreturn]] void Fail(std::string_view what, const std::filesystem::path& file)
{
    throw Error(fmt::format("The file {} can't be {}: {}.", file.string(), what, std::strerror(errno)));
}

class OpenFile
{
public:
    OpenFile(const std::filesystem::path& path, int flags, mode_t rights = 0)
        : descriptor(open(path.c_str(), flags | O_CLOEXEC, rights))
    {}

    ~OpenFile()
    {
        if (descriptor >= 0) close(descriptor);
    }

    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;

    bool IsOpen() const { return descriptor >= 0; }

    bool Write(std::string_view content)
    {
        while (!content.empty())
        {
            const ssize_t written = write(descriptor, content.data(), content.size());
            if (written < 0 && errno != EINTR) return false;
            if (written > 0) content.remove_prefix(static_cast<std::size_t>(written));
        }
        return true;
    }

    bool Read(std::string& content)
    {
        struct stat facts{};
        if (fstat(descriptor, &facts) != 0) return false;
        std::size_t length = 0;
        content.resize(static_cast<std::size_t>(facts.st_size) + 1);
        while (const ssize_t count = read(descriptor, content.data() + length, content.size() - length))
        {
            if (count < 0 && errno != EINTR) return false;
            if (count > 0) length += static_cast<std::size_t>(count);
            if (length == content.size()) content.resize(content.size() * 2);
        }
        content.resize(length);
        return true;
    }

    bool Sync() { return fsync(descriptor) == 0; }

private:
    int descriptor;
};

/// Two threads that write the same file take turns, for they share its temporary neighbour.
std::mutex& TurnFor(const std::filesystem::path& file)
{
    static std::array<std::mutex, 16> turns;
    return turns[hash_value(file) % turns.size()];
}

/// Also where a file takes the place of an empty folder, or a folder that of a file.
bool Move(const std::filesystem::path& from, const std::filesystem::path& to)
{
    if (std::rename(from.c_str(), to.c_str()) == 0) return true;
    if (errno != EISDIR && errno != ENOTDIR) return false;
    return std::remove(to.c_str()) == 0 && std::rename(from.c_str(), to.c_str()) == 0;
}

bool Exchange(const std::filesystem::path& one, const std::filesystem::path& other)
{
    return renameat2(AT_FDCWD, one.c_str(), AT_FDCWD, other.c_str(), RENAME_EXCHANGE) == 0;
}

/// Never are both names the same file, or a damage would cost both; only a file system that can't exchange two files
/// has that moment.
bool PutInPlace(const std::filesystem::path& fresh, const std::filesystem::path& file,
                const std::filesystem::path& backup)
{
    if (backup.empty()) return std::rename(fresh.c_str(), file.c_str()) == 0;
    if (Exchange(fresh, file))
    {
        if (Move(fresh, backup)) return true;
        const int reason = errno;
        Exchange(fresh, file);
        errno = reason;
        return false;
    }
    if (errno != ENOENT && access(file.c_str(), F_OK) == 0) // it may be the fresh one that is gone
    {
        std::remove(backup.c_str());
        if (link(file.c_str(), backup.c_str()) != 0 && !Move(file, backup)) return false;
    }
    return Move(fresh, file);
}

void Replace(const std::filesystem::path& file, std::string_view content, mode_t rights,
             const std::filesystem::path& backup = {})
{
    const std::filesystem::path folder = file.has_parent_path() ? file.parent_path() : ".";
    std::error_code ignored; // opening the file tells what is wrong with its folder
    std::filesystem::create_directories(folder, ignored);

    std::scoped_lock turn(TurnFor(file));
    std::filesystem::path fresh = file;
    fresh += ".tmp";
    unlink(fresh.c_str()); // one that was left behind may have other rights
    OpenFile target(fresh, O_WRONLY | O_CREAT | O_EXCL, rights);
    if (!target.IsOpen()) Fail("written", file);
    if (!target.Write(content) || !target.Sync() || !PutInPlace(fresh, file, backup))
    {
        const int reason = errno;
        unlink(fresh.c_str());
        errno = reason;
        Fail("written", file);
    }
    // The new name itself is safe only once the folder is. Some file systems can't do that, and need not.
    OpenFile(folder, O_RDONLY | O_DIRECTORY).Sync();
}

} // namespace

std::optional<std::string> ReadFile(const std::filesystem::path& file)
{
    OpenFile source(file, O_RDONLY);
    if (!source.IsOpen())
    {
        if (errno == ENOENT || errno == ENOTDIR) return std::nullopt;
        Fail("read", file);
    }
    std::string content;
    if (!source.Read(content)) Fail("read", file);
    return content;
}

void WriteFile(const std::filesystem::path& file, std::string_view content)
{
    Replace(file, content, 0666);
}

void WriteFile(const std::filesystem::path& file, std::string_view content, const std::filesystem::path& backup)
{
    Replace(file, content, 0666, backup);
}

void WriteSecretFile(const std::filesystem::path& file, std::string_view content)
{
    Replace(file, content, 0600);
}

void RemoveOrphans(const std::filesystem::path& built, std::string_view ending, const std::filesystem::path& sources,
                   std::string_view sourceEnding)
{
    std::vector<std::filesystem::path> orphans;
    std::error_code missing; // then nothing was built yet
    for (const auto& entry : std::filesystem::recursive_directory_iterator(built, missing))
    {
        if (entry.path().extension() != ending) continue;
        std::filesystem::path source = sources / entry.path().lexically_relative(built);
        if (!exists(source.replace_extension(sourceEnding))) orphans.push_back(entry.path());
    }
    for (const std::filesystem::path& orphan : orphans)
        std::filesystem::remove(orphan);
}

} // namespace Engine
