// Ground paint fixed to the world: neighbours and overlaps go on without a seam. Soft at its round rim.
//fragment
uniform vec4 strength, uv_scale;
void paint(inout vec4 texel) {
    surface_uv = v_world.xz * uv_scale.x;
    texel = vec4(texture(u_texture, surface_uv).rgb, (1.0 - smoothstep(0.22, 0.5, distance(v_uv, vec2(0.5)))) * strength.x);
}
