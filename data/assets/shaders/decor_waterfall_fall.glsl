// Falling water: strands that run down, thin at the sides, white at the lip and where it lands. Texture coordinates go
// across and from the lip to the foot.
//vertex
uniform vec4 thickness_bulge, scroll_speed;
void move_vertex(inout vec3 position, inout vec3 normal, vec4 r0, vec4 r1, vec4 r2) {
    position += normal * thickness_bulge.x * 0.3 * (0.5 + 0.5 * sin(a_uv.y * 14.0 - eye.w * scroll_speed.x * 1.6));
}
//fragment
uniform vec4 core_color, edge_color, foam_color, scroll_speed, core_width;
void paint(inout vec4 texel) {
    float run = eye.w * scroll_speed.x * 0.16, side = abs(v_uv.x - 0.5) * 2.0;
    vec3 a = texture(u_texture, vec2(v_uv.x * 0.9, v_uv.y * 0.32 - run)).rgb;
    vec3 b = texture(u_texture, vec2(v_uv.x * 1.7 + 0.3, v_uv.y * 0.21 - run * 1.3)).rgb;
    float strand = a.r * 0.6 + b.r * 0.6 - 0.25, core = 1.0 - smoothstep(core_width.x, 1.0, side);
    vec4 water = mix(edge_color, core_color, core);
    float ends = max(0.5 - v_uv.y * 5.0, v_uv.y * 4.0 - 3.1);
    float foam = clamp((a.g + b.b) * 0.9 + ends - 0.45, 0.0, 1.0);
    water = mix(water, foam_color, foam * (0.35 + 0.65 * core));
    vec3 day = sun_light.rgb * 0.75 + sky_light.rgb;
    texel.rgb = water.rgb * (0.82 + 0.3 * strand) * sqrt(day);
    texel.a = clamp(water.a * (0.55 + 0.8 * strand) * (1.0 - smoothstep(0.75, 1.0, side)) * min(v_uv.y * 25.0, 1.0), 0.0, 1.0);
}
