/*
 * Checks the JSON reader and writer across their dialects, from the forgiving Save to Strict.
 * Record has a member for each kind of value, and most tests read a text into it or write it, then
 * compare the result or the sentence of the error. In a table most texts go through
 * JsonTest::Read, which writes the record back in a short form, so one string shows both what was
 * read and which parts were refused. Further tests cover the place of a fault, custom conversions,
 * the blanking of secrets and randomly damaged texts.
 */
#include "engine/core/Command.h"
#include "engine/core/DateTime.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/OrderedSet.h"
#include "engine/core/Random.h"
#include "engine/data/Json.h"
#include "engine/data/TypeRegistry.h"

#include <boost/json/object.hpp>
#include <boost/json/value.hpp>
#include <gtest/gtest.h>
#include <limits>

using namespace Engine;

namespace Restrictions
{

struct IRestriction
{
    virtual ~IRestriction() = default;
    virtual bool Passes(int level) const = 0;
};

struct BoolRestriction : IRestriction
{
    bool Pass = false;

    bool Passes(int) const override { return Pass; }
    BOOST_DESCRIBE_CLASS(BoolRestriction, (), (Pass), (), ())
};

struct LevelRestriction : IRestriction
{
    int RequiredLevel = 1;

    bool Passes(int level) const override { return level >= RequiredLevel; }
    BOOST_DESCRIBE_CLASS(LevelRestriction, (), (RequiredLevel), (), ())
};

} // namespace Restrictions

namespace
{

using namespace Restrictions;

// Numbers in the data follow this order from 0, so moving an entry changes what "Currency":2 means
// in the tests.
enum class Item
{
    None,
    Soft,
    Hard
};

BOOST_DESCRIBE_ENUM(Item, None, Soft, Hard)

struct Price
{
    Item Currency = Item::Soft;
    int Amount = 0;
    BOOST_DESCRIBE_CLASS(Price, (), (Currency, Amount), (), ())
};

// The initial values matter: a save leaves out what equals a fresh record, so changing one changes
// the expected texts of many rows.
struct Record
{
    bool IsOn = true;
    int Count = 5;
    std::uint8_t Small = 0;
    std::int64_t Big = 0;
    float Ratio = 0.5f;
    double Exact = 0;
    std::string Name;
    // Starts with a value, unlike Level, so the tests can tell a member that was left alone from
    // one that was emptied.
    std::optional<float> Limit = 1.0f;
    std::optional<int> Level;
    // Differs from the 0 of a fresh Price, so an Amount of 0 is written here, while a Price in the
    // list with 0 leaves it out.
    Price Cost{.Amount = 3};
    std::vector<Price> Prices;
    // std::vector<bool> hands out proxies instead of references, so it needs its own handling in a
    // generic reader.
    std::vector<bool> Flags;
    std::array<int, 2> Pair{};
    std::pair<std::string, int> Ammo;
    OrderedMap<Item, int> Amounts;
    OrderedMap<std::string, float> Weights;
    OrderedSet<std::string> Done;
    std::vector<std::shared_ptr<IRestriction>> Restrictions;
    std::unique_ptr<Price> Owned;
    Color Tint;
    JsonText Raw;
    UtcTime When;
    // Has no form in JSON: a Strict reader refuses it, and the writer leaves it out.
    Command<> Press;

    static void Mark(Marks<Record>& marks)
    {
        // Written as "n", while "title" is still read, so old texts keep their value.
        marks[&Record::Name].Named("n").Formerly("title");
        marks[&Record::Level].NotNull();
        // The reader doesn't enforce this range: a Count of -7 is read in the Plain dialect below.
        marks[&Record::Count].Range(0, 10);
    }
    BOOST_DESCRIBE_CLASS(Record, (),
                         (IsOn, Count, Small, Big, Ratio, Exact, Name, Limit, Level, Cost, Prices, Flags, Pair, Ammo,
                          Amounts, Weights, Done, Restrictions, Owned, Tint, Raw, When, Press),
                         (), ())
};

struct NeedsName
{
    std::string Name;
    int Other = 0;

