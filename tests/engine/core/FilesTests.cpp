#include "engine/core/Errors.h"
#include "engine/core/Files.h"

#include <algorithm>
#include <csignal>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace Engine;

namespace
{

class Files : public testing::Test
{
protected:
    ~Files() override { std::filesystem::remove_all(folder); }

    std::filesystem::path folder = std::filesystem::temp_directory_path() / ("files-" + std::to_string(getpid()));
};

TEST_F(Files, AWriterThatIsKilledLeavesOneWholeContent)
{
    const std::filesystem::path file = folder / "saves" / "game";
    const std::string first(300'000, 'a'), second(500'000, 'b');
    EXPECT_EQ(ReadFile(file), std::nullopt);
    WriteFile(file, first);

    for (int round = 0; round < 20; round++)
    {
        const pid_t writer = fork();
        if (writer == 0)
            while (true)
            {
                WriteFile(file, second);
                WriteFile(file, first);
            }
        usleep(500 + 700 * static_cast<useconds_t>(round));
        kill(writer, SIGKILL);
        waitpid(writer, nullptr, 0);
        const std::string content = ReadFile(file).value();
        EXPECT_TRUE(content == first || content == second) << content.size();
    }
    WriteFile(file, "");
    EXPECT_EQ(ReadFile(file), "");
    EXPECT_EQ(std::ranges::distance(std::filesystem::directory_iterator(file.parent_path())), 1);
}

TEST_F(Files, AFailedWriteIsToldAndKeepsTheOldContent)
{
    WriteFile(folder / "file", "old");
    std::filesystem::create_directories(folder / "file.tmp"); // stands where the new content would be put
    EXPECT_THROW(WriteFile(folder / "file", "new"), Error);
    EXPECT_EQ(ReadFile(folder / "file"), "old");
    EXPECT_THROW(ReadFile(folder), Error);
}

TEST_F(Files, WhatWasBuiltGoesWithItsSource)
{
    const auto built = folder / "built", sources = folder / "sources";
    RemoveOrphans(built, ".voxels", sources, ".model");
    for (const char* name : {"Tower.voxels", "Old/Mill.voxels", "Old/Mill.samples"})
        WriteFile(built / name, "");
    WriteFile(sources / "Tower.model", "");
    RemoveOrphans(built, ".voxels", sources, ".model");
    EXPECT_TRUE(exists(built / "Tower.voxels") && exists(built / "Old/Mill.samples"));
    EXPECT_FALSE(exists(built / "Old/Mill.voxels"));
}

} // namespace
