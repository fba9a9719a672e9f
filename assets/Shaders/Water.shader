// Still water: clear where one looks down into it, a mirror of the sky where one looks along it. Slow waves run over it
// in patches as large as the cells of the land. Far away, where these would be smaller than a pixel, it is smooth.
#pragma color _BaseColor #2b93c4
#pragma number _Clearness 0.45
#pragma number _Patch 0.2
#pragma number _Waves 0.1
#pragma lit
#pragma blend alpha

vec4 Surface(Fragment f)
{
    vec2 place = floor(f.World.xz / _Patch) * _Patch;
    vec2 slope = vec2(cos(place.x * 1.9 + place.y * 0.8 + _Time.x * 1.2), cos(place.y * 2.3 - place.x * 0.7 + _Time.x));
    vec3 toViewer = _Viewer.xyz - f.World * _Viewer.w;
    float nearness = min(1.0, 20.0 / length(toViewer)); // of the waves, from 20 metres on
    f.Normal = normalize(f.Normal + vec3(slope.x, 0.0, slope.y) * _Waves * pow(nearness, 3.0));
    toViewer = normalize(toViewer);
    float along = pow(1.0 - clamp(dot(f.Normal, toViewer), 0.0, 1.0), 3.0);
    vec4 water = Lit(f, vec4(_BaseColor.rgb, 1.0), 0.0, 0.65);
    vec3 sky = AmbientLight(reflect(-toViewer, f.Normal));
    return vec4(ThroughAir(mix(water.rgb, sky, along), f.World), mix(1.0 - _Clearness, 1.0, along));
}