    static void Mark(Marks<NeedsName>& marks) { marks[&NeedsName::Name].Required(); }
    BOOST_DESCRIBE_CLASS(NeedsName, (), (Name, Other), (), ())
};

class JsonTest : public testing::Test
{
protected:
    JsonTest()
    {
        // These names replace those of the C++ classes in "$type". The writer adds ", Game", and
        // the reader ignores what follows the comma, so ", Other" is accepted too.
        types.Add<BoolRestriction>("KV.Restrictions.BoolRestriction");
        types.Add<LevelRestriction>("KV.Restrictions.LevelRestriction");
    }

    /// The record that was read, as a save that shows what differs from a fresh one; or the sentence of the error.
    static std::string Read(const char* text, const Json& dialect)
    {
        // Save puts faulty parts in this list and goes on. The other dialects throw at the first
        // fault even though they get the list, and so does Save when the text as a whole is no
        // JSON.
        std::vector<JsonError> faults;
        std::string result;
        try
        {
            result = WriteJson(ReadJson<Record>(text, dialect, &faults), Shown());
        }
        catch (const JsonError& error)
        {
            return error.Sentence();
        }
        for (const JsonError& fault : faults)
            result += " | " + fault.Sentence();
        return result;
    }

    // Based on Save to leave out unchanged members, but with tags and names of enum values, so the
    // expected texts are easier to read.
    static Json Shown()
    {
        Json json = Json::Save;
        json.HasTags = true;
        json.NumbersForEnums = false;
        return json;
    }

