// What cannot be used now: without colour, a little paler.
vec4 Shade() {
    vec4 c = Dye(texture(picture, uv));
    float grey = dot(c.rgb, vec3(0.3, 0.59, 0.11));
    return vec4(vec3(mix(grey, 0.75 * c.a, 0.25)), c.a);
}
