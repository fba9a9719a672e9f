#pragma once

#include "engine/render/Picture.h"

#include <cstdint>
#include <span>

/// For those who can't listen: the waveform above the spectrogram, from 30 Hz to 20 kHz. Lines mark 100, 1,000 and
/// 10,000 Hz, and each tenth or whole second.
Engine::Picture DrawSound(std::span<const float> samples, int sampleRate);
