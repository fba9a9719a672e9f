#include "engine/data/TypeOf.h"

// Descriptions that would lose something in silence.

using namespace Engine;

namespace
{

class Product
{
    int price = 0;

    static void Mark(Marks<Product>& marks) { marks[&Product::price].Required(); }
    BOOST_DESCRIBE_CLASS(Product, (), (), (), (price))
};

// expected-error@*:* {{Mark must be public: its marks would be ignored}}
const TypeInfo& product = TypeOf<Product>();

struct Offer
{
    int Price = 0;
    std::string Title;

    bool IsFree() const { return Price == 0; }
};
BOOST_DESCRIBE_STRUCT(Offer, (), (Price, IsFree))

// expected-error@*:* {{A member is missing in BOOST_DESCRIBE_…}}
const TypeInfo& offer = TypeOf<Offer>();

} // namespace
