#pragma once

#include "engine/scene/ScopeComponent.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// The top of the hangar's scene: gives it the stage's view model.
class HangarScene : public ScopeComponent
{
public:
    void Configure(Builder& builder) override;

private:
    BOOST_DESCRIBE_CLASS(HangarScene, (ScopeComponent), (), (), ())
};

} // namespace KV
