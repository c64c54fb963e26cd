// Ground paint fixed to the world, soft along its four edges.
//fragment
uniform vec4 strength, uv_scale;
void paint(inout vec4 texel) {
    surface_uv = v_world.xz * uv_scale.x;
    vec2 edge = min(v_uv, 1.0 - v_uv);
    texel = vec4(texture(u_texture, surface_uv).rgb, smoothstep(0.0, 0.1, min(edge.x, edge.y)) * strength.x);
}
