/*
 * Checks that progress survives restarts, damaged files and changes of version. Each Game is one
 * start on a data folder, with a scope that holds the save services and a Purse as the owner of
 * the inventory. Persistence puts encrypted files into that folder beforehand and reads the
 * records back afterwards; writes may still be pending after a save, so they are completed before
 * a running game's files are read. The remaining tests run migrations on bare JSON and walk
 * through the save data to see that it starts at zero.
 */
#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/data/Json.h"
#include "engine/host/Application.h"
#include "game/core/save/DebugSaveSource.h"
#include "game/core/save/InstallSaves.h"
#include "game/core/save/PersistenceManager.h"
#include "game/core/save/migrations/Migration_1_0_3.h"
#include "game/core/save/migrations/Migration_1_0_7.h"
#include "game/core/save/migrations/Migration_1_2_0.h"
#include "saves/JsonSaveHandler.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace Durabel;

namespace KV
{

namespace
{

// A small catalogue for the migration that adds up past spending; for an unknown id it has no
// product.
std::optional<Migration_1_1_1::Product> FindProduct(std::string_view id)
{
    if (id == "coins") return Migration_1_1_1::Product{.IsConsumable = true, .FallbackCents = 99};
    if (id == "no_ads") return Migration_1_1_1::Product{.FallbackCents = 499};
    if (id == "tank") return Migration_1_1_1::Product{.FallbackCents = 1000};
    return std::nullopt;
}

/// The service that owns the inventory.
class Purse : public ISavable
{
public:
    InventorySaveData Inventory;

    void Load(const SaveData& data) override { Inventory = data.Inventory; }

    void Save(SaveData& data) override { data.Inventory = Inventory; }
};

/// One start of the game; a new one on the same folder goes on where it ended.
struct Game
{
    // The version given here is the one old saves are brought up to. Purse is registered as an
    // ISavable, the interface through which its inventory is loaded and saved.
    explicit Game(const std::filesystem::path& folder, std::string version = "1.2.0")
        : application({{"data", folder.string()}, {"save-key", "7%"}, {"version", version}}),
          services(application.Services().CreateChild([](Builder& builder) {
              builder.Add<Purse>().As<ISavable>();
              InstallSaves(builder, FindProduct);
          }))
    {}

    PersistenceManager& Persistence() { return services.Get<PersistenceManager>(); }

    JsonSaveHandler& Files() { return services.Get<JsonSaveHandler>(); }

    // A missing item and a stored 0 both give 0 here; only the text from Record tells them apart.
    int Amount(std::uint8_t item)
    {
        const int* found = services.Get<Purse>().Inventory.Items.Find(item);
        return found ? *found : 0;
    }

    void SetAmount(std::uint8_t item, int amount) { services.Get<Purse>().Inventory.Items[item] = amount; }

    // Declared before services, which is initialized from it and refers to a scope below it.
    Application application;
    Scope& services;
};

// The same key that Game hands to its application, so the tests can write and read the files of
// the game directly.
const XorEncryption Key("7%");

class Persistence : public testing::Test
{
protected:
    /// Puts a save there as another version has left it.
    void Put(std::string_view ending, std::string data, std::string version = "1.2.0")
    {
        // The save data is JSON text inside the JSON of the save object, so either layer can be
        // damaged on its own.
        const std::string text = WriteJson(SaveObject{std::move(data), std::move(version), ""}, Json::Plain);
        // XOR undoes itself: the same call encrypts here and decrypts in Record.
        WriteFile(File(ending), Key.EncryptDecrypt(text));
    }

    std::filesystem::path File(std::string_view ending) const
    {
        // An empty ending is the save itself, ".bak" its backup, and ".corrupt" after either of
        // them a copy that was set aside.
        return folder.Path() / ("save.jsav" + std::string(ending));
    }

    /// The text of the record in a file.
    std::string Record(std::string_view ending = "") const
    {
        // A missing file gives "none", which differs from a file whose record is empty.
        const std::optional<std::string> text = ReadFile(File(ending));
        return text ? ReadJson<SaveObject>(Key.EncryptDecrypt(*text), Json::Plain).Data : "none";
    }

