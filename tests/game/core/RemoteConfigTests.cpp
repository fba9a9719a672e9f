/*
 * Checks how published JSON documents change configuration objects in place, and what is logged
 * when they can't be used. A test publishes a document or overrides DataSource, runs a loader on a
 * configuration with known values, then compares the fields and the captured log. Small loaders
 * defined here cover a custom JSON dialect and a failure halfway through applying the data.
 */
#include "game/core/clock/RemoteTrustedClockConfigLoader.h"
#include "game/core/rating/RemoteRateUsConfigLoader.h"
#include "game/core/remote/RemoteGameConfigLoader.h"
#include "tests/support/Publisher.h"

#include <boost/json/value.hpp>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

// Yields one restriction whose Pass is false by default. A list of length 1 can be told apart from
// a cleared one (0) and from a replaced one (2).
Restrictions Never()
{
    return {std::make_shared<BoolRestriction>()};
}

TEST(RemoteConfig, ChangesWhatItsDocumentCarries)
{
    const std::string refused = "Can't deserialize as RemoteGameConfigData: ";
    const std::string pass = R"({"$type":"KV.Restrictions.BoolRestriction, Game","Pass":true})";

    // An absent or null list keeps its one restriction, while an empty list clears it to 0. The
    // flag behaves differently: a document that carries a list but omits
    // AllowMoveDuringOpponentShotPhase turns movement off, although "{}" leaves it on. A document
    // that can't be read changes nothing, even if only one nested element is wrong, such as a
    // missing $type or one naming a class that is no restriction.
    const struct
    {
        std::string Document;
        std::size_t Movement, Start; // how many restrictions there are afterwards; 1 at first
        bool CanMove;                // true at first
        std::string Error;
    } cases[] = {
        {"", 1, 1, true, ""},
        {"{}", 1, 1, true, ""},
        {"null", 1, 1, true, ""},
        {R"({"AllowMoveDuringOpponentShotPhase":true})", 1, 1, true, ""},
        {R"({"MovementAvailabilityRestrictions":[)" + pass + "," + pass + "]}", 2, 1, false, ""},
        {R"({"StartGameplayScreenRestrictions":[],"MovementAvailabilityRestrictions":null})", 1, 0, false, ""},
        {"[]", 1, 1, true, refused + "[]"},
        {"{", 1, 1, true, refused + "{"},
        {R"({"StartGameplayScreenRestrictions":[{"Pass":true}]})", 1, 1, true,
         refused + R"({"StartGameplayScreenRestrictions":[{"Pass":true}]})"},
        {R"({"StartGameplayScreenRestrictions":[{"$type":"KV.GameConfig, Game"}]})", 1, 1, true,
         refused + R"({"StartGameplayScreenRestrictions":[{"$type":"KV.GameConfig, Game"}]})"},
    };

    for (const auto& test : cases)
    {
        SCOPED_TRACE(test.Document);
        const Publisher publisher("Game", test.Document);
        // Built anew for each case, because loading writes into it and one case would otherwise
        // affect the next.
        GameConfig config;
        config.MovementAvailabilityRestrictions = config.StartGameplayScreenRestrictions = Never();
        config.MovementDuringOpponentShotEnabled = true;
        const LogCapture log;
        RemoteGameConfigLoader(config).OnEntryPointLoading().Result();
        EXPECT_EQ(config.MovementAvailabilityRestrictions.size(), test.Movement);
        EXPECT_EQ(config.StartGameplayScreenRestrictions.size(), test.Start);
        EXPECT_EQ(config.MovementDuringOpponentShotEnabled, test.CanMove);
        EXPECT_EQ(FirstError(log), test.Error);
        // A refused document leaves two entries in the log, and an accepted one leaves none.
        EXPECT_EQ(log.Entries().size(), test.Error.empty() ? 0u : 2u);
    }
}

