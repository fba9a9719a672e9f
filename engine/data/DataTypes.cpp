#include "engine/data/DataTypes.h"

#include "engine/data/StringTable.h"
#include "engine/data/TextAsset.h"
#include "engine/data/TypeRegistry.h"

namespace Engine
{

void RegisterDataTypes(TypeRegistry& types)
{
    types.Add<TextAsset>();
    types.Add<StringTable>();
    types.Add<LocalesConfig>();
}

} // namespace Engine
