// What stands so far away that air lies before it. Shadows of the level fall on it.
#pragma lit

vec4 Surface(Fragment f)
{
    // Sides without sun aren't dark from afar.
    vec3 light = vAmbient + _SunColor.rgb * max(dot(f.Normal, _SunDirection.xyz), 0.35) * SunReach();
    return vec4(ThroughAir(f.Color.rgb * light, f.World), 1.0);
}
