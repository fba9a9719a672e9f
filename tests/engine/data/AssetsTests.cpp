/*
 * Checks how assets are loaded from folders of files, how they refer to each other, and how faults
 * in them are reported. The classes at the top stand for those of a game: they are described with
 * their members, and the fixture registers them in a TypeRegistry before a test builds its Assets
 * on it. WindConfig has a member for many kinds of value, so one sample file exercises most
 * readers. The last test uses the same descriptions to produce the manual.
 */
#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/data/DataTypes.h"
#include "engine/data/Localization.h"
#include "engine/data/Manual.h"
#include "engine/data/ResourceReference.h"
#include "engine/data/TextAsset.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Folders.h"
#include "tests/support/BrokenFiles.h"

#include <filesystem>
#include <gtest/gtest.h>

using namespace Engine;

namespace
{

class IRestriction
{
public:
    virtual ~IRestriction() = default;
    virtual bool Passes(int level) const = 0;
};

class BoolRestriction : public IRestriction
{
public:
    bool Pass = false;

    bool Passes(int) const override { return Pass; }
    BOOST_DESCRIBE_CLASS(BoolRestriction, (), (Pass), (), ())
};

class PlayerLevelRestriction : public IRestriction
{
public:
    int RequiredLevel = 0;

    bool Passes(int level) const override { return level >= RequiredLevel; }

    // Leaving the level out is a fault; otherwise it would quietly stay 0 and let every level from
    // 0 up pass.
    static void Mark(Marks<PlayerLevelRestriction>& marks) { marks[&PlayerLevelRestriction::RequiredLevel].Required(); }
    BOOST_DESCRIBE_CLASS(PlayerLevelRestriction, (), (RequiredLevel), (), ())
};

class WindConfig : public Asset
{
public:
    std::string Id;
    float Probability = 0.5f;
    // The elements are of an abstract class, so the data has to say which registered class each
    // one is.
    std::vector<std::unique_ptr<IRestriction>> Restrictions;
    Vec2 Strength;
    Color Tint;
    Quaternion Turn;
    AnimationCurve Gusts;
    LocalizedString Title;
    // These can point to an asset in another file or to one written inside a file, such as the
    // "gale" in Storm.
    std::shared_ptr<WindConfig> Next, Effect;
    std::vector<std::shared_ptr<WindConfig>> Parts;
    ResourceReference<TextAsset> Notes;
    // Shared by all objects and tests of the process, so a test that counts must set it to 0
    // first.
    static inline int Unloaded = 0;

    void OnRead() override
    {
        // An Id that was read is kept; only an empty one is replaced by the name of the asset.
        if (Id.empty()) Id = Name();
    }

    void OnUnloaded() override { Unloaded++; }

    // An empty text means that there is no fault. The fixture registers this as the check of the
    // class.
    std::string Fault() const { return Probability == 1 && Tint == Color() ? "The storm never ends." : ""; }

    static void Mark(Marks<WindConfig>& marks) { marks[&WindConfig::Probability].Range(0, 1); }
    BOOST_DESCRIBE_CLASS(WindConfig, (Asset),
                         (Id, Probability, Restrictions, Strength, Tint, Turn, Gusts, Title, Next, Effect, Parts,
                          Notes),
                         (), ())
};

const std::filesystem::path TestFolder = "tests/engine/data";

class AssetsTest : public testing::Test
{
protected:
    AssetsTest()
    {
        RegisterDataTypes(types);
        types.Add<BoolRestriction>();
        types.Add<PlayerLevelRestriction>();
        types.Add<WindConfig>().Check(&WindConfig::Fault);
    }