    TemporaryFolder folder;
};

TEST_F(Persistence, ProgressSurvivesFromTheFirstStartOn)
{
    {
        const LogCapture log;
        // Ends with the braces, before the second game starts on the same folder. Nothing here
        // waits for the write, so the save has to be complete once the game is gone.
        Game game(folder.Path());
        game.Persistence().Load();
        EXPECT_TRUE(log.Entries().empty()) << "a first start is nothing to speak of";
        game.SetAmount(1, 250);
        game.SetAmount(2, 0);
        game.Persistence().Save();
    }
    EXPECT_EQ(Record(), R"({"Inventory":{"Items":{"1":250,"2":0}}})");

    Game game(folder.Path());
    game.Persistence().Load();
    EXPECT_EQ(game.Amount(1), 250);
    game.SetAmount(1, 260);
    // Nobody calls Save here: the switch of focus alone has to get the 260 into the file.
    game.Persistence().OnApplicationFocus(true);
    game.Persistence().OnApplicationFocus(false);
    game.Files().CompletePendingWrites();
    EXPECT_EQ(Record(), R"({"Inventory":{"Items":{"1":260,"2":0}}})");
}

TEST_F(Persistence, NothingIsSavedBeforeTheLoadOrAfterTheDeletion)
{
    Put("", R"({"Inventory":{"Items":{"1":5}}})");
    Game game(folder.Path());
    {
        const LogCapture log;
        // The inventory is still empty at this point, so a save carried out now would replace the
        // 5 in the file.
        game.Persistence().Save();
        EXPECT_TRUE(log.Contains("Skip a save. Save method must be called after Load to prevent progress loss."));
    }
    game.Persistence().Load();
    EXPECT_EQ(game.Amount(1), 5);

    // Takes the backup along with the save and ends the game by the next step. A Save in between
    // must not write either file again.
    game.Persistence().DeleteAllSaves();
    game.Persistence().Save(); // some service that hasn't heard of it
    game.application.Step(0.1);
    EXPECT_TRUE(game.application.IsOver());
    EXPECT_FALSE(exists(File("")) || exists(File(".bak")));
}

TEST_F(Persistence, NobodySavesWhatIsHalfLoaded)
{
    /// Shows a loaded value to somebody who saves at once.
    struct Hasty : ISavable
    {
        explicit Hasty(PersistenceManager& persistence) : persistence(persistence) {}

        void Load(const SaveData&) override { persistence.Save(); }

        void Save(SaveData&) override {}

        PersistenceManager& persistence;
    };

    Put("", R"({"Inventory":{"Items":{"1":5}}})");
    Game game(folder.Path());
    // Hasty is registered ahead of later and calls Save from its own Load, when later may still be
    // empty. Such a save would write an inventory without the 5, which the second round would then
    // miss.
    Hasty hasty(game.Persistence());
    Purse later;
    game.Persistence().Register(hasty);
    game.Persistence().Register(later);
    const LogCapture log;
    for (int load = 0; load < 2; load++)
    {
        game.Persistence().Load();
        EXPECT_EQ(later.Inventory.Items.At(std::uint8_t(1)), 5);
        // Changed only in memory and not saved, so the next load has to bring the 5 back.
        later.Inventory.Items[1] = 9;
    }
    EXPECT_TRUE(game.Persistence().IsLoaded());
}

TEST_F(Persistence, WhatCanBeReadIsUsedAndTheRestIsKept)
{
    const std::string whole = R"({"Inventory":{"Items":{"1":5}}})";
    // Valid JSON with one value of the wrong type; the locale and the amount can still be read.
    const std::string partly = R"({"Settings":{"RenderScale":"big","Locale":"de"},"Inventory":{"Items":{"1":7}}})";
    // One letter of a name is wrong, as a single flipped bit would leave it: g and f differ only
    // in the lowest bit.
    const std::string flipped = R"({"Settinfs":{"Locale":"de"},"Inventory":{"Items":{"1":7}}})";

    // A whole backup wins over a main record with errors, so partly with whole gives 5 and not 7.
    // Without a whole backup, the main record is used as far as it can be read, then the backup,
    // and if neither is an object the game starts anew with 0. A main record with errors is set
    // aside in each case, and a damaged backup in the rows where the main one was of no use at
    // all.
    const struct
    {
        // The first two are the records put into the save and its backup; the last two are
        // expected in their ".corrupt" files, where "none" means no such file.
        std::string Main, Backup;
        int Amount;
        std::string_view Logged;
        std::string SetAside, BackupSetAside = "none"; // after two more saves
    } cases[] = {
        {whole, whole, 5, "", "none"},
        {partly, whole, 5, "the one before takes its place", partly},
        {flipped, whole, 5, "Save load error at path 'Settinfs': ", flipped},
        {partly, "", 7, "Save load error at path 'Settings.RenderScale': ", partly},
        {partly, flipped, 7, "Save load error at path 'Settings.RenderScale': ", partly},
        {"", whole, 5, "(invalid content), restored from", ""},
        {R"({"Inv)", whole, 5, "Save data is not valid JSON (", R"({"Inv)"},
        {"[1]", whole, 5, "Unable to load a save object. (Expected an object.)", "[1]"},
        {"null", whole, 5, "Unable to load a save object. (", "null"},
        {"", "", 0, "Unable to load a save object, create the new one.", "", ""},
        {"", partly, 7, "Save load error at path 'Settings.RenderScale': ", "", partly},
        {R"({"Inv)", "[1]", 0, "Unable to load a save object, create the new one.", R"({"Inv)", "[1]"},
    };

    for (const auto& [main, backup, amount, logged, setAside, backupSetAside] : cases)
    {
        SCOPED_TRACE(main + " with " + backup);
        std::filesystem::remove_all(folder.Path());
        Put("", main);
        Put(".bak", backup);
        Game game(folder.Path());
        const LogCapture log;
        game.Persistence().Load();
        EXPECT_EQ(game.Amount(1), amount);
        // An empty text to look for means that nothing at all may be logged.
        EXPECT_TRUE(logged.empty() ? log.Entries().empty() : log.Contains(logged));
        // Two saves, so that neither the save nor its backup needs to hold the old record any
        // longer; the copies set aside have to outlast both.
        game.Persistence().Save();
        game.Persistence().Save();
        game.Files().CompletePendingWrites();
        EXPECT_EQ(Record(".corrupt"), setAside);
        EXPECT_EQ(Record(".bak.corrupt"), backupSetAside);
    }
}

TEST_F(Persistence, OldSavesAreBroughtUpToTheRunningVersion)
{
    // Migrations between the saved and the running version are applied, and later ones stay out:
    // 1.0.0 under 1.0.2 gets nothing. Under 1.1.0 it has 200 of item 1 and 10 of item 3, and 1.2.0
    // exchanges each of the latter for 20 of the former, 200 + 10 * 20 = 400.
    const struct
    {
        std::string Saved, Running;
        std::map<int, int> Items;
    } cases[] = {
        {"1.0.0", "1.2.0", {{1, 400}}},
        {"1.0.0", "1.1.0", {{1, 200}, {3, 10}}},
        {"1.0.0", "1.0.2", {}},
        {"1.0.3", "1.2.0", {{1, 200}, {2, 7}}},
        {"1.0.3", "1.1.1", {{1, 100}, {2, 7}, {3, 5}}},
        {"1.0.7", "1.2.0", {{2, 1}, {1, 80}}},
        {"1.1.1", "2.0", {{1, 2147483647}}},
    };

    for (const auto& [saved, running, items] : cases)
    {
        SCOPED_TRACE(saved + " in " + running);
        // The version in the name of the file is also written into the record.
        Put("", ReadFile("tests/game/core/OldSaves/" + saved + ".json").value(), saved);
        Game game(folder.Path(), running);
        game.Persistence().Load();
        std::map<int, int> found;
        for (const auto& [item, amount] : game.services.Get<Purse>().Inventory.Items)
            found[item] = amount;
        EXPECT_EQ(found, items);
    }

    // With an empty version a migration error is logged, and the 5 of item 3 are neither lost nor
    // exchanged for 100 of item 1.
    Put("", R"({"Inventory":{"Items":{"3":5}}})", "");
    Game game(folder.Path());
    const LogCapture log;
    game.Persistence().Load();
    EXPECT_EQ(game.Amount(3), 5) << "without a version it stays as it is";
    EXPECT_TRUE(log.Contains("Migration error KV.Skarnhold.Persistence.Migrations.Migration_1_0_3: "));
}

TEST_F(Persistence, WhatOnlyALaterVersionKnowsIsKept)
{
    // This version has no place for "Airships" and would drop it with its next save, so the whole
    // record is set aside while the amount in it is used.
    const std::string later = R"({"Inventory":{"Items":{"1":5}},"Airships":[1,2]})";
    Put("", later, "1.3.0");
    Game game(folder.Path());
    game.Persistence().Load();
    EXPECT_EQ(game.Amount(1), 5);
    game.Persistence().Save();
    game.Persistence().Save();
    game.Files().CompletePendingWrites();
    EXPECT_EQ(Record(".corrupt"), later);
}

TEST(Migrations, ChangeWhatTheyAreForAndNothingElse)
{
    // Leaves alone the row that already has a PlayerProfile and the one with no completed level.
    const Migration_1_0_3 first;
    // Takes the name out and keeps the other fields in their order; a profile that isn't an object
    // is passed over.
    const Migration_1_0_7 second;
    // Adds up SpentCents from the catalogue: three times coins at 99 and no_ads at 499, counted
    // once in spite of its two transactions, make 796. A SpentCents that is already there stays,
    // even if it is null.
    const Migration_1_1_1 third(FindProduct);
    // Exchanges each item 3 for 20 of item 1: 100 + 5 * 20 = 200. In a list of resources the sum
    // goes to an entry of item 1, 7 + 20 = 27, or into a new one at the end, where 2 and 3
    // together give 100. An amount stored as text isn't touched.
    const Migration_1_2_0 fourth;

    // Each row runs a single migration by itself. Where nothing has to change, the very same text
    // must come back, as the row with extra spaces shows.
    const struct
    {
        const ISaveDataMigration& Migration;
        std::string Before, After; // none: the same
    } cases[] = {
        {first, R"({"A":1,"Levels":{"PendingLevelNumber":6,"CompletedCount":5,"PendingRandomLevelId":"x","B":2}})",
         R"({"A":1,"Levels":{"CompletedCount":1,"B":2},"Inventory":{"Items":{"1":200,"3":10}},"PlayerProgression":{"Level":1,"Experience":70}})"},
        {first, R"({"Levels":{"CompletedCount":5},"PlayerProfile":{}})", ""},
        {first, R"({"Levels":{"CompletedCount":0}})", ""},
        {second, R"({"PlayerProfile":{"Name":"Bo","C":1,"D":2,"E":3}})", R"({"PlayerProfile":{"C":1,"D":2,"E":3}})"},
        {second, R"({ "PlayerProfile": [] })", ""},
        {third, R"({"PlayerProfile":{"Name":"Player#123"}})", R"({"PlayerProfile":{"GeneratedName":"Player#123"}})"},
        {third, R"({"PlayerProfile":{"GeneratedName":"Player#9","Name":"Player#123"}})",
         R"({"PlayerProfile":{"GeneratedName":"Player#9"}})"},
        {third, R"({"PlayerProfile":{"Name":"Player1"}})", R"({"PlayerProfile":{}})"},
        {third, R"({"PlayerProfile":{"Name":"player1"}})", ""},
        {third, R"({"PlayerProfile":{"Name":"Player#12x"}})", ""},
        {third,
         R"({"Purchases":{"Transactions":{"a":"coins","b":"coins","c":"coins","d":"no_ads","e":"no_ads"},"OwnedProducts":["no_ads","coins",7]}})",
         R"({"Purchases":{"Transactions":{"a":"coins","b":"coins","c":"coins","d":"no_ads","e":"no_ads"},"OwnedProducts":["no_ads","coins",7],"SpentCents":796}})"},
        {third, R"({"Purchases":{"Transactions":{"a":"coins"},"SpentCents":null}})", ""},
        {fourth, R"({"Inventory":{"Items":{"1":100,"3":5,"2":1}}})", R"({"Inventory":{"Items":{"1":200,"2":1}}})"},
        {fourth, R"({"Inventory":{"Items":{"1":"100","3":3.0}}})", R"({"Inventory":{"Items":{"1":"100"}}})"},
        {fourth,
         R"({"BattleRewards":{"Receipts":[{"Resources":[{"Item":3,"Value":2},{"Item":2},{"Item":3,"Value":3}]}]}})",
         R"({"BattleRewards":{"Receipts":[{"Resources":[{"Item":2},{"Item":1,"Value":100}]}]}})"},
        {fourth,
         R"({"BattleRewards":{"Receipts":[{"LossResources":[{"Item":3,"Value":1},{"Item":1,"Value":7},{"Item":1}]}]}})",
         R"({"BattleRewards":{"Receipts":[{"LossResources":[{"Item":1,"Value":27},{"Item":1}]}]}})"},
        {fourth, R"({"BattleRewards":{"Receipts":[{"BonusResources":[{"Item":3,"Value":0}]},null]}})", ""},
    };

    for (const auto& [migration, before, after] : cases)
        EXPECT_EQ(migration.Migrate(before), after.empty() ? before : after) << migration.Name();
    // 3000000000 doesn't fit into an int, so the migration throws instead of returning a wrong
    // amount.
    EXPECT_THROW((void)fourth.Migrate(R"({"Inventory":{"Items":{"3":3000000000}}})"), Error);
    EXPECT_THROW((void)second.Migrate("[]"), Error);
}

TEST_F(Persistence, ASecondGameOnTheSameFolderEndsAtOnce)
{
    // Holds the folder as a running game would, so the constructor of the second one has to throw.
    const FolderLock first(folder.Path());
    EXPECT_THROW(Game(folder.Path()), InvalidOperationError);
}

/// A section for which this fails would come back with other values than it was saved with.
void ExpectZero(const TypeInfo& type, const void* value, const std::string& where)
{
    // Walks through the type by reflection: records and tuples lead on to their members,
    // containers have to be empty, and plain values are compared with the zero of their kind. The
    // path in where grows along the way and names the field in a failure.
    switch (type.Kind())
    {
    case TypeKind::Record:
    case TypeKind::Tuple:
        for (const Member& member : type.Members())
            ExpectZero(member.Type(), member.Address(value), where + "." + std::string(member.Name));
        return;
    case TypeKind::List:
        EXPECT_EQ(type.List().Count(value), 0u) << where;
        // Breaks instead of returning, as maps and optionals do, to reach the check of the element
        // type below the switch.
        break;
    case TypeKind::Map:
        EXPECT_EQ(type.Map().Count(value), 0u) << where;
        break;
    case TypeKind::Optional:
        EXPECT_EQ(type.Holder().Find(value), nullptr) << where;
        break;
    case TypeKind::Text:
        EXPECT_EQ(*static_cast<const std::string*>(value), "") << where;
        return;
    case TypeKind::Float:
        EXPECT_EQ(type.GetFloat(value), 0) << where;
        return;
    case TypeKind::Other:
        // ASSERT_EQ leaves the function on a mismatch, so the cast below is reached only for a
        // UtcTime.
        ASSERT_EQ(type.Id(), typeid(UtcTime)) << where;
        EXPECT_EQ(*static_cast<const UtcTime*>(value), UtcTime()) << where;
        return;
    default:
        EXPECT_EQ(type.GetInteger(value), 0) << where;
        return;
    }
    // An empty container shows nothing of its elements, so a new one is made and checked in its
    // place; where none can be made, the walk ends.
    if (const auto fresh = type.Element().Make()) ExpectZero(type.Element(), fresh.get(), where + "[]");
}

TEST(SaveData, StartsAtZeroEverywhere)
{
    const SaveData fresh;
    ExpectZero(TypeOf<SaveData>(), &fresh, "SaveData");
}

TEST_F(Persistence, DevelopersCanReadTheirSaves)
{
    Game game(folder.Path());
    DebugSaveSource source(game.Files(), "debug", "7%");
    const LogCapture log;
    source.Save({.Data = "{}"});
    EXPECT_EQ(source.Load()->Data, "{}");
    EXPECT_TRUE(log.Contains("Save: {}") && log.Contains("Load save: {}"));
    EXPECT_TRUE(ReadFile(folder.Path() / "debug.jsav")->starts_with(R"({"Data":"{}")"));
    // The readable file is there as soon as Save returns, while the encrypted one is looked at
    // only after the pending writes are done.
    game.Files().CompletePendingWrites();
    EXPECT_TRUE(
        Key.EncryptDecrypt(ReadFile(folder.Path() / "debug_encrypted.jsav").value()).starts_with(R"({"Data":"{}")"));
}

} // namespace

} // namespace KV
