/*
 * Tells the declared item kinds from None and stray numbers.
 */
#include "game/core/inventory/ItemValue.h"

namespace KV
{

bool IsCurrency(ItemType type)
{
    return type != ItemType::None && TypeOf<ItemType>().FindValue(static_cast<std::int64_t>(type));
}

} // namespace KV
