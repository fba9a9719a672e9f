/*
 * Turns removed cells into particles. CreateProcessor checks the definition and makes a processor,
 * which prepares a ParticleBatch for each removal; the batch copies cells and settings at once,
 * but rents and fills particle systems only in Publish. Batches share active systems through the
 * prefab's pool, so one may use room that an earlier one left.
 */
#include "voxels/effects/ParticleDestructionEffect.h"

#include "engine/async/CompletionSource.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"

#include <cmath>

namespace Cindrel
{

using namespace Engine;

namespace
{

using Result = VoxelDestructionEffectResult;

// Makes a range from two values in either order, without negatives: (3, -1) becomes (0, 3).
Vec2 Ordered(Vec2 range)
{
    range = Max(range, Vec2(0));
    return {std::min(range.x, range.y), std::max(range.x, range.y)};
}

/// Islands fall as they are: neither the hit nor its profile counts for them.
VoxelParticleEmissionSettings SettingsFor(const ParticleDestructionEffectDefinition& effect,
                                          const VoxelDestructionEffectContext& context)
{
    const bool isHit = context.Reason == VoxelRemovalReason::DirectDamage;
    const auto& profile =
        isHit && context.ScatterProfileOverride ? context.ScatterProfileOverride : effect.ScatterProfile;
    return {VoxelScatter(*profile, context.Impact, context.DamageShape),
            isHit ? context.Impact.Strength * std::max(effect.StrengthToSpeed, 0.f) : 0,
            Ordered(effect.MagnitudeMultiplierRange)};
}

/// The particles of one hole, which are made when it appears.
class ParticleBatch : public VoxelDestructionEffectPublication
{
public:
    ParticleBatch(ParticleDestructionEffectDefinition& effect, std::optional<float> particleSize,
                  const VoxelDestructionEffectContext& context, RemovedVoxelBuffer removed)
        : prefab(effect.Prefab), material(context.Material), settings(SettingsFor(effect, context)),
          voxels(removed.begin(), removed.end()),
          cells(voxels, context.LocalToWorldMatrix, effect.SamplingStride, particleSize)
    {}

    bool IsEmpty() const { return cells.Count() == 0; }

    Task<Result> Completion() const { return completion.GetTask(); }

    void Publish() override
    {
        Result result;
        try
        {
            result = Emit();
        }
        catch (...)
        {
            // An error goes into the log and the result, not to the caller, so the operation still
            // becomes Published and its completion ends.
            Log::Exception(std::current_exception(), prefab.get());
            result = {0, cells.Count(), true};
        }
        completion.TrySetResult(result);
    }

    void Cancel() override { completion.TrySetResult(Result()); }

private:
    /// How many there is room for depends on those that still fly, and mustn't change what chance brings afterwards.
    Result Emit() const
    {
        // One draw from the current generator seeds a private one, which serves while `chance`
        // lives. The outer sequence thus moves on by one draw, however many systems are filled.
        Random own(Random::Current().Bits());
        const Subscription chance = Random::MakeCurrent(own);
        SharedPool& pool = SharedPools::Current().Get(*prefab);
        int emitted = 0, rented = 0;
        // Active systems with room come first, then new ones. If 1000 cells put 300 into an active
        // system and 500 into a new one, and the pool is then empty, the result is one spawned
        // object and 200 dropped elements, without EffectFailed.
        while (emitted < cells.Count())
        {
            VoxelParticlesSystem* system = FindWithRoom(pool);
            const bool isNew = !system;
            if (isNew) system = pool.TryRent<VoxelParticlesSystem>();
            const int added = system ? system->Append(cells, emitted, material, settings) : 0;
            if (added == 0)
            {
                // A new system that took nothing goes back to the pool, while one already in use
                // is left alone. The loop must end here, as `emitted` would no longer advance.
                if (system && isNew) system->RequestPoolRelease();
                break;
            }
            emitted += added;
            rented += isNew;
        }
        return {rented, cells.Count() - emitted, false};
    }

    VoxelParticlesSystem* FindWithRoom(const SharedPool& pool) const
    {
        for (ISharedPooledItem* item : pool.ActiveItems())
            if (auto* system = static_cast<VoxelParticlesSystem*>(item); system->CanAppend(material)) return system;
        return nullptr;
    }

    const Template<VoxelParticlesSystem> prefab;
    const std::shared_ptr<Material> material;
    const VoxelParticleEmissionSettings settings;
    // Must stay declared before `cells`, which is built from it: members are initialised in the
    // order of their declaration.
    const std::vector<RemovedVoxel> voxels;
    const VoxelParticleCells cells;
    CompletionSource<Result> completion;
};

class ParticleProcessor : public IVoxelDestructionEffectProcessor
{
public:
    // Shares ownership of the definition, whose settings are read anew for each removal. The
    // particle size is fixed here; without one the cells get an empty optional.
    explicit ParticleProcessor(ParticleDestructionEffectDefinition& effect, std::optional<float> particleSize = {})
        : effect(Keep(effect)), particleSize(particleSize)
    {}

    VoxelDestructionEffectOperation Prepare(const VoxelDestructionEffectContext& context,
                                            RemovedVoxelBuffer removedVoxels) override
    {
        const auto batch = std::make_shared<ParticleBatch>(*effect, particleSize, context, removedVoxels);
        if (batch->IsEmpty()) return VoxelDestructionEffectOperation::Completed({});
        return VoxelDestructionEffectOperation(batch->Completion(), batch);
    }

private:
    const std::shared_ptr<ParticleDestructionEffectDefinition> effect;
    const std::optional<float> particleSize;
};

void ThrowFault(const std::string& fault)
{
    if (!fault.empty()) throw InvalidOperationError(fault);
}

} // namespace

void ParticleDestructionEffectDefinition::Mark(Marks<ParticleDestructionEffectDefinition>& marks)
{
    marks[&ParticleDestructionEffectDefinition::SamplingStride].AtLeast(1);
    marks[&ParticleDestructionEffectDefinition::StrengthToSpeed].AtLeast(0);
}

std::string ParticleDestructionEffectDefinition::FindFault() const
{
    if (!Prefab) return Name() + " requires a VoxelParticlesSystem prefab.";
    if (!ScatterProfile) return Name() + " requires a VoxelScatterProfileDefinition.";
    return {};
}

std::unique_ptr<IVoxelDestructionEffectProcessor> ParticleDestructionEffectDefinition::CreateProcessor()
{
    ThrowFault(FindFault());
    return std::make_unique<ParticleProcessor>(*this);
}

std::string FixedSizeParticleDestructionEffectDefinition::FindFault() const
{
    if (!SourceEffect) return Name() + " requires a ParticleDestructionEffectDefinition.";
    // The source is checked too, because its settings are the ones used. The message then names
    // that asset, not this one.
    if (std::string fault = SourceEffect->FindFault(); !fault.empty()) return fault;
    // The negated comparison refuses NaN as well as zero and negatives; isfinite then refuses
    // infinity.
    if (!(ParticleVoxelSize > 0) || !std::isfinite(ParticleVoxelSize))
        return Name() + " requires a finite positive particleVoxelSize.";
    return {};
}

std::unique_ptr<IVoxelDestructionEffectProcessor> FixedSizeParticleDestructionEffectDefinition::CreateProcessor()
{
    ThrowFault(FindFault());
    // The processor keeps the source, not this asset, and a copy of the size. A later change of
    // ParticleVoxelSize reaches only processors made afterwards.
    return std::make_unique<ParticleProcessor>(*SourceEffect, ParticleVoxelSize);
}

} // namespace Cindrel
