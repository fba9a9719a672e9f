#pragma once

#include "engine/ui/TweenTrack.h"

#include <memory>
#include <vector>

namespace Engine
{

/// Motions that were authored together:
///
///     "TweenAnimation": { "PlayOnEnable": true, "Tracks": [
///       { "$type": "ScaleTrack", "Target": "Chest", "From": [0, 0, 0], "To": [1, 1, 1], "Ease": "OutBack" },
///       { "$type": "CallTrack", "Delay": 0.3, "Do": ["Sparks/ParticleSystem.Play"] } ] }
class TweenAnimation : public Component
{
public:
    bool PlayOnEnable = false;
    std::vector<std::shared_ptr<TweenTrack>> Tracks;

    /// From its beginning, unless it is playing.
    void Play();
    void Restart();

    /// Leaves everything where it stands.
    void Stop();

    /// Until the last track is over.
    bool IsPlaying() const { return running > 0; }

    void OnEnabled() override;
    void OnDisabled() override;

private:
    Task<> Run(std::shared_ptr<TweenTrack> track, Token token);
    Task<> PlayTrack(std::shared_ptr<TweenTrack> track, Token token);

    CancellationSource playing;
    int running = 0;

    BOOST_DESCRIBE_CLASS(TweenAnimation, (Component), (PlayOnEnable, Tracks, Play, Restart, Stop), (), ())
};

} // namespace Engine
