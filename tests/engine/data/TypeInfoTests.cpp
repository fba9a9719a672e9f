/*
 * Checks the descriptions that TypeOf builds from a class's described members and its Mark
 * function, and the registry that finds such descriptions by name, by base or by object. Product
 * is the main sample: it has an undescribed interface and a described base, and its marks rename,
 * limit and require members. Enums take the same path, with Mark supplying the display text of a
 * value.
 */
#include "engine/core/Command.h"
#include "engine/core/Errors.h"
#include "engine/data/TypeRegistry.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace Shop
{

enum class Placement
{
    None = -1,
    HardOffer = 4
};

BOOST_DESCRIBE_ENUM(Placement, None, HardOffer)

inline void Mark(Marks<Placement>& marks)
{
    marks[Placement::HardOffer].Text("ad_shop_hard");
}

class IOffer
{
public:
    virtual ~IOffer() = default;
};

class Stored
{
public:
    virtual ~Stored() = default;

protected:
    std::string id = "none";
    BOOST_DESCRIBE_CLASS(Stored, (), (), (id), ())
};

class Product : public IOffer, public Stored
{
public:
    std::optional<float> Price;
    std::vector<std::pair<int, Placement>> Places;
    std::shared_ptr<IOffer> Inner;
    Command<> Buy;
    int Raised = 0;

    void Raise(int by) { Raised += by; }

    std::string Fault() const { return Raised > 10 ? "Too dear." : ""; }

    static void Mark(Marks<Product>& marks)
    {
        marks[&Product::Price].Formerly("cost").AtLeast(0);
        marks[&Product::Raised].Range(0, 10);
        // Marks an inherited member, and the mark holds for Product's description alone: Stored's
        // own "id" stays optional.
        marks[&Product::id].Named("storeId").Required();
    }
    BOOST_DESCRIBE_CLASS(Product, (Stored), (Price, Places, Inner, Buy, Raised, Raise), (), ())
};

class Rival
{
    BOOST_DESCRIBE_CLASS(Rival, (), (), (), ())
};

} // namespace Shop

using namespace Shop;

namespace
{

TEST(TypeInfo, TellsMembersMarksAndActions)
{
    const TypeInfo& type = TypeOf<Product>();
    std::string members;
    for (const Member& member : type.Members())
        members += std::string(member.Key) + " ";
    // The base's member comes first, under the key that Product's mark gives it, while FindMember
    // still knows it as "id".
    EXPECT_EQ(members, "storeId Price Places Inner Buy Raised ");
    EXPECT_EQ(type.FindKey("cost"), type.FindMember("Price"));
    // Range(0, 10) cuts 12 down to 10 and leaves 9 as it is.
    EXPECT_EQ(Limited(&Product::Raised, 12), 10);
    EXPECT_EQ(Limited(&Product::Raised, 9), 9);
    EXPECT_TRUE(type.FindMember("id")->IsRequired);
    EXPECT_FALSE(TypeOf<Stored>().FindMember("id")->IsRequired);

    Product product;
    EXPECT_EQ(*static_cast<std::string*>(type.FindMember("id")->Address(&product)), "none");
    EXPECT_EQ(type.FindMember("Buy")->Type().BindableAt(&product.Buy), product.Buy.Any());
    const int by = 3;
    // The argument is passed by address, so it must have the type Raise expects, an int.
    type.FindAction("Raise")->Call(&product, &by);
    EXPECT_EQ(product.Raised, 3);
}

TEST(TypeInfo, NamesEnumValues)
{
    EXPECT_EQ(EnumName(Placement::HardOffer), "HardOffer");
    EXPECT_EQ(EnumText(Placement::HardOffer), "ad_shop_hard");
    EXPECT_EQ(EnumText(Placement::None), "None");
    // A value without an enumerator is named by its number, and ParseEnum reads that number back.
    // Names are matched by case, so "none" isn't None.
    EXPECT_EQ(EnumName(Placement(7)), "7");
    EXPECT_EQ(ParseEnum<Placement>("None"), Placement::None);
    EXPECT_EQ(ParseEnum<Placement>("7"), Placement(7));
    EXPECT_EQ(ParseEnum<Placement>("none"), std::nullopt);
}

TEST(TypeRegistry, FindsClassesByNameObjectAndBase)
{
    TypeRegistry types;
    types.Add<Product>("KV.Shop.Product").Check(&Product::Fault);
    types.Add<Stored>();
    EXPECT_EQ(types.Find("Product"), &TypeOf<Product>());
    EXPECT_EQ(types.Find("KV.Shop.Product"), &TypeOf<Product>());
    EXPECT_EQ(types.Find("Shop.Stored"), &TypeOf<Stored>());
    EXPECT_THROW(types.Add<Product>(), InvalidOperationError);
    // A name belongs to one class, so Rival can't take the one Product already has.
    EXPECT_THROW(types.Add<Rival>("KV.Shop.Product"), InvalidOperationError);

    // An interface needs no description to be found.
    EXPECT_EQ(types.Derived(TypeOf<IOffer>()), std::vector{&TypeOf<Product>()});
    // The base itself counts as well: Stored and Product make two.
    EXPECT_EQ(types.Derived(TypeOf<Stored>()).size(), 2u);

    Product product;
    // One above the limit in Fault, which makes the check registered with the class report its
    // sentence.
    product.Raised = 11;
    const Stored& stored = product;
    const TypeInfo& type = types.TypeOf(stored);
    EXPECT_EQ(type, TypeOf<Product>());
    // Stored is the second base, so its part needn't start where the Product does. Code that goes
    // from one to the other has to add this offset.
    EXPECT_EQ(*type.OffsetOf(TypeOf<Stored>()),
              reinterpret_cast<const char*>(&stored) - reinterpret_cast<const char*>(&product));
    EXPECT_EQ(types.Check(type, &product), std::vector<std::string>{"Too dear."});
}

} // namespace
