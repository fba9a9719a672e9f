#pragma once

#include "engine/async/Cancellation.h"
#include "engine/inject/Roles.h"
#include "game/core/startup/IGameEntryPointLoadable.h"
#include "game/lighting/warmup/GraphicsStateWarmupConfig.h"

namespace KV
{

/// Compiles the shaders of the first battle beside the frame, while its level loads. The start-up doesn't wait here,
/// but at the barrier below.
class GraphicsStateWarmup : public Living, public IGameEntryPointLoadable, public IDisposable
{
public:
    explicit GraphicsStateWarmup(std::shared_ptr<GraphicsStateWarmupConfig> config) : config(std::move(config)) {}

    /// After the hangar, which would have to share the workers with it.
    int Priority() const override { return 1; }

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::BeforeLevelLoad; }

    Task<> OnEntryPointLoading() override;

    /// Ends at once when there is nothing to warm up.
    const Task<>& Completion() const { return completion; }

    /// Waits for a warm-up that is under way.
    void Dispose() override;

private:
    void BeginWarmUp();
    Task<> WaitForJob(Token token);
    void CompleteWarmUp();

    const std::shared_ptr<GraphicsStateWarmupConfig> config;
    std::shared_ptr<GraphicsStateCollection> collection; // that of this device
    JobHandle warming;
    std::int64_t startTicks = 0;
    Task<> completion;
    bool isRunning = false, isDisposed = false;
    CancellationSource lifetime;
};

/// The last stage of the start-up: the player comes in when all is compiled.
class GraphicsStateWarmupBarrier : public IGameEntryPointLoadable
{
public:
    explicit GraphicsStateWarmupBarrier(const GraphicsStateWarmup& warmup) : warmup(warmup) {}

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::BeforeGame; }

    Task<> OnEntryPointLoading() override { return warmup.Completion(); }

private:
    const GraphicsStateWarmup& warmup;
};

} // namespace KV
