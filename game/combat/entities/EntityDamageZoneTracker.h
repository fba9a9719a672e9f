#pragma once

#include "game/combat/entities/EntityDamageZone.h"
#include "game/combat/ledger/CombatActionTracker.h"

namespace KV
{

/// Books the damage zones that an entity loses under the action that is damaging its voxels.
class EntityDamageZoneTracker : public Living, public IInitializable, public IDisposable
{
public:
    EntityDamageZoneTracker(GameEntityScope& entity, CombatActionTracker& actions);

    /// Ends when it goes.
    class [[nodiscard]] Tracking
    {
    public:
        Tracking() = default;

        Tracking(EntityDamageZoneTracker& tracker, int id) : tracker(tracker), id(id) {}

        Tracking(Tracking&& other) noexcept = default;
        Tracking& operator=(Tracking&& other) noexcept;

        ~Tracking() { End(); }

        void End();

    private:
        Ref<EntityDamageZoneTracker> tracker;
        int id = 0;
    };

    /// While several actions are being tracked, nobody can tell which of them tore a zone off, and it isn't booked.
    Tracking Track(const CombatActionContext& context);

    /// Those on the entity and below, while it lives.
    const std::vector<Ref<EntityDamageZone>>& Zones() const { return zones; }

    void Initialize() override;
    void Dispose() override;

private:
    struct Tracked
    {
        int Id;
        CombatActionContext Context;
    };

    CombatActionId TrackedAction() const;
    void OnDetached(EntityDamageZone& zone);

    GameEntityScope& entity;
    CombatActionTracker& actions;
    std::vector<Ref<EntityDamageZone>> zones;
    std::vector<Subscription> detached;
    std::vector<Tracked> tracked;
    int lastId = 0;
    bool isInitialized = false;
};

} // namespace KV
