/*
 * Publishes JSON documents and lets the remote loaders put them over the settings of a Garage,
 * then reads the result from the first logged error, the figures and the revision. One test sends
 * good and bad entries for the Titan beside a good one for the Scout, so that a half applied
 * document would show. The other has each loader write its default document and read it back.
 */
#include "game/core/purchases/IapRequirement.h"
#include "game/meta/acquisition/OwnershipContents.h"
#include "game/meta/remote/RemoteMetaConfigLoaders.h"
#include "tests/game/meta/Catalog.h"
#include "tests/support/Publisher.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// A tank, a box of coins, and a tank that can be bought again and again.
std::shared_ptr<IapProductsConfig> Products()
{
    const auto products = std::make_shared<IapProductsConfig>();
    // Of the three, "titan" alone can stand as a way to get the Titan: "scout" gives another tank,
    // and "titans" is consumable. The first row names the tuple, and the list takes its element
    // type from it.
    for (const auto& [id, kind, vehicle] : {std::tuple("titan", IapProductKind::NonConsumable, "Titan"),
                                            {"scout", IapProductKind::NonConsumable, "Scout"},
                                            {"titans", IapProductKind::Consumable, "Titan"}})
    {
        const auto product = std::make_shared<IapProductConfig>();
        product->SetId(id);
        product->Kind = kind;
        product->Rewards.push_back(std::make_shared<VehicleOwnershipContent>(vehicle));
        products->Configs.push_back(product);
    }
    return products;
}

TEST(RemoteMeta, ChangesVehiclesWhollyOrNotAtAll)
{
    const std::string unread = "Can't deserialize as VehicleMetaRemoteData: ",
                      unfit = "Can't load VehicleMetaRemoteData: ";
    const std::string invalid = "VehicleMeta contains invalid acquisition settings. Local settings are retained.";
    const std::string unknown =
        "VehicleMeta refers to unknown or duplicate player content. Local settings are retained.";
    const std::string method =
        "[Meta] Invalid acquisition method in remote data; the local acquisition settings will be retained.";
    const std::string step = R"({"Cost":{"Item":"SoftCurrency","Value":7},"Health":3,"Damage":0,"Fuel":0})";
    // Two steps a group and five groups are the shape of the catalogue, so new figures in that
    // shape pass. The case whose last group has a single step is refused.
    const std::string group = R"({"Steps":[)" + step + "," + step + "]}";

    // A null counts as not given. A number written as 200.0, a level in quotes or a Rank already
    // fails in reading, while a health of 0 is read and then refused.
    const struct
    {
        std::string Titan; // what the document says of it; the Scout gets 111 health besides
        std::string Error; // the beginning of the first one; empty where the document counts
    } cases[] = {
        {R"("BaseHealth":200)", ""},
        {R"("BaseHealth":null)", ""},
        {R"("UpgradeGroups":[)" + group + "," + group + "," + group + "," + group + "," + group + "]", ""},
        {R"("UpgradeGroups":[)" + group + "," + group + "," + group + "," + group + R"(,{"Steps":[)" + step + "]}]",
         unfit},
        {R"("BaseHealth":0)", unfit},
        {R"("BaseHealth":200.0)", unread},
        {R"("Rank":2)", unread},
        {R"("Acquisition":{"Gates":[{"type":"playerLevel","level":3}],"Method":{"type":"iap","productId":"titan"}})",
         ""},
        {R"("Acquisition":{"Method":{"type":"inventory","resource":"HardCurrency","amount":400}})", ""},
        {R"("Acquisition":{"Method":{"type":"inventory","resource":"HardCurrency","amount":0}})", invalid},
        {R"("Acquisition":{"Method":{"type":"rewarded","placement":"Revive"}})", invalid},
        {R"("Acquisition":{"Method":{"type":"iap","productId":"scout"}})", invalid},
        {R"("Acquisition":{"Method":{"type":"iap","productId":"titans"}})", invalid},
        {R"("Acquisition":{"Method":{"type":"iap","productId":"gecko"}})", method},
        {R"("Acquisition":{"Method":{"type":"present"}})", method},
        {R"("Acquisition":{"Gates":[{"type":"playerLevel","level":"3"}],"Method":{"type":"automatic"}})", unread},
        {R"("BaseHealth":200},{"Id":"Titan")", unknown},
        {R"("BaseHealth":200},{"Id":"Wombat")", unknown},
    };

    for (const auto& test : cases)
    {
        SCOPED_TRACE(test.Titan);
        // The text goes in before the closing brackets, so it may close the Titan's entry and open
        // another. That is how the second Titan and the unknown Wombat get into the list.
        const Publisher publisher("VehicleMeta",
                                  R"({"Entries":[{"Id":"Scout","BaseHealth":111},{"Id":"Titan",)" + test.Titan + "}]}");
        Garage garage;
        RemoteVehicleMetaConfigLoader loader(garage.Settings, Products());
        const LogCapture log;
        loader.OnEntryPointLoading().Result();
        // Any text starts with an empty one, so the line below has to demand silence where the
        // document counts.
        EXPECT_TRUE(FirstError(log).starts_with(test.Error)) << FirstError(log);
        EXPECT_EQ(FirstError(log).empty(), test.Error.empty()) << FirstError(log);
        // The Scout's 111 is valid in each case, so 100 means that a fault in the Titan's entry
        // held it back too.
        EXPECT_EQ(garage.Settings.GetVehicle("Scout")->BaseHealth, test.Error.empty() ? 111 : 100);
        // A fresh garage is at revision 1, and a document that fails must not raise it.
        EXPECT_EQ(garage.Settings.Revision(), test.Error.empty() ? 2 : 1);
    }
}

/// What authors begin with: the documents that say what the game says anyway.
TEST(RemoteMeta, ReadsWhatItWrites)
{
    Garage garage;
    const auto vehicles = std::make_unique<RemoteVehicleMetaConfigLoader>(garage.Settings, Products());
    const auto projectiles = std::make_unique<RemoteProjectileMetaConfigLoader>(garage.Settings, Products());
    const auto progression = std::make_unique<RemotePlayerProgressionConfigLoader>(garage.Settings, Products());
    const std::pair<const char*, RemoteConfigLoaderBase*> loaders[] = {{"VehicleMeta", vehicles.get()},
                                                                       {"ProjectileMeta", projectiles.get()},
                                                                       {"PlayerProgression", progression.get()}};
    // One garage takes the three documents in turn, so the revisions expected are 2, 3 and 4: a
    // document that repeats the present settings still counts as applied.
    for (int revision = 1; const auto& [key, loader] : loaders)
    {
        LogCapture log;
        {
            // The registry lives just for the writing; the reading below comes after it is gone.
            TypeRegistry types;
            RegisterCoreTypes(types);
            loader->LogDefaultConfig();
        }
        const std::string line = log.Entries().back().Text;
        // The document is the last entry logged, from its first brace on. Without a brace substr
        // would throw and the test would fail here.
        const Publisher publisher(key, line.substr(line.find('{')));
        loader->OnEntryPointLoading().Result();
        EXPECT_EQ(FirstError(log), "");
        EXPECT_EQ(garage.Settings.Revision(), ++revision) << line;
    }
}

} // namespace
