// What Shaders/Lit draws, in the light of the level's volume.
#pragma color _BaseColor #ffffff
#pragma texture _BaseMap white
#pragma number _Metallic 0
#pragma number _Smoothness 0
#pragma light Lighting/Voxels

vec4 Surface(Fragment f)
{
    vec4 color = _BaseColor * f.Color;
#ifndef VOXELS // their faces have no picture
    color *= texture(_BaseMap, f.Coordinates);
#endif
    return Lit(f, IsView(1.0) || IsView(3.0) ? vec4(1.0) : color, _Metallic, _Smoothness);
}