    TypeRegistry types;
};

TEST_F(JsonTest, TellsThePlaceOfEachFaultHoweverManyThereAre)
{
    // The opening takes the first line and each 7 stands on a line of its own after two blanks, so
    // fault i belongs to line i + 2, column 3. A 7 is no Price, so each one is a fault.
    std::string text = "{\"Prices\": [";
    for (int i = 0; i < 1000; i++)
        text += "\n  7,";
    std::vector<JsonError> faults;
    // The final {} is a good element that ends the list without a trailing comma.
    ReadJson<Record>(text + " {}]}", Json::Save, &faults);
    ASSERT_EQ(faults.size(), 1000u);
    for (int i = 0; i < 1000; i++)
        EXPECT_EQ(std::pair(faults[i].Line(), faults[i].Column()), std::pair(i + 2, 3));
}

TEST_F(JsonTest, ReadsEachTextAsItsDialectSays)
{
    struct Case
    {
        const char* Text;
        // Refers to the shared dialects, which must outlive the table.
        const Json& Dialect;
        // What Read gives: the members that differ from a fresh record, then any faults after " |
        // ", or just the sentence of the error.
        const char* Expected;
    };

    // Some rows hide a rule. In Amounts, "1" and "Soft" are the same key: the later 4 wins but the
    // earlier place stays. A repeated element of Done is dropped. In the damaged save, the 4 among
    // the Prices vanishes because it is no object, while the Price with the bad Amount stays with
    // its initial value. Limit keeps its 1.0, so it isn't shown. The long Exact comes back as
    // 8.5216842e-07, the shortest text for the same double.
    const Case cases[] = {
        // What is absent keeps its initial value, inside nested records too.
        {R"({})", Json::Plain, R"({})"},
        {R"({"Cost":{"Currency":2}})", Json::Plain, R"({"Cost":{"Currency":"Hard"}})"},
        {R"({"Name":"old key","title":"a\u00e9\n"})", Json::Plain, R"({"n":"aé\n"})"},
        {R"({"n":null,"Cost":null,"Owned":null,"Prices":null})", Json::Strict, R"({})"},

        // Unknown members.
        {R"({"Prise":1,"IsOn":false})", Json::Save, R"({"IsOn":false})"},
        {R"({"Cost":{"Amont":1}})", Json::Strict,
         R"(There is no member "Amont" at Cost.Amont. Did you mean "Amount"?)"},
        {R"({"Press":1})", Json::Strict, "This can't be read from a text at Press."},

        // Numbers.
        {R"({"Count":3.0})", Json::Strict, "Expected an integer at Count."},
        {R"({"Prices":[{"Amount":1},{"Amount":"3"}]})", Json::Tagged, "Expected an integer at Prices[1].Amount."},
        {R"({"Count":true})", Json::Plain, "Expected an integer at Count."},
        {R"({"Count":-7})", Json::Plain, R"({"Count":-7})"},
        {R"({"Count":null})", Json::Plain, "Expected an integer at Count."},
        {R"({"Small":255})", Json::Plain, R"({"Small":255})"},
        {R"({"Small":256})", Json::Plain, "Expected an integer of fewer digits at Small."},
        {R"({"Count":4000000000})", Json::Plain, "Expected an integer of fewer digits at Count."},
        {R"({"Big":-9223372036854775808})", Json::Plain, R"({"Big":-9223372036854775808})"},
        {R"({"Ratio":3,"Exact":0.1})", Json::Plain, R"({"Ratio":3.0,"Exact":0.1})"},
        {R"({"Exact":8.5216841999999998e-07})", Json::Plain, R"({"Exact":8.5216842e-07})"},
        {R"({"Ratio":1e39})", Json::Plain, "Expected a smaller number at Ratio."},
        {R"({"Exact":1e999})", Json::Plain, "The number is too large."},
        {R"({"IsOn":1})", Json::Plain, "Expected true or false at IsOn."},

        // Absent is not zero.
        {R"({"Level":0})", Json::Strict, R"({"Level":0})"},
        {R"({"Level":null})", Json::Strict, "This can't be null at Level."},

        // Enums: names and numbers, known or not.
        {R"({"Cost":{"Currency":"Hard"}})", Json::Save, R"({"Cost":{"Currency":"Hard"}})"},
        {R"({"Cost":{"Currency":7}})", Json::Strict, R"({"Cost":{"Currency":7}})"},
        {R"({"Cost":{"Currency":"hard"}})", Json::Strict,
         R"(There is no Item "hard" at Cost.Currency. Did you mean "Hard"?)"},
        {R"({"Cost":{"Currency":1.0}})", Json::Strict, "Expected a value of Item at Cost.Currency."},

        // Lists, pairs, maps and sets, in the document's order.
        {R"({"Flags":[true,false],"Pair":[1,2],"Ammo":["shell",2]})", Json::Plain,
         R"({"Flags":[true,false],"Pair":[1,2],"Ammo":["shell",2]})"},
        {R"({"Pair":[1]})", Json::Plain, "Expected a list of 2 values at Pair."},
        {R"({"Ammo":["shell"]})", Json::Plain, "Expected a list of 2 values at Ammo."},
        {R"({"Amounts":{"2":0,"1":9,"Soft":4},"Weights":{"z":0,"a":1.5}})", Json::Plain,
         R"({"Amounts":{"2":0,"1":4},"Weights":{"z":0.0,"a":1.5}})"},
        {R"({"Amounts":{"Gold":1}})", Json::Plain, "Expected a key of the type Item at Amounts.Gold."},
        {R"({"Done":["b","a","b"]})", Json::Plain, R"({"Done":["b","a"]})"},

        // Polymorphic members.
        {R"({"Restrictions":[{"$type":"KV.Restrictions.BoolRestriction, Game","Pass":true}]})", Json::Tagged,
         R"({"Restrictions":[{"$type":"KV.Restrictions.BoolRestriction, Game","Pass":true}]})"},
        {R"({"Restrictions":[{"RequiredLevel":2,"$type":"KV.Restrictions.LevelRestriction, Other"}]})", Json::Tagged,
         R"({"Restrictions":[{"$type":"KV.Restrictions.LevelRestriction, Game","RequiredLevel":2}]})"},
        {R"({"Restrictions":[{"Pass":true}]})", Json::Tagged,
         R"(Expected a IRestriction with its "$type" at Restrictions[0].)"},
        {R"({"Restrictions":[{"$type":"std.string, Game"}]})", Json::Tagged,
         R"(There is no IRestriction "std.string" at Restrictions[0].$type.)"},
        {R"({"Owned":{"$type":"KV.Restrictions.BoolRestriction"}})", Json::Tagged,
         R"(There is no Price "KV.Restrictions.BoolRestriction" at Owned.$type.)"},
        {R"({"Restrictions":[{"$type":"KV.Restrictions.BoolRestriction"}]})", Json::Plain,
         "Nothing says which IRestriction this is at Restrictions[0]."},
        {R"({"Owned":{"Amount":2}})", Json::Strict, R"({"Owned":{"Amount":2}})"},

        // A save loses the faulty parts alone.
        {R"({"IsOn":"yes","Limit":"low","Count":7,"Prices":[{"Amount":1},4,{"Amount":"x"},{"Currency":2}],"Amounts":{"1":5,"2":[]}})",
         Json::Save,
         R"({"Count":7,"Prices":[{"Amount":1},{},{"Currency":"Hard"}],"Amounts":{"1":5}})"
         " | Expected true or false at IsOn. | Expected a number at Limit. | Expected an object at Prices[1]."
         " | Expected an integer at Prices[2].Amount. | Expected an integer at Amounts.2."},

        // Ready pieces and colours.
        {R"({"Raw":{"a":[1, 2.50]},"Tint":{"r":1,"g":0.5,"b":0,"a":1}})", Json::Strict,
         R"({"Tint":{"r":1.0,"g":0.5},"Raw":{"a":[1,2.5]}})"},
        {R"({"Tint":{"r":1,"g":1,"b":1}})", Json::Strict, R"("a" is missing at Tint.)"},

        {R"({"When":"2026-03-29T03:00:00+02:00"})", Json::Strict, R"({"When":"2026-03-29T01:00:00Z"})"},
        {R"({"When":"tomorrow"})", Json::Strict, R"(Expected a date such as "2026-03-29T01:00:00Z" at When.)"},

        // Texts that are no JSON.
        {R"({"Count":1} x)", Json::Save, "Something follows after the end of the value."},
        {R"({"Count":1)", Json::Save, "The text ends too early."},
        {R"({"Count":1,})", Json::Plain, "This is not valid JSON."},
        {R"([])", Json::Plain, "Expected an object."},
        {"", Json::Plain, "The text ends too early."},
    };
    for (const Case& test : cases)
        EXPECT_EQ(Read(test.Text, test.Dialect), test.Expected) << test.Text;
}

TEST_F(JsonTest, WritesEachDialect)
{
    Record record;
    // Zero differs from the initial 5, so even a save has to write it.
    record.Count = 0;
    record.Ratio = 0.1f;
    // JSON has no infinity, so null is written in its place.
    record.Exact = std::numeric_limits<double>::infinity();
    // A quote, a backslash, a control character, a byte that is no UTF-8 and a valid é. The first
    // three are escaped, the stray byte becomes U+FFFD and the é stays as it is.
    record.Name = "\"\\\x01 \xff\xc3\xa9";
    record.Cost.Amount = 0;
    record.Amounts[Item::Hard] = 0;
    record.Restrictions.push_back(std::make_shared<BoolRestriction>());
    // Equals a fresh Price, yet the list must keep its place, so it is written as {}.
    record.Prices.emplace_back();
    // This is no JSON, so it is written as a quoted string; put in raw it would break the whole
    // document.
    record.Raw.Text = "{broken";

    Json save = Json::Save;
    // The restriction below is held by its base class, and only the tag says which class it is.
    save.HasTags = true;
    EXPECT_EQ(
        WriteJson(record, save),
        R"({"Count":0,"Ratio":0.1,"Exact":null,"n":"\"\\\u0001 �é","Cost":{"Amount":0},"Prices":[{}],)"
        R"("Amounts":{"2":0},"Restrictions":[{"$type":"KV.Restrictions.BoolRestriction, Game"}],"Raw":"{broken"})");

    record.Restrictions.clear();
    // Strict writes initial values and empty lists too, and names for enum values. Level and Owned
    // are empty and stay out, whereas Plain writes "Level":null and the number of the currency.
    EXPECT_EQ(
        WriteJson(record, Json::Strict),
        R"({"IsOn":true,"Count":0,"Small":0,"Big":0,"Ratio":0.1,"Exact":null,"n":"\"\\\u0001 �é",)"
        R"("Limit":1.0,"Cost":{"Currency":"Soft","Amount":0},"Prices":[{"Currency":"Soft","Amount":0}],"Flags":[],)"
        R"("Pair":[0,0],"Ammo":["",0],"Amounts":{"2":0},"Weights":{},"Done":[],"Restrictions":[],)"
        R"("Tint":{"r":0.0,"g":0.0,"b":0.0,"a":1.0},"Raw":"{broken","When":"0001-01-01T00:00:00Z"})");
    EXPECT_TRUE(WriteJson(record, Json::Plain).contains(R"("Level":null,"Cost":{"Currency":1,"Amount":0})"));
    EXPECT_EQ(WriteJson(Record(), Json::Save), "{}");
    // Report turns the names of members into lower case with underscores.
    EXPECT_TRUE(WriteJson(record, Json::Report).starts_with(R"({"is_on":true,"count":0)"));
}

TEST_F(JsonTest, TellsWhereTheFaultIs)
{
    // The brace inside the string must not be taken for the end of an object when the place is
    // searched. The place is that of the key "Name" on the third line after two blanks, not that
    // of its value.
    const char* const text = "{\n  \"Other\": 1,\n  \"Name\": { \"x\": \"}\" }\n}";
    try
    {
        ReadJson<NeedsName>(text, Json::Strict);
        FAIL();
    }
    catch (const JsonError& error)
    {
        EXPECT_EQ(error.Path(), "Name");
        EXPECT_EQ(error.Line(), 3);
        EXPECT_EQ(error.Column(), 3);
    }
    try
    {
        // Here the text itself is broken at nil, so the line comes from the parser and not from a
        // member that was being read.
        ReadJson<NeedsName>("{\n\"Other\": 1,\n\"Name\": nil }", Json::Strict);
        FAIL();
    }
    catch (const JsonError& error)
    {
        EXPECT_EQ(error.Line(), 3);
    }
    // A required member must have a value; null doesn't count as one.
    EXPECT_THROW(ReadJson<NeedsName>(R"({"Name":null})", Json::Strict), JsonError);
}

TEST_F(JsonTest, GivesATypeAnotherShape)
{
    using Gate = std::shared_ptr<IRestriction>;
    // A copy, so that the conversion stays out of the shared Strict dialect.
    Json json = Json::Strict;
    json.Convert<Gate>(
        [](const JsonValue& from, Gate& to) {
            const auto* gate = from.if_object();
            if (!gate || gate->at("type") != "bool")
                throw InvalidDataError("Unsupported or incomplete acquisition gate.");
            to = std::make_shared<BoolRestriction>();
            // The cast is right because the line above has just made an object of this class. The
            // value goes through the reader again, so a wrong type is reported there.
            static_cast<BoolRestriction&>(*to).Pass = ReadTree<bool>(gate->at("pass"), Json::Strict);
        },
        [](const Gate& from, JsonValue& to) {
            to = {{"type", "bool"}, {"pass", static_cast<const BoolRestriction&>(*from).Pass}};
        });

    const std::string text = R"({"Restrictions":[{"type":"bool","pass":true}]})";
    // Strict writes all the other members too, so the text is searched without its outer braces,
    // as one member among many.
    EXPECT_TRUE(WriteJson(ReadJson<Record>(text, json), json).contains(text.substr(1, text.size() - 2)));
    try
    {
        ReadJson<Record>(R"({"Restrictions":[{"type":"level"}]})", json);
        FAIL();
    }
    catch (const JsonError& error)
    {
        EXPECT_EQ(error.Sentence(), "Unsupported or incomplete acquisition gate.");
        EXPECT_EQ(error.Path(), "Restrictions[0]");
    }
}

struct ServerSettings
{
    std::string Host, ServerKey;
    // Holds its own type, so the search for secret names has to deal with a description that
    // contains itself.
    std::vector<std::shared_ptr<ServerSettings>> More;

