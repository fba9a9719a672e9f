/*
 * Reads an asset's fields from JSON into the most derived object, by its registered type.
 */
#include "engine/data/Asset.h"

#include "engine/data/AssetReader.h"
#include "engine/data/TypeRegistry.h"

namespace Engine
{

void Asset::Read(AssetReader& reader, const JsonValue& from)
{
    reader.JsonReader::Read(from, reader.Assets().Types().TypeOf(*this), dynamic_cast<void*>(this));
}

} // namespace Engine
