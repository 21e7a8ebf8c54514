// Without colour and a little paler: what cannot be pressed now.
vec4 Shade() {
    vec4 c = Dye(texture(picture, uv));
    float grey = dot(c.rgb, vec3(0.3, 0.59, 0.11));
    return vec4(mix(grey, 0.8 * c.a, 0.35) * vec3(0.94, 0.97, 1.04), c.a);
}
