#pragma once

#include "engine/core/Event.h"
#include "engine/core/Living.h"
#include "engine/core/Ref.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Open while damage is being done: nobody judges the battle halfway through a blast. Batches nest, and may stay open
/// over many frames.
///
///     const CombatDamageBatch::Lease open = batch.Begin();
class CombatDamageBatch : public Living
{
public:
    /// Ends its batch when it goes.
    class [[nodiscard]] Lease
    {
    public:
        Lease() = default;

        explicit Lease(CombatDamageBatch& batch) : batch(batch) {}

        Lease(Lease&& other) noexcept = default;
        Lease& operator=(Lease&& other) noexcept;

        ~Lease() { End(); }

        void End();

    private:
        Ref<CombatDamageBatch> batch;
    };

    Lease Begin();

    bool IsActive() const { return depth > 0; }

    /// The outermost batch has ended. The battle may be decided, and much of it gone, when this returns.
    Event<> Completed;

private:
    int depth = 0;
};

} // namespace KV
