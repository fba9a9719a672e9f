// Clear ice, whiter at its edges, so that the colours below shine through.
#pragma color _BaseColor #cfeeff
#pragma number _Clearness 0.62
#pragma lit
#pragma blend alpha

vec4 Surface(Fragment f)
{
    vec3 toViewer = normalize(_Viewer.xyz - f.World * _Viewer.w);
    float edge = pow(1.0 - clamp(dot(f.Normal, toViewer), 0.0, 1.0), 2.0);
    vec4 ice = Lit(f, vec4(_BaseColor.rgb, 1.0), 0.0, 0.9);
    return vec4(mix(ice.rgb, vec3(1.0), 0.4 * edge), mix(1.0 - _Clearness, 0.9, edge));
}
