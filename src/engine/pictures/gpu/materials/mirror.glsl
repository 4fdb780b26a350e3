// The reflections were taken at one point. A ray is followed to the room's box, and that place is looked up.
vec3 mirroredAt(vec3 position, vec3 ray, float roughness) {
    vec3 side = step(0.0, ray);
    vec3 toWalls = (mix(materialParams.roomLow, materialParams.roomHigh, side) - position) / (ray + (side - 0.5) * 2e-4);
    vec3 wall = position + ray * max(0.0, min(toWalls.x, min(toWalls.y, toWalls.z)));
    vec3 root = textureLod(materialParams_reflections, wall - materialParams.reflectionPoint, 5.0 * roughness * (2.0 - roughness)).rgb;
    return root * root * 6.0;
}

// The share of its surroundings that a surface mirrors is x times what it mirrors head-on, plus y.
vec2 mirrorShare(float roughness, float facing) {
    vec4 r = vec4(-1.0, -0.0275, -0.572, 0.022) * roughness + vec4(1.0, 0.0425, 1.04, -0.04);
    return vec2(-1.04, 1.04) * (min(r.x * r.x, exp2(-9.28 * facing)) * r.x + r.y) + r.zw;
}
