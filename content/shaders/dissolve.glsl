// Eats holes into a picture until nothing is left, from its lower edge upwards.
uniform float _DissolveAmount;

float Random(vec2 cell) { return fract(sin(dot(cell, vec2(12.99, 78.23))) * 43758.55); }

float Cloud(vec2 p) {
    vec2 cell = floor(p), t = smoothstep(0.0, 1.0, fract(p));
    float upper = mix(Random(cell), Random(cell + vec2(1.0, 0.0)), t.x);
    float lower = mix(Random(cell + vec2(0.0, 1.0)), Random(cell + 1.0), t.x);
    return mix(upper, lower, t.y);
}

vec4 Shade() {
    float hold = 0.3 * Cloud(spot * vec2(7.0, 12.0)) + 0.2 * Cloud(spot * vec2(21.0, 36.0)) + 0.5 * spot.y;
    return texture(picture, uv) * light.a * smoothstep(0.0, 0.06, hold + 0.06 - 1.1 * _DissolveAmount);
}