TEST(RemoteConfig, KeepsTheClockWithinItsLimits)
{
    const Publisher publisher("ServerTime", R"({"TimeoutSeconds":0,"RetrySeconds":2})");
    TrustedClockConfig config;
    config.Url = "http://time.test/";
    RemoteTrustedClockConfigLoader(config).OnEntryPointLoading().Result();
    // Values below the minimum are raised to it: a timeout of 0 becomes 1 and a retry of 2 becomes
    // 5. Url isn't in the document and so keeps its value.
    EXPECT_EQ(config.TimeoutSeconds, 1);
    EXPECT_EQ(config.RetrySeconds, 5);
    EXPECT_EQ(config.Url, "http://time.test/");
}

TEST(RemoteConfig, GivesAuthorsADocumentToBeginWith)
{
    const Publisher publisher("Game", "");
    RateUsConfig config;
    config.Restrictions = Never();
    const LogCapture log;
    RemoteRateUsConfigLoader(config).LogDefaultConfig();
    // The default is written from the current configuration, with the same $type tag that
    // documents need when restrictions are read.
    EXPECT_EQ(log.Entries().front().Text, "Remote RemoteRateUsConfigLoader default: {\"Restrictions\":[{\"$type\":"
                                          "\"KV.Restrictions.BoolRestriction, Game\",\"Pass\":false}]}");
}

struct ShopKeys
{
    std::string Secret;
    int Count = 0;

    // Marks the member so that its value is kept out of the log; the last test looks for it there.
    static void Mark(Marks<ShopKeys>& marks) { marks[&ShopKeys::Secret].Secret(); }
    BOOST_DESCRIBE_CLASS(ShopKeys, (), (Secret, Count), (), ())
};

/// Reads a price as euros.
class PriceLoader : public RemoteConfigLoader<ShopKeys>
{
public:
    // Euros is static because it runs before the base class has been constructed, when no member
    // of this object may be used yet.
    PriceLoader() : RemoteConfigLoader(Euros()) {}

    std::string DataSource() const override { return R"({"Count":"7 €"})"; }

protected:
    ShopKeys GetDefaultConfig() const override { return {}; }

    void LoadRemoteData(const ShopKeys&) override {}

private:
    static Json Euros()
    {
        // Works on a copy, so the tagged dialect that others use keeps its own way of reading
        // integers.
        Json dialect = Json::Tagged;
        // atoi stops at the first character that is no digit, so "7 €" gives 7. Text that doesn't
        // begin with a number would give 0 without an error.
        dialect.Convert<int>([](const JsonValue& from, int& to) { to = std::atoi(from.as_string().c_str()); }, {});
        return dialect;
    }
};

TEST(RemoteConfig, ReadsDocumentsInAFormOfTheirOwn)
{
    Application application;
    PriceLoader loader;
    const ShopKeys* keys = loader.TryPullRemoteData();
    // Must be an assertion that ends the test, as the next line dereferences the pointer.
    ASSERT_TRUE(keys);
    EXPECT_EQ(keys->Count, 7);
}

/// Fails halfway.
class FailingLoader : public RemoteConfigLoader<ShopKeys>
{
public:
    std::string DataSource() const override { return R"({"Secret":"sesame","Count":7})"; }

    int Count = 0;

protected:
    ShopKeys GetDefaultConfig() const override { return {}; }

    void LoadRemoteData(const ShopKeys& data) override
    {
        // Stored before the throw, so that the test can see that work done up to the error isn't
        // undone.
        Count = data.Count;
        throw InvalidOperationError("The shop is closed.");
    }
};

TEST(RemoteConfig, KeepsWhatWasAppliedBeforeAnErrorAndTellsNoSecrets)
{
    Application application;
    const LogCapture log;
    FailingLoader loader;
    // The exception from LoadRemoteData must end up in the log and not in the caller: the checks
    // below are reached only if it doesn't escape here.
    loader.OnEntryPointLoading().Result();
    EXPECT_EQ(loader.Count, 7);
    EXPECT_TRUE(log.Contains("Can't load ShopKeys: "));
    EXPECT_TRUE(log.Contains("The shop is closed."));
    EXPECT_FALSE(log.Contains("sesame"));
}

} // namespace
