// A flame on a card: broad at its foot, licking upward, never twice the same. On a card that lies flat: embers.
//fragment
uniform vec4 intensity;
void paint(inout vec4 texel) {
    vec2 p = vec2(v_uv.x * 2.0 - 1.0, 1.0 - v_uv.y);
    float t = eye.w * 3.1 + v_world.x * 0.9 + v_world.z * 0.7;
    p.x += (sin(t + p.y * 4.5) + 0.6 * sin(t * 1.7 - p.y * 8.0)) * 0.14 * p.y;
    float tongues = 0.8 + 0.2 * sin(p.x * 6.0 + sin(t * 0.9) * 2.0 - t * 0.6);
    float wide = sqrt(max(1.0 - p.y / tongues, 0.0)) * 0.95;
    float body = clamp(1.0 - abs(p.x) / max(wide, 0.02), 0.0, 1.0);
    float heat = sqrt(body) * smoothstep(0.0, 0.1, p.y) * (1.1 - p.y * 0.75);
    texel = vec4(vec3(0.75, 0.16 + 0.42 * heat, 0.02 + 0.24 * heat * heat) * intensity.x * 0.5, clamp(heat * heat * 1.3, 0.0, 1.0));
}
