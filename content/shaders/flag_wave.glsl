// Waves a hanging flag. UISubdividedQuad supplies the grid and the size, and UIFlagWaveText the clock.
uniform float _Amplitude, _Frequency, _LoopTime, _Harmonic, _Diagonal, _SideWind, _Anchor, _Swing, _Lean, _Gust;
uniform float _Sway, _Perspective, _Pitch, _FlagWaveTime;
uniform vec2 _FlagSize;

float Angle() { return _FlagWaveTime / max(_LoopTime, 0.01) * 6.2831855; }

// Keep this in step with UIFlagWaveText::WaveSettings::Depth.
float Depth(float u, float v) {
    float a = Angle(), side = u - 0.5;
    float gust = 1.0 + _Gust * sin(a) * sin(2.0 * a + 0.8);
    float phase = 6.2831855 * (_Frequency * v + side * _Diagonal + sin(a) * side * _SideWind);
    float wave = sin(phase - 2.0 * a) + _Harmonic * sin(2.3 * phase + 1.7 - 5.0 * a);
    float swing = _Lean + _Swing * sin(a) + 0.3 * _Swing * sin(2.0 * a + 1.0);
    return gust * pow(max(v, 1e-6), _Anchor) * (swing + (1.0 + 0.6 * side * _SideWind) * _Amplitude * wave);
}

#ifdef VERTEX
vec2 Place() {
    float depth = Depth(spot.x, spot.y), gap = _Perspective - depth, scale = _FlagSize.y / 252.0;
    float widening = abs(gap) > 1e-6 ? _Perspective / gap - 1.0 : 0.0;
    float sway = scale * _Sway * sin(Angle()) * spot.y * spot.y;
    return at + vec2(sway + (spot.x - 0.5) * _FlagSize.x * widening, scale * _Pitch * depth);
}
#else
// Slopes that face upwards catch more light.
vec4 Shade() {
    vec4 c = Dye(texture(picture, uv));
    float slope = Depth(spot.x, spot.y + 0.02) - Depth(spot.x, spot.y);
    return vec4(min(c.rgb * (1.0 + clamp(slope * 0.09, -0.25, 0.2)), c.a), c.a);
}
#endif
