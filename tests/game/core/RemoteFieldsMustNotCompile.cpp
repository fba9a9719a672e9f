#include "game/core/remote/RemoteFieldsLoader.h"

// Documents with members that would change nothing.

using namespace KV;

namespace
{

class OfferConfig
{
public:
    int Price = 0;

private:
    int discount = 0;

    BOOST_DESCRIBE_CLASS(OfferConfig, (), (Price), (), (discount))
};

struct Misspelt
{
    std::optional<int> Prize;
};
BOOST_DESCRIBE_STRUCT(Misspelt, (), (Prize))

struct Hidden
{
    std::optional<int> discount;
};
BOOST_DESCRIBE_STRUCT(Hidden, (), (discount))

template <class Document>
struct Loader : RemoteFieldsLoader<Document, OfferConfig>
{
    std::string DataSource() const override { return {}; }
};

// expected-error@*:* 1+ {{The configuration has no public field of this name}}
template struct Loader<Misspelt>;
template struct Loader<Hidden>;

} // namespace
