// Where a floor would lie: its top alone, in one see-through colour.
//fragment
uniform vec4 ghost_color;
void paint(inout vec4 texel) {
    if (v_normal.y < 0.5) discard;
    texel = vec4(ghost_color.rgb / max(sqrt(v_albedo), vec3(0.05)), ghost_color.a);
}
