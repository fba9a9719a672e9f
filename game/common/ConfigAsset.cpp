#include "game/common/ConfigAsset.h"

#include "engine/data/TypeOf.h"

namespace KV
{

} // namespace KV
