/*
 * Checks when changes to savable stores are written and when their listeners are told. Two stores,
 * coins and tanks, append every save and every notification to one shared string, so a single
 * comparison proves both order and count. SavedChange objects live in nested blocks, and leaving
 * the outermost block triggers first the save and then the notifications.
 */
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/host/Folders.h"
#include "game/core/save/InstallSaves.h"
#include "game/core/save/PersistenceManager.h"
#include "game/core/save/SavedChange.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace KV;

namespace
{

// Shared by all stores and tests, so the fixture empties it before each test.
std::string story;

/// Tells of each change and each save in the story. Once "broken" it can't be saved.
class Store : public ISavable
{
public:
    // The listener captures this, so a store must not be moved. It is subscribed in the
    // initializer list, which works because Changed is declared before the subscription and
    // therefore already exists.
    explicit Store(std::string name)
        : Name(std::move(name)), subscription(Changed.Subscribe([this] {
              story += Name + " told, ";
              // The callback is taken out before it is called, so it runs once even if it causes
              // this store to be told again.
              if (OnTold) std::exchange(OnTold, nullptr)();
          }))
    {}

    void Change() { notifications.RaiseOnce(Changed); }

    NotificationDeferral DeferNotifications() { return NotificationDeferral(notifications); }

    void Load(const SaveData&) override {}

    void Save(SaveData&) override
    {
        // Throws before the story is extended, so a failed save leaves no trace in it.
        if (IsBroken) throw std::runtime_error("It doesn't fit.");
        story += Name + " saved, ";
    }

    const std::string Name;
    Event<> Changed;
    std::function<void()> OnTold;
    bool IsBroken = false;

private:
    DeferredNotifications notifications;
    Subscription subscription;
};

struct Coins : Store
{
    Coins() : Store("coins") {}
};

struct Tanks : Store
{
    Tanks() : Store("tanks") {}
};

class SavedChanges : public testing::Test
{
protected:
    // Loads before any change is made, then drops whatever the story has gathered so far.
    SavedChanges()
    {
        persistence.Load();
        story.clear();
    }

    // The order of these members matters: the application needs the folder's path, the scope needs
    // the application, and the references below need the scope. Destruction runs the other way, so
    // the folder goes last.
    TemporaryFolder folder;
    Application application{{{"data", folder.Path().string()}, {"save-key", "7%"}}};
    Scope& services = application.Services().CreateChild([](Builder& builder) {
        builder.Add<Coins>().As<ISavable>();
        builder.Add<Tanks>().As<ISavable>();
        InstallSaves(builder, [](std::string_view) { return std::optional<Migration_1_1_1::Product>(); });
    });
    Coins& coins = services.Get<Coins>();
    Tanks& tanks = services.Get<Tanks>();
    PersistenceManager& persistence = services.Get<PersistenceManager>();
};

TEST_F(SavedChanges, AreSavedOnceAndThenTold)
{
    {
        const SavedChange purchase(persistence, "{0}", coins, tanks);
        coins.Change();
        coins.Change();
        {
            const SavedChange upgrade(persistence, "{0}", tanks);
            tanks.Change();
            // Even an explicit save waits while a change is open, as the empty story below shows.
            persistence.Save();
        }
        EXPECT_EQ(story, "");
    }
    // Two changes of coins, one of tanks and the explicit save end in one save of both stores and
    // one notification for each.
    EXPECT_EQ(story, "coins saved, tanks saved, tanks told, coins told, ");
}

TEST_F(SavedChanges, SaveNothingWhereNothingHasChanged)
{
    {
        SavedChange look(persistence, "{0}", coins);
        look.LeaveUnsaved();
    }
    EXPECT_EQ(story, "");
    {
        SavedChange look(persistence, "{0}", coins);
        const SavedChange inner(persistence, "{0}");
        // Only the outer change gives up its save. The inner one hasn't done so, and that is
        // enough for everything to be saved.
        look.LeaveUnsaved();
    }
    EXPECT_EQ(story, "coins saved, tanks saved, ");
}

TEST_F(SavedChanges, MayBeginAnotherWhenTheyAreTold)
{
    // Runs while coins is being told, after the first save has finished. The new change therefore
    // gets a complete save of its own before tanks is told.
    coins.OnTold = [&] {
        const SavedChange next(persistence, "{0}", tanks);
        tanks.Change();
    };
    {
        const SavedChange change(persistence, "{0}", coins);
        coins.Change();
    }
    EXPECT_EQ(story, "coins saved, tanks saved, coins told, coins saved, tanks saved, tanks told, ");
}

TEST_F(SavedChanges, StandWhenTheyCannotBeSaved)
{
    LogCapture log;
    tanks.IsBroken = true;
    {
        const SavedChange change(persistence, "It was bought, but saving failed: {0}", coins);
        coins.Change();
    }
    // Coins comes first and is saved, then tanks throws. The change isn't taken back: coins is
    // still told, and the error's text replaces {0} in the message.
    EXPECT_EQ(story, "coins saved, coins told, ");
    EXPECT_TRUE(log.Contains("It was bought, but saving failed: It doesn't fit."));
}

} // namespace
