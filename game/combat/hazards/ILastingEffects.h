#pragma once

namespace KV
{

/// Everything of one kind that shots leave behind, such as fires or mines. A level registers it, and the
/// BattleEffectsSystem drives it, inside a damage batch.
class ILastingEffects
{
public:
    virtual ~ILastingEffects() = default;

    /// Nothing lies about: no need to ask it for anything.
    virtual bool IsEmpty() const = 0;

    /// While combat is off, nothing may harm anybody.
    virtual void SetCombatActive(bool value) = 0;

    virtual void BeginTurn(int /*turnId*/) {}

    virtual void FixedTick(float deltaTime, int turnId) = 0;

    /// Removes everything, without a blast.
    virtual void Clear() = 0;
};

} // namespace KV
