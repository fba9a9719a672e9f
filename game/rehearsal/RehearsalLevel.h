#pragma once

#include "engine/scene/ScopeComponent.h"
#include "game/common/UsingEngine.h"

namespace KV
{

class Rehearsal;

/// The level of a rehearsal: everything that a battle and its entities ask of the scopes around them.
class RehearsalLevel : public ScopeComponent
{
public:
    Rehearsal* Play = nullptr; // to be set before it wakes

    void Configure(Builder& builder) override;

private:
    BOOST_DESCRIBE_CLASS(RehearsalLevel, (ScopeComponent), (), (), ())
};

} // namespace KV
