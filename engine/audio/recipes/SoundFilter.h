#pragma once

namespace Engine
{

/// Takes away what lies above or below a frequency, 12 dB an octave. The frequency may move at any time.
class SoundFilter
{
public:
    void SetFrequency(float hertz);

    /// What is below and above in the next sample.
    struct Bands
    {
        float Low, High;
    };

    Bands Split(float sample);

private:
    float g = 0, scale = 1; // of the trapezoidal state-variable filter
    float first = 0, second = 0;
};

} // namespace Engine
