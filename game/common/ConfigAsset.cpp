#include "game/common/ConfigAsset.h"

#include "engine/data/TypeOf.h"

namespace KV
{

void ConfigAsset::Mark(Marks<ConfigAsset>& marks)
{
    marks[&ConfigAsset::id].Named("Id");
}

} // namespace KV
