#pragma once

#include "engine/data/TypeOf.h"
#include "game/common/UsingEngine.h"

#include <memory>
#include <vector>

namespace KV
{

/// One condition of an optional feature, as authored data: an advert, an offer, a tutorial carries a list of them.
class IRestriction
{
public:
    virtual ~IRestriction() = 0;

    BOOST_DESCRIBE_CLASS(IRestriction, (), (), (), ())
};

inline IRestriction::~IRestriction() = default;

using Restrictions = std::vector<std::shared_ptr<IRestriction>>;

/// Passes or not, whatever the game does: switches a feature on or off.
class BoolRestriction : public IRestriction
{
public:
    bool Pass = false;

    BOOST_DESCRIBE_CLASS(BoolRestriction, (IRestriction), (Pass), (), ())
};

} // namespace KV
