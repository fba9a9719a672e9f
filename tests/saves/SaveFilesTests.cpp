/*
 * Checks which files JsonSaveHandler leaves on the disk, and what it loads, when saves overlap,
 * files are damaged, the disk refuses a write or the program quits. One character stands for the
 * state of each file, so a string such as "YX---" describes a save with all that lies beside it:
 * Put makes such a state and Find reads it back. Most failures are made by a folder in the place
 * of the temporary file, which blocks writing until it is removed. The fixture keeps its handler
 * in an optional, so a test can end it and open the folder again. Separate tests cover the
 * encryption and the tasks that Written returns.
 */
#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/host/Application.h"
#include "saves/JsonSaveHandler.h"
#include "saves/SaveFolder.h"
#include "tests/support/RefusedThreads.h"

#include <algorithm>
#include <functional>
#include <gtest/gtest.h>

using namespace Engine;
using std::filesystem::path;

namespace Durabel
{

namespace
{

const XorEncryption Key("7%");

/// What lies in the place of a file. A letter stands for a good state of that name.
enum Lying : char
{
    // None of these signs is a letter, so they can't be mistaken for a good state.
    Missing = '-',
    Empty = '0',
    Broken = '!',
    Unreadable = '/' // a folder
};

// Builds the encrypted text of a save by hand. The state begins at index 9, right after {"Data":",
// and Find relies on that.
std::string Content(const std::string& state)
{
    return Key.EncryptDecrypt(R"({"Data":")" + state + R"(","Version":"1.2.0","Date":null})");
}

// The broken file is cut off in the middle and also not encrypted. Decrypting it turns its first
// character "{" (0x7B) into "L" (0x4C, by XOR with "7", 0x37), so Find sees it as broken too.
void Put(const path& file, char what)
{
    if (what == Unreadable)
        create_directories(file);
    else if (what != Missing)
        WriteFile(file, what == Empty ? "" : what == Broken ? R"({"Data":"A","Vers)" : Content(std::string(1, what)));
}

char Find(const path& file)
{
    // Asked first, so that a folder is told apart from a file that is missing.
    if (is_directory(file)) return Unreadable;
    const std::optional<std::string> content = ReadFile(file);
    if (!content) return Missing;
    if (content->empty()) return Empty;
    const std::string text = Key.EncryptDecrypt(*content);
    // Gives only the first letter of the state: "new" is found as "n".
    return text.starts_with(R"({"Data":")") && text.ends_with("}") ? text[9] : Broken;
}

// The order is that of the characters in the strings: "/B-!" is a folder as main file, a backup B,
// no temporary file, and a broken main file set aside earlier.
const std::string_view Endings[] = {"", ".bak", ".tmp", ".corrupt", ".bak.corrupt"};

/// The main file, its backup, its temporary file, and those set aside: a main file and a backup.
std::string Find(const JsonSaveHandler& files, std::string_view name)
{
    std::string found;
    // Adds the ending to the file name itself; the operator /= would look for a file below it.
    for (const std::string_view ending : Endings)
        found += Find(path(files.GetSavePath(name)) += ending);
    return found;
}

class SaveFiles : public testing::Test
{
protected:
    // Returns without waiting for the disk as long as there is a writer thread and the program
    // isn't quitting.
    void Save(std::string state, std::string_view name = "save")
    {
        files->SaveToFileInBackground({.Data = std::move(state)}, name, Key);
    }

    // A load first tries to write what is still waiting, so it can follow Save directly. "none"
    // stands for no object at all.
    std::string Load(std::string_view name = "save")
    {
        const std::optional<SaveObject> object = files->LoadFromFile(name, Key);
        return object ? object->Data : "none";
    }

    /// The writer can't take up what the action saves before it has logged the failure of another save, and only one
    /// thread logs at a time.
    void WhileTheWriterIsHeldUp(const std::function<void()>& action)
    {
        // The folder makes the save of "failing" fail, and the writer has to log that.
        create_directory(files->GetSavePath("failing") += ".tmp");
        // Runs inside the Info call below, so the log stays occupied until the action has
        // returned. The writer is stuck with its own entry for that long, and all saves of the
        // action meet in the queue.
        const Subscription whileLogging = Log::AddSink([&](const LogEntry&) {
            complaints.emplace();
            Save("any", "failing");
            action();
        });
        Log::Info("The writer waits for the end of this entry.");
    }

