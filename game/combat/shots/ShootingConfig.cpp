/*
 * Reports an empty `HitMask` as a fault and sets the ranges of some settings: the sample interval
 * must stay above 0, while the preview distances may be 0.
 */
#include "game/combat/shots/ShootingConfig.h"

namespace KV
{

std::string ShootingConfig::GetFault() const
{
    return HitMask == LayerMask::None() ? "explosions reach nothing: HitMask is empty" : "";
}

void ShootingConfig::Mark(Marks<ShootingConfig>& marks)
{
    marks[&ShootingConfig::PitchSensitivity].Range(10, 1000);
    marks[&ShootingConfig::YawSensitivity].Range(10, 1000);
    marks[&ShootingConfig::PreviewSampleInterval].Range(0.005, 1);
    marks[&ShootingConfig::PreviewMaxDistance].AtLeast(0);
    marks[&ShootingConfig::ReferencePreviewMaxDistance].AtLeast(0);
}

} // namespace KV
