#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/host/Application.h"
#include "saves/JsonSaveHandler.h"
#include "tests/support/ChildProcess.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <unistd.h>

using namespace Engine;

namespace Durabel
{

namespace
{

const XorEncryption Key("7%");

/// Any part of it tells whether all is there.
std::string State(int number)
{
    std::string text = ToText(number);
    for (int i = 0; i < 2000 + number % 3000; i++)
        text += " " + ToText(number);
    return text;
}

/// The number of a state that is there as a whole; 0 for none, -1 for half of one. Once any save was finished, the main
/// file is always there: nothing must be restored.
int Load(const std::filesystem::path& folder, bool isAnyFinished)
{
    const Application application;
    JsonSaveHandler files(folder);
    const LogCapture log;
    const std::optional<SaveObject> object = files.LoadFromFile("save", Key);
    EXPECT_TRUE(!isAnyFinished || log.Entries().empty());
    if (!object) return 0;
    const int number = std::atoi(object->Data.c_str());
    return object->Data == State(number) ? number : -1;
}

/// Saves one state after the other for as long as it lives, and reports what is on the disk.
[[noreturn]] void SaveForEver(const std::filesystem::path& folder, int number, int report)
{
    const Application application;
    JsonSaveHandler files(folder);
    LogCapture log;
    while (true)
    {
        number++;
        files.SaveToFileInBackground({.Data = State(number)}, "save", Key);
        if (number % 3 == 0) continue; // overtaken by the next one
        do
        {
            log.Clear();
            files.CompletePendingWrites();
        } while (!log.Entries().empty()); // a slow disk: it has given up waiting, and the state isn't there yet
        if (write(report, &number, sizeof number) != sizeof number) _exit(1);
    }
}

/// KILLS=300 kills that many times instead of a few.
TEST(Kill, NeverCostsAFinishedSave)
{
    const char* wish = std::getenv("KILLS");
    const int kills = wish ? std::atoi(wish) : 25;
    const TemporaryFolder folder;
    Random random(7);
    int last = 0;
    bool isAnyFinished = false;
    for (int i = 0; i < kills; i++)
    {
        ChildProcess game([&](int report) { SaveForEver(folder.Path(), last, report); });
        int reported = last;
        const auto takeReport = [&] { return read(game.Reports(), &reported, sizeof reported) == sizeof reported; };
        if (i % 2 == 1) isAnyFinished |= takeReport(); // the others may not even get that far
        usleep(static_cast<useconds_t>(random.Range(0, 25'000)));
        EXPECT_TRUE(game.Kill());

        while (takeReport())
            isAnyFinished = true;
        last = Load(folder.Path(), isAnyFinished);
        ASSERT_GE(last, reported) << "after kill " << i;
    }
    EXPECT_GE(last, kills / 2);
}

} // namespace

} // namespace Durabel
