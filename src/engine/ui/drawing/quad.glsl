// The colour of one pixel of a quad, with alpha multiplied in. DrawList::Vertex says what the numbers are.
vec4 quadColor(vec4 texel, vec4 tint, vec2 inShape, vec4 shape) {
    vec2 beyond = abs(inShape) - shape.xy + shape.z;
    float outside = length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) - shape.z;
    float cover = smoothstep(-0.5, 0.5, -outside / max(shape.w, 1.0));
    if (shape.w < 0.0) cover *= clamp(0.5 + outside - shape.w, 0.0, 1.0);
    return texel * vec4(tint.rgb * tint.a, tint.a) * cover;
}
