// Paint (the second texture) on the sides of a foundation; its top keeps its own look.
//fragment
void paint(inout vec4 texel) {
#ifdef TEXTURED
    texel = texture(u_texture, v_uv);
#endif
    if (v_normal.y > 0.5) return;
    vec2 side = abs(v_normal.x) > abs(v_normal.z) ? v_world.zy : v_world.xy;
    texel.rgb = texture(u_second, side * 0.4).rgb / max(sqrt(v_albedo), vec3(0.05));  // in place of its colour
}
