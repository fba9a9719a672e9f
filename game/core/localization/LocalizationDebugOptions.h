/*
 * Declares a debug page that switches the game's language and stores the choice. It refers to the
 * two managers without owning them, so both must outlive it.
 */
#pragma once

#include "game/core/debug/DebugOptions.h"

namespace KV
{

class LocalizationManager;
class PersistenceManager;

class LocalizationDebugOptions : public DebugOptions
{
public:
    LocalizationDebugOptions(LocalizationManager& localization, PersistenceManager& persistence)
        : DebugOptions("Localization"), localization(localization), persistence(persistence)
    {}

protected:
    void AddOptions(DebugPage& page) override;

private:
    void Choose(int index);

    LocalizationManager& localization;
    PersistenceManager& persistence;
};

} // namespace KV