    Application application;
    std::optional<LogCapture> complaints; // outlives the writer
    // Declared after the application and the log capture, so it is destroyed before both. It is an
    // optional because the folder accepts a second handler only after the first one is gone.
    std::optional<JsonSaveHandler> files{std::in_place, application.DataFolder()};
};

TEST_F(SaveFiles, TheBestOfWhatLiesThereIsLoadedAndNothingElseIsLost)
{
    // The main file comes first, then the backup, then the temporary file: "0BC" loads B, and C is
    // reached only when both others fail. A bad main file or backup is set aside, while a broken
    // temporary file is simply replaced.
    const struct
    {
        std::string_view Lying, Loaded, Logged, After; // after two more saves, X and Y
    } cases[] = {
        {"---", "none", "", "YX---"},
        {"AB-", "A", "", "YX---"},
        {"AB!", "A", "", "YX---"},
        {"A/-", "A", "", "YX---"},
        {"-B-", "B", "could not be loaded (NotFound), restored from", "YX---"},
        {"!B-", "B", "could not be loaded (Corrupted), restored from", "YX-!-"},
        {"0BC", "B", "could not be loaded (Corrupted), restored from", "YX-0-"},
        {"/B-", "B", "could not be loaded (Unreadable), restored from", "YX-/-"},
        {"/B-!", "B", "could not be loaded (Unreadable), restored from", "YX-/-"},
        {"--C", "C", "could not be loaded (NotFound), restored from", "YX---"},
        {"!!C", "C", "could not be loaded (Corrupted), restored from", "YX-!-"},
        {"/-C", "C", "could not be loaded (Unreadable), restored from", "YX-/-"},
        {"--!", "none", "(NotFound), and neither could what was kept beside it.", "YX---"},
        {"!--", "none", "(Corrupted), and neither could what was kept beside it.", "YX-!-"},
        {"/0!", "none", "(Unreadable), and neither could what was kept beside it.", "YX-/0"},
        {"!!-", "none", "(Corrupted), and neither could what was kept beside it.", "YX-!!"},
        {"-/-", "none", "(NotFound), and neither could what was kept beside it.", "YX--/"},
        {"AB/", "A", "", "AB/--"}, // nothing can be written: the last good state stays
    };

    // A name of its own for each case keeps the files of one from showing up in the next.
    int number = 0;
    for (const auto& [lying, loaded, logged, after] : cases)
    {
        SCOPED_TRACE(lying);
        const std::string name = "save" + std::to_string(number++);
        // A string may be shorter than the list of endings; the files it doesn't mention stay
        // missing.
        for (std::size_t i = 0; i < lying.size(); i++)
            Put(path(files->GetSavePath(name)) += Endings[i], lying[i]);

        const LogCapture log;
        EXPECT_EQ(Load(name), loaded);
        EXPECT_TRUE(logged.empty() ? log.Entries().empty() : log.Contains(logged));
        // For "!B-" the broken main file has moved to .corrupt by the end, Y is the main file and
        // X its backup: "YX-!-". Two saves are needed to see that the backup is renewed as well.
        files->SaveToFile({.Data = "X"}, name, Key);
        files->SaveToFile({.Data = "Y"}, name, Key);
        EXPECT_EQ(Find(*files, name), after);
    }
}

TEST_F(SaveFiles, ManyQuickSavesAreOneWriteOfTheNewest)
{
    // Ten states, a to j, pile up for the same file while the writer is stuck, and each one
    // replaces the one before it.
    WhileTheWriterIsHeldUp([&] {
        for (char state = 'a'; state <= 'j'; state++)
            Save(std::string(1, state));
    });
    EXPECT_EQ(Load(), "j");
    EXPECT_EQ(Find(*files, "save"), "j----") << "a second write would have left a backup";
}

TEST_F(SaveFiles, AnImmediateSaveOvertakesTheWaitingOnes)
{
    WhileTheWriterIsHeldUp([&] {
        Save("old");
        files->SaveToFile({.Data = "new"}, "save", Key);
    });
    EXPECT_EQ(Load(), "new");
    // No backup was left, so "old" was written neither before "new" nor after it.
    EXPECT_EQ(Find(*files, "save"), "n----");
}

TEST_F(SaveFiles, AnOlderStateNeverReplacesANewerOne)
{
    SaveFolder folder(application.DataFolder());
    const path file = files->GetSavePath("save");
    EXPECT_TRUE(folder.Write(file, {.Object = {.Data = "new"}, .Encryption = Key, .Sequence = 2}));
    // The lower sequence number is skipped, yet the answer is true: a newer state is on the disk,
    // so nothing is lost.
    EXPECT_TRUE(folder.Write(file, {.Object = {.Data = "old"}, .Encryption = Key, .Sequence = 1}));
    EXPECT_EQ(Load(), "new");
}

TEST_F(SaveFiles, AfterQuittingASaveIsOnTheDiskWhenTheCallReturns)
{
    Save("a");
    // Quitting finishes what is waiting. From then on a save is written within the call, so Find
    // can look at once, without a load or a wait.
    application.Quitting.Raise();
    EXPECT_EQ(Find(*files, "save"), "a----");
    Save("b");
    EXPECT_EQ(Find(*files, "save"), "ba---");
}

TEST_F(SaveFiles, AFailingDiskRecovers)
{
    Save("a");
    // State a must be complete on the disk before the obstacle appears, or there would be nothing
    // to fall back on.
    files->CompletePendingWrites();
    const path obstacle = files->GetSavePath("save") += ".tmp";
    create_directory(obstacle);

    const LogCapture log;
    Save("b");
    files->CompletePendingWrites(); // perhaps the second attempt already
    EXPECT_TRUE(log.Contains("can't be written"));
    EXPECT_TRUE(log.Contains("Background save writes did not complete: they failed or timed out."));
    // The load tries to write b again and fails, then reads the file that is there. State b isn't
    // given up; it stays in memory for the next attempt.
    EXPECT_EQ(Load(), "a") << "the last good state";
    EXPECT_TRUE(log.Contains("jsav' failed to write again (2 attempts in a row): "));

    remove(obstacle);
    EXPECT_EQ(Load(), "b") << "a load tries again";
    EXPECT_TRUE(log.Contains("jsav' was written after"));
}

TEST_F(SaveFiles, AreWrittenAlsoWhereTheSystemRefusesAThread)
{
    // The old handler must go first, as it holds the folder. The new one is made while threads are
    // refused, so it has no writer and saves within the call.
    files.reset();
    const RefusedThreads refused;
    files.emplace(application.DataFolder());
    Save("a");
    EXPECT_EQ(Find(*files, "save"), "a----");
    const path obstacle = files->GetSavePath("save") += ".tmp";
    create_directory(obstacle);
    const LogCapture log;
    Save("b");
    EXPECT_EQ(Load(), "a");
    remove(obstacle);
    EXPECT_EQ(Load(), "b") << "a load tries again";
}

TEST_F(SaveFiles, WhatFailsWhileQuittingIsTriedAgainAtTheEnd)
{
    Save("a");
    application.Quitting.Raise();
    const path obstacle = files->GetSavePath("save") += ".tmp";
    create_directory(obstacle);
    {
        const LogCapture log;
        // Fails within the call, since the program is quitting, and is kept for later.
        Save("b");
        EXPECT_TRUE(log.Contains("can't be written"));
    }
    remove(obstacle);
    const LogCapture log;
    // Ending the handler makes the last attempt, now without the obstacle. The new one has no
    // memory of b, so the load proves that it reached the disk.
    files.reset();
    files.emplace(application.DataFolder());
    EXPECT_EQ(Load(), "b");
    EXPECT_TRUE(log.Contains("jsav' was written after 1 failed attempts."));
}

TEST_F(SaveFiles, DeletedSavesNeverComeBack)
{
    const path folder = application.DataFolder();
    // Not a save, so it must survive the deletion.
    WriteFile(folder / "Preferences.json", "{}");
    files->SaveToFile({.Data = "cache"}, "pvp_cache", {});
    // Files with the ending .sav, and all that lies beside them, have to go as well.
    for (const std::string_view ending : Endings)
        Put(folder / ("old.sav" + std::string(ending)), 'A');

    // Some of these may still be waiting when the deletion begins, and they must not be written
    // after it.
    for (int i = 0; i < 20; i++)
        Save("progress", "save" + std::to_string(i));
    const LogCapture log;
    files->DeleteAllSaves();
    // Once all saves are deleted this handler writes no more, neither in the background nor at
    // once. Otherwise the progress just deleted would be back.
    Save("progress");
    files->SaveToFile({.Data = "progress"}, "save", Key);
    files->CompletePendingWrites();

    std::vector<path> left;
    for (const auto& entry : std::filesystem::directory_iterator(folder))
        left.push_back(entry.path().filename());
    EXPECT_EQ(left, std::vector<path>{"Preferences.json"});
    EXPECT_TRUE(log.Contains("Save deleted: "));
}

TEST_F(SaveFiles, AFolderBelongsToOneProgram)
{
    try
    {
        const JsonSaveHandler second(application.DataFolder());
        ADD_FAILURE() << "two programs would overwrite each other's progress";
    }
    catch (const InvalidOperationError& error)
    {
        EXPECT_TRUE(error.Sentence().contains("--data=")) << error.Sentence();
    }
    files.reset();
    // Passes by not throwing: the folder is free as soon as the first handler is gone.
    const JsonSaveHandler next(application.DataFolder());
}

TEST_F(SaveFiles, AFolderThatCannotBeMadeIsToldInASentence)
{
    WriteFile(application.DataFolder() / "file", "");
    // One path is a file itself, the other lies below a file; neither can become a folder.
    for (const path& folder : {application.DataFolder() / "file", application.DataFolder() / "file" / "below"})
        try
        {
            const JsonSaveHandler impossible(folder);
            ADD_FAILURE() << folder;
        }
        catch (const InvalidOperationError& error)
        {
            EXPECT_TRUE(error.Sentence().contains(folder.string())) << error.Sentence();
            EXPECT_TRUE(error.Sentence().contains("--data=")) << error.Sentence();
        }
}

TEST(XorEncryption, CombinesUnitsWithTheKey)
{
    const std::string_view texts[] = {"", "{", R"({"Data":"{\"Level\":7}"})", "Jürgen 777%%%", "地雷 💥 and then 7%💥"};
    for (const std::string_view text : texts)
        for (const std::string_view key : {"7%", "k", "a much longer key than that text"})
        {
            // The key is applied to UTF-16 units, not to bytes or whole characters, so 💥 with its
            // two units uses up two characters of the key.
            std::u16string expected = ToUtf16(text);
            for (std::size_t i = 0; i < expected.size(); i++)
                expected[i] ^= static_cast<char16_t>(key[i % key.size()]);
            const XorEncryption encryption{std::string(key)};
            const std::string scrambled = encryption.EncryptDecrypt(text);
            // With an ASCII key only the lowest seven bits change, so half of a pair stays the
            // same kind of half: 0xD83D with "7" becomes 0xD80A. The text can thus be turned into
            // UTF-8 and back without loss.
            EXPECT_EQ(ToUtf16(scrambled), expected);
            EXPECT_EQ(encryption.EncryptDecrypt(scrambled), text);
        }
    EXPECT_EQ(XorEncryption().EncryptDecrypt("plain"), "plain");
    // A unit like 0x043A, the first of this key, would make 0xDC07 of 0xD83D, which is the wrong
    // half of a pair.
    EXPECT_THROW(XorEncryption("ключ"), ArgumentError);
}

/// "-" while it waits, then the answer.
std::string Answer(const Task<bool>& written)
{
    // The result is read only once the task is done.
    return !written.IsDone() ? "-" : written.Result() ? "written" : "failed";
}

TEST_F(SaveFiles, TellWhenAStateCannotGetLostAnyMore)
{
    EXPECT_EQ(Answer(files->Written("save", {})), "written"); // nothing can get lost
    Task<bool> first, second;
    WhileTheWriterIsHeldUp([&] {
        Save("A");
        first = files->Written("save", {});
        Save("B"); // overtakes it
        second = files->Written("save", {});
        EXPECT_EQ(Answer(first) + Answer(second), "--");
    });
    // A never reached the disk, but its task is fulfilled too: the newer B is there, and with it A
    // can't get lost any more.
    application.Step(0.1);
    EXPECT_EQ(Answer(first) + Answer(second), "writtenwritten");
    EXPECT_EQ(Load(), "B");

    const path inTheWay = path(files->GetSavePath("save")) += ".tmp";
    create_directory(inTheWay);
    Save("C");
    // The answer is false as soon as the attempt has failed; it doesn't wait until the disk
    // recovers.
    EXPECT_FALSE(application.Finish(files->Written("save", {})));
    remove(inTheWay);
    Save("D");
    EXPECT_TRUE(application.Finish(files->Written("save", {})));
    EXPECT_EQ(Load(), "D");
}

} // namespace

} // namespace Durabel
