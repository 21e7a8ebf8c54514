// Lets a waterfall run down from its top while the value goes from -1 to 0. Its lower end fades out.
uniform float _FxAnim;

vec4 Shade() { return Dye(texture(picture, uv)) * clamp((_FxAnim + spot.y) * 4.0, 0.0, 1.0); }
