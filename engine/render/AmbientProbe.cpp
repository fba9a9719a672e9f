/*
 * Keeps ambient light as nine weights of simple functions of a direction, made from three colours
 * and read either directly or as a matrix for each channel. The order of `basis` in Evaluate must
 * match the indices used in From and ForChannel. Directions must have length 1, as nothing here
 * normalizes them.
 */
#include "engine/render/AmbientProbe.h"

#include "engine/core/Errors.h"

namespace Engine
{

AmbientProbe AmbientProbe::From(Vec3 sky, Vec3 horizon, Vec3 ground)
{
    // horizon + y · tilt + y² · bulge, where y² = 1/3 - (3z² - 1)/6 - (x² - y²)/2 on the unit sphere.
    const Vec3 tilt = (sky - ground) / 2, bulge = (sky + ground) / 2 - horizon;
    AmbientProbe probe;
    probe.Coefficients[0] = horizon + bulge / 3;
    probe.Coefficients[2] = tilt;
    probe.Coefficients[7] = bulge * (-1.f / 6);
    probe.Coefficients[8] = bulge * -0.5f;
    return probe;
}

Vec3 AmbientProbe::Evaluate(Vec3 d) const
{
    const float basis[] = {1, d.x, d.y, d.z, d.x * d.y, d.y * d.z, d.z * d.x, 3 * d.z * d.z - 1, d.x * d.x - d.y * d.y};
    Vec3 light;
    for (std::size_t i = 0; i < Coefficients.size(); i++)
        light += Coefficients[i] * basis[i];
    return light;
}

Matrix4 AmbientProbe::ForChannel(int channel) const
{
    std::array<float, 9> c;
    for (std::size_t i = 0; i < c.size(); i++)
        c[i] = Coefficients[i][channel];
    // Mixed terms are halved because the product meets each twice. c[7] · (3z² - 1) splits into 3
    // · c[7] for z² and -c[7] for the constant.
    return {{{c[8], c[4] / 2, c[6] / 2, c[1] / 2},
             {c[4] / 2, -c[8], c[5] / 2, c[2] / 2},
             {c[6] / 2, c[5] / 2, 3 * c[7], c[3] / 2},
             {c[1] / 2, c[2] / 2, c[3] / 2, c[0] - c[7]}}};
}

} // namespace Engine
