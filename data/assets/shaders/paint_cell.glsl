// Ground paint of a cell, fixed to the world. Grass grows over its open edges: v_uv tells how far they are, in cells.
//fragment
uniform vec4 uv_scale;
void paint(inout vec4 texel) {
    vec2 w = v_world.xz;
    surface_uv = w * uv_scale.x;
    texel = vec4(texture(u_texture, surface_uv).rgb, 1.0);
    float edge = min(v_uv.x, v_uv.y);
    if (edge > 0.11) return;
    edge -= 0.035 + 0.02 * sin(w.x * 5.1 + 2.0 * sin(w.y * 2.3)) * sin(w.y * 4.7 + 1.7 * sin(w.x * 1.9)) + 0.014 * sin(w.x * 23.0 + w.y * 9.0) * sin(w.y * 21.0 - w.x * 7.0);
    if (edge < 0.0) discard;
    texel.rgb *= mix(0.72, 1.0, smoothstep(0.0, 0.03, edge));
}
