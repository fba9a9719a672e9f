/*
 * Holds the card state in one structure that is loaded and saved as a whole. Stock is never
 * negative, because SetStock and Load both clamp it. Changes to stock and activation notify
 * listeners, while the marks for catch-ups change silently.
 */
#include "game/meta/cards/ProjectileCardsDataManager.h"

#include <algorithm>

namespace KV
{

void ProjectileCardsDataManager::SetActivated(bool value)
{
    data.Activated = value;
    // Switching off keeps the marks. Each call with true clears them, even if cards were on
    // already.
    if (value) ForgetCatchUps();
    Notify();
}

void ProjectileCardsDataManager::SetTopUpRevision(int value)
{
    data.TopUpRevision = value;
    ForgetCatchUps();
}

void ProjectileCardsDataManager::ForgetCatchUps()
{
    for (auto& [id, line] : data.Lines)
        line.CatchUpGranted = false;
}

int ProjectileCardsDataManager::GetStock(std::string_view projectileId) const
{
    // Find adds no line for an unknown id, as the index operator in SetStock does.
    const ProjectileCardsLineSaveData* line = data.Lines.Find(projectileId);
    return line ? line->Stock : 0;
}

void ProjectileCardsDataManager::SetStock(std::string_view projectileId, int stock)
{
    // A stock of -3 is stored as 0.
    data.Lines[std::string(projectileId)].Stock = std::max(0, stock);
    Notify();
}

bool ProjectileCardsDataManager::IsCatchUpGranted(std::string_view projectileId) const
{
    const ProjectileCardsLineSaveData* line = data.Lines.Find(projectileId);
    return line && line->CatchUpGranted;
}

void ProjectileCardsDataManager::MarkCatchUpGranted(std::string_view projectileId)
{
    data.Lines[std::string(projectileId)].CatchUpGranted = true;
}

void ProjectileCardsDataManager::ResetProgress()
{
    // Only the lines go; activation and revision stay as they were.
    data.Lines = {};
    Notify();
}

void ProjectileCardsDataManager::Load(const SaveData& save)
{
    data = save.ProjectileCards;
    for (auto& [id, line] : data.Lines)
        line.Stock = std::max(0, line.Stock);
    Notify();
}

} // namespace KV
