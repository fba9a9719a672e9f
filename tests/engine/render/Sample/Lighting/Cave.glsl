// Green light from everywhere.
vec3 IndirectLight(vec3 world, vec3 normal) { return vec3(0.0, 1.0, 0.0); }

float Openness(vec3 world, vec3 normal) { return 0.5; }

float SunShare(float openness) { return 1.0; }
