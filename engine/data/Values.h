#pragma once

#include "engine/data/TypeInfo.h"

namespace Engine
{

/// Whether two values of a described type hold the same: records member by member, owned values by their content,
/// shared assets and other objects by identity.
bool AreEqual(const TypeInfo& type, const void* a, const void* b);

/// Copies the described content of a value over another of the same type. Owned values are copied, assets are shared.
/// Bindable members are no content: they stay as they are. `follow` tells which object the copy refers to in place of
/// the original's; without it, the same one.
void CopyValue(const TypeInfo& type, const void* from, void* to,
               const std::function<Living*(Living*)>& follow = nullptr);

/// Lets go of all assets that the value refers to, also inside records, lists and maps, which end empty.
void DropAssets(const TypeInfo& type, void* value);

/// The class of what a pointer holds; null when it isn't registered.
const TypeInfo* HeldType(const TypeInfo& pointer, const void* holder);

/// Gives an owning pointer a fresh object of the class `held`, which must fit it, once `fill` has set its fields. False
/// for a class that can't be made.
bool MakeHeld(const TypeInfo& pointer, void* holder, const TypeInfo& held, const std::function<void(void*)>& fill);

} // namespace Engine
