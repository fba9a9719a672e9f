/*
 * Checks that file writes are all or nothing: a reader finds either the old content or the new
 * one, even if the writer dies halfway. Child processes do the writing where a test kills the
 * writer or limits its system calls, since neither could be undone in the test process itself. The
 * fixture gives each test a folder and removes it afterwards.
 */
#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "tests/support/ChildProcess.h"

#include <algorithm>
#include <cerrno>
#include <cstddef>
#include <gtest/gtest.h>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <unistd.h>

using namespace Engine;

namespace
{

class Files : public testing::Test
{
protected:
    ~Files() override { std::filesystem::remove_all(folder); }

    // The process id keeps test programs that run at the same time apart. Only the path is made
    // here; the folders appear with the first write.
    std::filesystem::path folder = std::filesystem::temp_directory_path() / ("files-" + std::to_string(getpid()));
};

TEST_F(Files, AWriterThatIsKilledLeavesOneWholeContent)
{
    const std::filesystem::path file = folder / "saves" / "game";
    // The two contents differ in letter and length, so a mixture or a cut shows up in the
    // comparison.
    const std::string first(300'000, 'a'), second(500'000, 'b');
    EXPECT_EQ(ReadFile(file), std::nullopt);
    WriteFile(file, first);

    for (int round = 0; round < 20; round++)
    {
        ChildProcess writer([&](int) {
            while (true)
            {
                WriteFile(file, second);
                WriteFile(file, first);
            }
        });
        // The delay grows from 0.5 ms to 13.8 ms over the 20 rounds, so the kill strikes at
        // different points of the write.
        usleep(500 + 700 * static_cast<useconds_t>(round));
        EXPECT_TRUE(writer.Kill());
        const std::string content = ReadFile(file).value();
        EXPECT_TRUE(content == first || content == second) << content.size();
    }
    WriteFile(file, "");
    EXPECT_EQ(ReadFile(file), "");
    // Only the file itself may remain: the last write has to leave nothing behind from the writers
    // killed before.
    EXPECT_EQ(std::ranges::distance(std::filesystem::directory_iterator(file.parent_path())), 1);
}

/// Some sandboxes and file systems refuse to exchange two files, whether they are there or not.
void ForbidExchange()
{
    // Loads the number of the system call and compares it with renameat2. A match goes on to the
    // next rule, which makes the call fail with EINVAL; any other number skips that rule and is
    // allowed.
    sock_filter rules[] = {BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
                           BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_renameat2, 0, 1),
                           BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EINVAL),
                           BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW)};
    const sock_fprog filter{static_cast<unsigned short>(std::size(rules)), rules};
    // The kernel takes a filter from an ordinary process only after it has given up gaining new
    // privileges. A filter can't be taken off again, so this may run only in a child.
    if (prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) != 0 || prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &filter) != 0)
        _exit(2);
}

TEST_F(Files, TheOldContentStaysAsABackup)
{
    const std::filesystem::path file = folder / "game", backup = folder / "game.bak";
    for (const bool canExchange : {true, false})
    {
        // Without a current file the first write has nothing to back up, so the backup stays "0".
        // After that it trails by one: writing '2' leaves '1' in it, hence content - 1 below.
        std::filesystem::remove(file);
        WriteFile(backup, "0"); // what was restored
        for (const char content : {'1', '2', '3'})
        {
            ChildProcess writer([&](int) {
                if (!canExchange) ForbidExchange();
                WriteFile(file, std::string(1, content), backup);
            });
            EXPECT_TRUE(writer.Finish());
            EXPECT_EQ(ReadFile(file), std::string(1, content));
            EXPECT_EQ(ReadFile(backup), std::string(1, static_cast<char>(content - 1)));
        }
    }
}

TEST_F(Files, AFailedWriteIsToldAndKeepsTheOldContent)
{
    WriteFile(folder / "file", "old");
    std::filesystem::create_directories(folder / "file.tmp"); // stands where the new content would be put
    EXPECT_THROW(WriteFile(folder / "file", "new"), Error);
    EXPECT_EQ(ReadFile(folder / "file"), "old");
    // A folder is an error, whereas a missing file is merely an empty result.
    EXPECT_THROW(ReadFile(folder), Error);
}

TEST_F(Files, WhatWasBuiltGoesWithItsSource)
{
    const auto built = folder / "built", sources = folder / "sources";
    // Neither folder exists yet, and the call has to accept that.
    RemoveOrphans(built, ".voxels", sources, ".model");
    // Tower keeps its source, so it stays. Old/Mill.voxels has none and goes, while
    // Old/Mill.samples stays because its ending isn't the one asked for.
    for (const char* name : {"Tower.voxels", "Old/Mill.voxels", "Old/Mill.samples"})
        WriteFile(built / name, "");
    WriteFile(sources / "Tower.model", "");
    RemoveOrphans(built, ".voxels", sources, ".model");
    EXPECT_TRUE(exists(built / "Tower.voxels") && exists(built / "Old/Mill.samples"));
    EXPECT_FALSE(exists(built / "Old/Mill.voxels"));
}

} // namespace
