/*
 * Marks projectiles as revealed once their gates are open. It checks the whole catalogue at
 * loading and again after each change that the acquisition service reports.
 */
#include "game/meta/alerts/MetaContentRevealSystem.h"

namespace KV
{

void MetaContentRevealSystem::Refresh()
{
    // Holds back notifications until the loop is through, so that several reveals don't each set
    // off listeners halfway.
    const NotificationDeferral deferral = projectiles.DeferNotifications();
    for (const auto& projectile : settings.Projectiles())
        if (IsGateOpen(projectile->Id())) projectiles.Reveal(projectile->Id());
}

Task<> MetaContentRevealSystem::OnEntryPointLoading()
{
    following = acquisition.Changed.Subscribe([this] { Refresh(); });
    Refresh();
    return {};
}

bool MetaContentRevealSystem::IsGateOpen(const std::string& id) const
{
    // Without gates nothing ever opens, so there is nothing to announce.
    if (settings.GetProjectile(id)->Acquisition.Gates.empty()) return false;
    const ContentAcquisitionState state = acquisition.Evaluate(ContentKey::Projectile(id));
    return !state.IsOwned() && !state.IsBusy() && !state.IsLocked();
}

} // namespace KV