    // The former name counts as secret too: a "token" in an old text is blanked like a ServerKey.
    static void Mark(Marks<ServerSettings>& marks) { marks[&ServerSettings::ServerKey].Formerly("token").Secret(); }
    BOOST_DESCRIBE_CLASS(ServerSettings, (), (Host, ServerKey, More), (), ())
};

TEST(Json, BlanksSecretsInAnyText)
{
    const std::pair<const char*, const char*> cases[] = {
        {R"({"Host":"a","ServerKey":"x\"x","More":[{"token" : "xx"}]})",
         R"({"Host":"a","ServerKey":"***","More":[{"token" : "***"}]})"},
        {R"({"ServerKey":"","Host":"a"})", R"({"ServerKey":"***","Host":"a"})"},
        {R"({"Server\u004bey":["x",{"x":1}],"Host":"a"})", R"({"ServerKey":"***","Host":"a"})"},
        {R"({"ServerKey":["a]}","x"],"Host":"a"})", R"({"ServerKey":"***","Host":"a"})"},
        {R"({"Data":"{\"ServerKey\":[\"a]\",\"x\"],\"Host\":1}"})", R"({"Data":"{\"ServerKey\":"***",\"Host\":1}"})"},
        {R"({"Data":"{\"ServerKey\":\"x\",\"Host\":1}"})", R"({"Data":"{\"ServerKey\":"***",\"Host\":1}"})"},
        {R"({ServerKey: x, "Host":"a)", R"({ServerKey: "***", "Host":"a)"},
        {R"({"ServerKey":"xxx)", R"({"ServerKey":"***")"},
        {R"({"ServerKey)", R"({"ServerKey"***")"},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(Redacted<ServerSettings>(text), expected);
}

/// Everything from outside passes through the reader: whatever comes, it gives a record or a JsonError.
TEST_F(JsonTest, SurvivesDamagedTexts)
{
    // Filled with members of many kinds, so that damage can hit a number, a key, a tag or a nested
    // object.
    Record record;
    record.Name = "Zoë";
    record.Level = 3;
    record.Prices.resize(2);
    record.Amounts[Item::Hard] = 7;
    record.Weights["w"] = -1.5e-9f;
    record.Done.Add("x");
    record.Restrictions.push_back(std::make_shared<LevelRestriction>());
    record.Owned = std::make_unique<Price>();
    // Tagged, because the restriction can only be read back with its "$type".
    const std::string text = WriteJson(record, Json::Tagged);
    const std::string_view pieces[] = {"{",    "}",          "[",    "]",        ",",
                                       ":",    "\"",         "\\",   "\\u00e9",  "\\ud800",
                                       "null", "1e999",      "-0",   "1.5",      "99999999999999999999",
                                       "true", "\"$type\":", "\xff", "\"a\":1,", "/*",
                                       "//"};

    // A fixed seed repeats the same damage in each run, so a failure can be found again.
    Random random(7);
    int good = 0;
    for (int round = 0; round < 3'000; round++)
    {
        std::string damaged = text;
        // The upper limit is excluded, so this damages the text in one to three places.
        for (int i = random.Range(1, 4); i > 0; i--)
        {
            const auto at = static_cast<std::size_t>(random.Range(0, static_cast<int>(damaged.size())));
            // Replaces up to 11 bytes; std::string::replace cuts the count at the end of the text,
            // so only the start must lie within it.
            damaged.replace(at, static_cast<std::size_t>(random.Range(0, 12)),
                            pieces[random.Range(0, static_cast<int>(std::size(pieces)))]);
        }
        for (const Json* dialect : {&Json::Save, &Json::Plain, &Json::Tagged, &Json::Strict, &Json::Authored})
            try
            {
                std::vector<JsonError> faults;
                const Record read = ReadJson<Record>(damaged, *dialect, &faults);
                const std::string again = WriteJson(read, Json::Tagged);
                // What was read may differ from the damaged text, but once written it must be
                // stable: reading and writing it again gives the same text.
                EXPECT_EQ(WriteJson(ReadJson<Record>(again, Json::Tagged), Json::Tagged), again) << damaged;
                good++;
            }
            catch (const JsonError& error)
            {
                // Only a JsonError is caught here; another exception would leave the test and fail
                // it.
                EXPECT_FALSE(error.Sentence().empty());
            }
        EXPECT_FALSE(Redacted<ServerSettings>(damaged).empty());
    }
    // Of the 15,000 attempts, more than 100 must give a record; otherwise the check of the second
    // writing would hardly have run.
    EXPECT_GT(good, 100);
}

} // namespace
