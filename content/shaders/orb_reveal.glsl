// Uncovers a picture from its middle as its red goes from 0 to 1. A bright ring runs ahead of it.
vec4 Shade() {
    vec4 c = texture(picture, uv) * light.a;
    float ahead = light.r * 1.3 - length(spot * 2.0 - 1.0);
    float ring = smoothstep(-0.15, 0.0, ahead) * (1.0 - smoothstep(0.0, 0.2, ahead)) * (1.0 - light.r);
    return c * smoothstep(0.0, 0.2, ahead) + vec4(1.0, 0.95, 0.7, 0.0) * ring * light.a;
}
