// Gives a picture of any colour the colours of gold. Its lights and shades stay.
vec4 Shade() {
    vec4 c = Dye(texture(picture, uv));
    float light = dot(c.rgb, vec3(0.3, 0.59, 0.11)) / max(c.a, 0.001);
    vec3 gold = mix(vec3(0.42, 0.19, 0.02), vec3(1.0, 0.76, 0.12), smoothstep(0.0, 0.7, light));
    return vec4(mix(gold, vec3(1.0, 0.99, 0.85), smoothstep(0.7, 1.0, light)) * c.a, c.a);
}