    TypeRegistry types;
};

TEST_F(AssetsTest, LoadsConfigurationsThatReferToEachOtherInCircles)
{
    // The weak pointer and the counter outlive the block below, so they can tell what is left once
    // the Assets are gone.
    WindConfig::Unloaded = 0;
    std::weak_ptr<WindConfig> remains;
    {
        Assets assets(types, {TestFolder / "Sample"});
        const auto wind = assets.Load<WindConfig>("Configs/Wind");
        remains = wind;
        // Paths ignore case, and a second request gives the same object, not a second copy.
        EXPECT_EQ(wind, assets.Find<WindConfig>("CONFIGS/wind"));
        EXPECT_EQ(wind->Id, "Wind");
        EXPECT_EQ(wind->Strength, Vec2(-8, 8));
        EXPECT_TRUE(wind->Restrictions.at(0)->Passes(5));
        // The level 5 passes and 4 does not, which pins the limit that was read to exactly 5.
        EXPECT_FALSE(wind->Restrictions.at(0)->Passes(4));
        EXPECT_EQ(ToColor32(wind->Tint), (Color32{255, 128, 0, 255}));
        EXPECT_NEAR((wind->Turn * Axis::Forward).x, 1, 1e-5f);
        EXPECT_NEAR(wind->Gusts.Evaluate(0.5f), 0.6f, 1e-5f);

        const auto storm = assets.Load<WindConfig>("Configs/Storm");
        EXPECT_EQ(wind->Next, storm);
        EXPECT_EQ(storm->Next, wind);
        // The same inner asset is reached from two files, so comparing the pointers shows that it
        // was made only once.
        EXPECT_EQ(wind->Effect, storm->Parts.at(0));
        EXPECT_EQ(wind->Effect->Name(), "gale");
        EXPECT_EQ(wind->Effect->Probability, 1);
        EXPECT_EQ(wind->Effect->Next, storm);
        // An asset inside a file has a path made of the file's path, a # and its own name.
        EXPECT_EQ(assets.PathOf(*wind->Effect), "Configs/Storm#gale");

        EXPECT_EQ(wind->Notes.Load()->Text, "As it stands.");
        // The path is right but the type is not, so the reference gives null instead of a wrongly
        // typed object.
        EXPECT_EQ(wind->Notes.As<WindConfig>().Load(), nullptr);
        // Both paths lead to the file loaded above, but one climbs out of the folder and the other
        // is absolute; neither may be found.
        EXPECT_EQ(assets.Find<WindConfig>("../Sample/Configs/Wind"), nullptr);
        EXPECT_EQ(assets.Find<WindConfig>(std::filesystem::absolute(TestFolder / "Sample/Configs/Wind").string()),
                  nullptr);
        EXPECT_THROW(assets.Load<TextAsset>("Configs/Wind"), KeyNotFoundError);

        Localization localization(assets);
        localization.Select("de");
        // 7.25 is an exact half in binary, so 7.3 shows that it rounds away from zero.
        EXPECT_EQ(wind->Title.With(7.25).ToText(), "Wind mit 7.3");
    }
    // Wind and storm own each other through Next, so counting owners would never free them. They
    // go only because the circle is broken when the Assets end.
    EXPECT_TRUE(remains.expired());
    EXPECT_EQ(WindConfig::Unloaded, 4);
}

TEST_F(AssetsTest, CheckFindsTheFaultOfEachFile)
{
    Assets assets(types, {TestFolder / "Broken", TestFolder / "Sample"});
    ExpectFaultsAsWritten(assets, TestFolder / "Broken");
}

TEST_F(AssetsTest, CheckFindsNothingInGoodFiles)
{
    Assets assets(types, {TestFolder / "Sample"});
    // Any fault fails the test and shows its text.
    assets.OnFault = [](const AssetFault& fault) { ADD_FAILURE() << fault.ToText(); };
    assets.CheckAll();
}

TEST_F(AssetsTest, AFileThatTheDiskRefusesIsAFaultOfThatFile)
{
    const TemporaryFolder folder;
    const std::filesystem::path file = folder.Path() / "Wind.json";
    WriteFile(file, R"({"$type": "WindConfig"})");
    Assets assets(types, {folder.Path()});
    std::string faults;
    assets.OnFault = [&](const AssetFault& fault) { faults += fault.ToText(); };
    // The Assets were built while this was still a file; the folder takes its place before
    // anything is read.
    remove(file);
    create_directory(file); // can be opened, but not read

    const TypeInfo* type = nullptr;
    // Peek gives null without reporting a fault; the report comes with the Find below.
    EXPECT_EQ(assets.Peek("Wind", type), nullptr);
    EXPECT_EQ(faults, "");
    EXPECT_EQ(assets.Find<WindConfig>("Wind"), nullptr);
    EXPECT_TRUE(faults.contains("can't be read")) << faults;
}

TEST_F(AssetsTest, TheManualTellsWhatAClassTakes)
{
    const std::string manual = DescribeType(TypeOf<WindConfig>());
    // Ranges come from the marks, first values from a fresh object, and the choices for
    // Restrictions from the registered classes.
    for (const char* line : {"Probability   number, 0 to 1; at first 0.5", "Tint          Color; at first \"#000000\"",
                             "Restrictions  list of: one of BoolRestriction, PlayerLevelRestriction",
                             "Strength      [x, y]; at first [0.0,0.0]",
                             "Next          path of a WindConfig, or its members", "Notes         path of a TextAsset"})
        EXPECT_TRUE(manual.contains(line)) << line << "\n" << manual;
    const std::vector<const TypeInfo*> described = DescribedTypes(types);
    // Types are compared by address, so TypeOf has to give the same object for a type each time.
    EXPECT_EQ(std::ranges::count(described, &TypeOf<Vec2>()), 1) << "a record that stands in another";
}

} // namespace
