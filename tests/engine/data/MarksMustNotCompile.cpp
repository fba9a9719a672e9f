#include "engine/data/TypeOf.h"

// Descriptions whose marks nobody could read.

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

} // namespace
