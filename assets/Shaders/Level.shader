// What Shaders/Lit draws, in the light of the level's volume.
#pragma color _BaseColor #ffffff
#pragma texture _BaseMap white
#pragma number _Metallic 0
#pragma number _Smoothness 0
#pragma light Lighting/Voxels

vec4 Surface(Fragment f)
{
    if (_VoxelGIDebug.y == 1.0) return vec4(VolumeLight(f.World, f.Normal), 1.0);
    if (_VoxelGIDebug.y == 3.0) return vec4(vec3(Openness(f.World, f.Normal)), 1.0);
    return Lit(f, _BaseColor * f.Color * texture(_BaseMap, f.Coordinates), _Metallic, _Smoothness);
}
