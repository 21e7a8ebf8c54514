// An area that fades towards its edges.
uniform vec2 _soft;  // how wide the edges are, as parts of the area

vec4 Shade() {
    vec2 inside = smoothstep(0.0, 1.0, min(spot, 1.0 - spot) / _soft);
    return light * inside.x * inside.y;
}
