// A flame on a card: broad at its foot, licking upward, never twice the same. On a card that lies flat: embers.
//fragment
uniform vec4 intensity;
void paint(inout vec4 texel) {
    vec2 p = vec2(v_uv.x * 2.0 - 1.0, 1.0 - v_uv.y);
    float t = eye.w * 3.1 + v_world.x * 0.9 + v_world.z * 0.7;
    p.x += (sin(t + p.y * 4.5) + 0.6 * sin(t * 1.7 - p.y * 8.0)) * 0.13 * p.y;
    float tongues = 0.78 + 0.22 * sin(p.x * 7.0 + sin(t * 0.9) * 2.0 - t * 0.6);
    float body = clamp(1.0 - abs(p.x) / max((1.0 - p.y / tongues) * 0.85, 0.02), 0.0, 1.0);
    float heat = body * smoothstep(0.0, 0.12, p.y) * (1.15 - p.y * 0.8);
    texel = vec4(vec3(0.62, 0.14 + 0.36 * heat, 0.03 + 0.2 * heat * heat) * intensity.x * 0.55, clamp(heat * 1.2, 0.0, 1.0));
}
