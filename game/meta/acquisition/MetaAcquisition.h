#pragma once

#include "game/meta/acquisition/ContentAcquisitionConfig.h"
#include "game/meta/acquisition/ContentKey.h"

namespace KV
{

/// Whether a vehicle or projectile may be acquired in this way at all: gates are switches or player levels of at least
/// 1, the method is free, a positive price, an advert that unlocks, or a product.
bool IsValidAcquisition(const ContentAcquisitionConfig& acquisition);

/// The same, or, where it isn't valid, one whose gate never opens; then an error is logged.
ContentAcquisitionConfig ValidAcquisition(const ContentAcquisitionConfig& acquisition);

/// Whether the player owns the content after it. Only a product can fail: it must be no consumable, and list the
/// ownership of this very content among its rewards.
bool GrantsOwnership(const ContentKey& key, const IRequirement* method);

} // namespace KV
