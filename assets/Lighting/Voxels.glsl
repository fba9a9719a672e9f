// What walls, ground and rooms throw on each other: read from the volume around the level. Outside it, and at its edge
// by and by, the plain ambient light takes over.
uniform sampler3D _VoxelGIIrradiance0;
uniform sampler3D _VoxelGIIrradiance1;
uniform sampler3D _VoxelGIOcclusion;
uniform vec4 _VoxelGIVolumeMin;       // and how much it counts
uniform vec4 _VoxelGIVolumeMax;       // and how far before a surface the light is read
uniform vec4 _VoxelGIParams;          // intensity, colour bleed, fading distance, strength of the occlusion
uniform vec4 _VoxelGIOcclusionParams; // its contrast, how far it is read, darkness of shade, share in the sun
uniform vec4 _VoxelGIDebug;           // 1 when hidden, and the view

float Brightness(vec3 light)
{
    return dot(light, vec3(0.2126, 0.7152, 0.0722));
}

float VolumeWeight(vec3 world)
{
    vec3 inside = min(world - _VoxelGIVolumeMin.xyz, _VoxelGIVolumeMax.xyz - world);
    float nearest = min(inside.x, min(inside.y, inside.z));
    return _VoxelGIVolumeMin.w * (1.0 - _VoxelGIDebug.x) * clamp(nearest / max(_VoxelGIParams.z, 0.001), 0.0, 1.0);
}

vec3 VolumePlace(vec3 world)
{
    return (world - _VoxelGIVolumeMin.xyz) / (_VoxelGIVolumeMax.xyz - _VoxelGIVolumeMin.xyz);
}

// From one brick to the next the light changes in the middle between them, so that little of it comes through walls.
vec3 VolumeLight(vec3 world, vec3 normal)
{
    vec3 bricks = vec3(textureSize(_VoxelGIIrradiance0, 0));
    vec3 place = VolumePlace(world + normal * _VoxelGIVolumeMax.w) * bricks - 0.5;
    place = (floor(place) + smoothstep(0.25, 0.75, fract(place)) + 0.5) / bricks;
    vec4 first = textureLod(_VoxelGIIrradiance0, place, 0.0);
    vec3 direction = vec3(first.a, textureLod(_VoxelGIIrradiance1, place, 0.0).rg);
    return first.rgb * max(1.0 + dot(direction, normal) / max(Brightness(first.rgb), 0.0001), 0.0);
}

// What developers look at in place of the picture: 1 the light alone, 2 all but the sun, 3 the occlusion. Processors that
// draw work out both sides of every branch, so these only choose among what is there anyway.
bool IsView(float view)
{
    return _VoxelGIDebug.y == view;
}

// True light would leave rooms black on a phone: shade is lifted, and takes a part of the light's hue.
vec3 IndirectLight(vec3 world, vec3 normal)
{
    vec3 light = VolumeLight(world, normal) + vAmbient * 0.012; // the darkest that a room can be
    float brightness = Brightness(light), open = max(Brightness(vAmbient), 0.0001), reach = min(brightness / open, 2.0);
    vec3 hue = light * (open / max(brightness, 0.0001));
    float lifted = pow(reach, _VoxelGIOcclusionParams.z * 0.5) * reach / (reach + 0.02);
    vec3 shown = mix(vAmbient, hue, _VoxelGIParams.y) * (lifted * _VoxelGIParams.x);
    return IsView(3.0) ? vec3(1.0) : IsView(1.0) ? light : mix(vAmbient, shown, VolumeWeight(world));
}

float Openness(vec3 world, vec3 normal)
{
    float open = textureLod(_VoxelGIOcclusion, VolumePlace(world + normal * _VoxelGIOcclusionParams.y), 0.0).r;
    open = mix(1.0, pow(open, _VoxelGIOcclusionParams.x), VolumeWeight(world) * _VoxelGIParams.w);
    return IsView(1.0) ? 1.0 : open;
}

float SunShare(float openness)
{
    return _VoxelGIDebug.y > 0.0 ? 0.0 : mix(1.0, openness, _VoxelGIOcclusionParams.w);
}
