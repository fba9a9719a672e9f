/*
 * Checks how an application settles into its surroundings: where settings come from, how
 * preferences and the device's id outlast a run, which links may be opened, and how it draws
 * without a screen. Where a test chooses the data folder, it passes a temporary one as the setting
 * "data", and a second Application over the same folder plays the next run. Failures are judged by
 * the sentence that the error or the log carries, so a changed wording breaks these tests.
 */
#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/host/Application.h"

#include <GLES3/gl3.h>
#include <array>
#include <gtest/gtest.h>
#include <thread>

using namespace Engine;

namespace
{

// Verbose has an empty second text and is read as a flag: "--verbose" below leaves the "Tower"
// behind it as a word, while "--data" takes the argument after it.
const Setting Key("test-key", "KEY", "opens the test"), Verbose("verbose", "", "tells more"),
    Missing("missing", "X", "isn't given");

TEST(Settings, TheCommandLineWinsOverTheDataFolder)
{
    const TemporaryFolder folder;
    // The first equals sign splits a line, so the value keeps its own: " a = b \r" is trimmed to
    // "a = b". The comment and the empty line are skipped.
    WriteFile(folder.Path() / "Settings.txt",
              "# keys\n\n  test-key =  a = b \r\nseconds = 9\nheadless = yes\nverbos = on");
    const std::string data = folder.Path().string();
    const std::string_view arguments[] = {"--data", data, "Castle", "--seconds=2.5", "--verbose", "Tower"};

    // Has to listen before the file is read, since the complaint about "verbos" is logged then.
    const LogCapture log;
    const Settings settings = Settings::ForPlayer("test", Settings::FromArguments(arguments));
    EXPECT_EQ(settings.Text(Key), "a = b");
    EXPECT_EQ(settings.Number(SecondsSetting), 2.5);
    EXPECT_TRUE(settings.Flag(HeadlessSetting) && settings.Flag(Verbose));
    EXPECT_EQ(settings.Text(Missing, "x"), "x");
    EXPECT_EQ(settings.Words(), (std::vector<std::string>{"Castle", "Tower"}));
    // A value that is present but no number throws. A fallback stands in for an absent setting,
    // not for a bad one, as the refused count of 0 shows.
    EXPECT_THROW(settings.Number(Key), InvalidDataError);
    EXPECT_EQ(settings.Count(Missing, 3), 3);
    EXPECT_THROW(Settings({{"seconds", "0"}}).Count(SecondsSetting, 3), InvalidDataError);
    EXPECT_TRUE(log.Contains("Did you mean \"verbose\"?")) << "another version may have known it";
}

TEST(Settings, OneThatNobodyReadsIsRefused)
{
    // The name "secnds" is close enough to a known one for a suggestion; an empty name gets none.
    for (const auto& [argument, sentence] :
         {std::pair("--secnds=5", "There is no setting \"secnds\". Did you mean \"seconds\"?"),
          {"--", "There is no setting \"\"."},
          {"--seconds", "The setting \"seconds\" needs a value: N."}})
    {
        try
        {
            Settings::FromArguments(std::array{std::string_view(argument)});
            ADD_FAILURE() << argument;
        }
        catch (const ArgumentError& error)
        {
            EXPECT_EQ(error.Sentence(), sentence);
        }
    }
    // Names handed over in code are checked as strictly as arguments, whereas an unknown name in
    // the settings file is just logged.
    EXPECT_THROW(Settings({{"secnds", "5"}}), ArgumentError);
}

TEST(Settings, AFaultIsNamedWithoutTheSecretBesideIt)
{
    const TemporaryFolder folder;
    // The second line lacks an equals sign. The error may give its number but must not quote it.
    WriteFile(folder.Path() / "Settings.txt", "a = 1\nsecret 4711");
    try
    {
        (void)Settings::ForPlayer("test", {{"data", folder.Path().string()}});
        FAIL();
    }
    catch (const InvalidDataError& error)
    {
        EXPECT_TRUE(error.Sentence().contains("line 2"));
        EXPECT_FALSE(error.Sentence().contains("4711"));
    }
}

TEST(Application, TellsInASentenceWhyItsFolderCannotBeMade)
{
    const TemporaryFolder folder;
    // A plain file stands where a parent folder is needed, so the system refuses to create
    // "below".
    const std::filesystem::path file = folder.Path() / "file";
    WriteFile(file, "");
    // The constructor has to succeed here; the error belongs to the call of DataFolder().
    const Application application({{"data", (file / "below").string()}});
    try
    {
        (void)application.DataFolder();
        ADD_FAILURE();
    }
    catch (const InvalidOperationError& error)
    {
        EXPECT_EQ(error.Sentence(), "The folder for the player's data, " + (file / "below").string() +
                                        ", can't be made: Not a directory. Start with another one: --data=FOLDER.");
    }
}

TEST(Preferences, SurviveTheProgramAndADamagedFile)
{
    const TemporaryFolder folder;
    const Settings settings{{"data", folder.Path().string()}};
    std::string id;
    {
        Application application(settings);
        // Quotes, a letter outside ASCII and a line break must come back unchanged from the JSON
        // file.
        application.Preferences().SetText("startup-locale", "de \"ß\"\n");
        application.Preferences().SetNumber("step", 0.1);
        application.Preferences().SetText("name", "a\xff"); // no valid text
        id = application.Device().Id();
    }
    {
        Application application(settings);
        EXPECT_EQ(application.Preferences().Text("startup-locale"), "de \"ß\"\n");
        EXPECT_EQ(application.Preferences().Number("step"), 0.1);
        EXPECT_EQ(application.Preferences().Text("name"), "a\uFFFD");
        // Text asked for as a number gives the fallback.
        EXPECT_EQ(application.Preferences().Number("startup-locale", 7), 7);
        application.Preferences().DeleteAll();
        // Losing the focus has to write the file: a separate Preferences object reads it while the
        // application still runs.
        application.SetFocus(false);
        EXPECT_FALSE(Preferences(folder.Path() / "Preferences.json").Has("step"));
    }
    // Cut off in the middle of a name, so even the complete "step" before it is given up. The file
    // is kept under another name.
    WriteFile(folder.Path() / "Preferences.json", R"({"step": 1, "locale)");
    LogCapture log;
    Application application(settings);
    EXPECT_TRUE(log.Contains("damaged"));
    EXPECT_FALSE(application.Preferences().Has("step"));
    EXPECT_TRUE(exists(folder.Path() / "Preferences.json.damaged"));
    // The id outlives both DeleteAll and the damaged file.
    EXPECT_EQ(application.Device().Id(), id);
}

TEST(Device, HasAnIdEvenWhenTheDiskRefusesIt)
{
    Application application;
    create_directories(application.DataFolder() / "DeviceId.tmp"); // stands where the new file would be put
    LogCapture log;
    const std::string id = application.Device().Id();
    EXPECT_EQ(id.size(), 32u);
    EXPECT_EQ(application.Device().Id(), id);
    // Two calls, one entry: the id stays the same and the failure isn't reported again.
    EXPECT_EQ(log.Entries().size(), 1u);
}

TEST(Device, OpensNothingButWebPages)
{
    Application application;
    // Collects across the whole test, so an event raised for a refused link would show up in the
    // last comparison.
    std::string opened;
    const Subscription links =
        application.Device().LinkOpened.Subscribe([&](const std::string& link) { opened += link; });
    for (const char* bad :
         {"", "http://", "file:///etc/passwd", "javascript:alert(1)", "-http://a", "http://a b", "mailto:a"})
        EXPECT_FALSE(application.Device().OpenLink(bad)) << bad;
    // The scheme may be in capitals, and the link is passed on unchanged.
    EXPECT_TRUE(application.Device().OpenLink("HTTPS://example.org/?a=$(b)"));
    EXPECT_EQ(opened, "HTTPS://example.org/?a=$(b)");
}

// Reads from the context that is current on the calling thread. OpenGL counts y from the bottom.
std::array<unsigned char, 4> PixelAt(int x, int y)
{
    std::array<unsigned char, 4> pixel{};
    glReadPixels(x, y, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixel.data());
    return pixel;
}

TEST(Display, DrawsWithoutAScreenAndSharesWithAWorker)
{
    Application application({{"display", "offscreen"}, {"size", "100x200"}});
    Display& display = application.Display();
    display.Clear(1, 0, 0);
    // The farthest corner of 100x200; it shows that the whole size was taken.
    EXPECT_EQ(PixelAt(99, 199), (std::array<unsigned char, 4>{255, 0, 0, 255}));

    std::string sizes;
    const Subscription events = application.OnWindowEvent(WindowLayer::Game, [&](const WindowEvent& event) {
        if (const auto* size = std::get_if<ResizeEvent>(&event)) sizes += std::to_string(size->Width) + " ";
        return false;
    });
    display.Resize(300, 400);
    display.Clear(0, 1, 0);
    EXPECT_EQ(PixelAt(299, 399), (std::array<unsigned char, 4>{0, 255, 0, 255}));
    application.Step(0.02);
    // A second event for the same resize would make this "300 300 ".
    EXPECT_EQ(sizes, "300 ");

    GLuint buffer = 0;
    glGenBuffers(1, &buffer);
    const std::unique_ptr<GraphicsContext> context = display.CreateSharedContext();
    // The buffer's name comes from the main context and its storage from the worker, which works
    // only if the two contexts share objects.
    std::jthread([&] {
        context->MakeCurrent();
        glBindBuffer(GL_ARRAY_BUFFER, buffer);
        glBufferData(GL_ARRAY_BUFFER, 12, nullptr, GL_STATIC_DRAW);
        // The commands must be complete before another context relies on them.
        glFinish();
        // Gives the context up while its thread still runs, so that it can be destroyed on the
        // main thread.
        context->Release();
    }).join();
    GLint size = 0;
    // Binding again is what makes changes from another context visible in this one.
    glBindBuffer(GL_ARRAY_BUFFER, buffer);
    glGetBufferParameteriv(GL_ARRAY_BUFFER, GL_BUFFER_SIZE, &size);
    EXPECT_EQ(size, 12);
    EXPECT_EQ(glGetError(), GLenum(GL_NO_ERROR));
}

} // namespace
