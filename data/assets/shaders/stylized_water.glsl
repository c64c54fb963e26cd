// Lakes, ponds and the river: clear at the shore, deep in the middle, with a gliding net of light and foam where it ends.
// It makes its own light of the hour's. Texture coordinates are the depth and how far the shore is, in metres.
//fragment
uniform vec4 color_shallow, color_deep, water_look;  // water_look: how soon it is deep, foam, opacity of the shallows
void paint(inout vec4 texel) {
    float t = eye.w, depth = max(v_uv.x, 0.0), shore = v_uv.y;
    vec3 way = eye.xyz - v_world;
    way *= inversesqrt(dot(way, way));
    vec2 p = v_world.xz;
    vec3 a = texture(u_texture, p * 0.155 + vec2(t * 0.017, t * 0.011)).rgb;
    vec3 b = texture(u_texture, p * 0.103 + vec2(-t * 0.012, t * 0.018)).rgb;
    float swell = a.r + b.r - 1.0, net = a.g * b.g;

    vec3 body = mix(color_shallow.rgb, color_deep.rgb, depth / (depth + 0.7 / water_look.x)) * (1.0 + swell * 0.22);
    vec3 day = sun_light.rgb * to_sun.y + sky_light.rgb;
    day = mix(day, vec3(dot(day, vec3(0.3, 0.5, 0.2))), 0.5);  // else the moon would make it bluer than any paint
    vec3 light = (body * body + vec3(0.20, 0.32, 0.30) * net) * day;
    // The sky lies on it the flatter one looks, and the sun glitters along its way.
    float flat_look = 1.0 - abs(way.y);
    flat_look *= flat_look;
    light = mix(light, mix(fog_color.rgb, horizon.rgb, horizon.w) * vec3(0.66, 0.8, 0.84), 0.06 + 0.62 * flat_look * flat_look);
    float glint = max(dot(vec3(swell * 0.2 - way.x, way.y, swell * 0.2 - way.z), to_sun.xyz), 0.0);
    glint *= glint; glint *= glint; glint *= glint;
    light += sun_light.rgb * (glint * glint * (0.2 + 1.3 * a.g));

#ifdef BLENDED
    // Foam comes in bands that run up the shore, and one that stays.
    float band = abs(fract(shore * 0.33 + t * 0.14 + swell * 0.8) * 2.0 - 1.0);
    float foam = clamp(1.25 - shore * 1.6 + (b.b + a.b - 0.7) * 1.3, 0.0, 1.0);
    foam = max(foam, clamp(band * 1.6 - 0.75 - shore * 0.28, 0.0, 1.0) * a.b * 1.8) * water_look.y;
    light = mix(light, day * 0.82, foam);
    texel.a = mix(min(depth * 2.4 + 0.15, 1.0) * water_look.z, 1.0, smoothstep(0.6, 1.5, depth));
    texel.a = max(texel.a, foam * clamp(shore * 3.0 + 0.4, 0.0, 1.0));
#endif
    texel.rgb = sqrt(light);
}
