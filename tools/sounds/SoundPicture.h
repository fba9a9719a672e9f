#pragma once

#include "engine/render/Picture.h"

#include <vector>

/// For those who can't listen: the waveform above the spectrogram, from 30 Hz to 20 kHz. Lines mark 100, 1,000 and
/// 10,000 Hz, and each tenth or whole second. What the left ear hears lies above what the right one does.
Engine::Picture DrawSound(const std::vector<std::vector<float>>& sides, int sampleRate);
