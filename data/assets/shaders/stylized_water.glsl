// Lakes, ponds and the river: clear at the shore, deep in the middle, with a gliding net of light and foam where it ends.
// It makes its own light of the hour's. Texture coordinates are the depth and how far the shore is, in metres.
//fragment
uniform vec4 color_shallow, color_deep, water_look;  // water_look: how soon it is deep, foam, opacity of the shallows
void paint(inout vec4 texel) {
    float t = eye.w, depth = max(v_uv.x, 0.0), shore = v_uv.y;
    vec3 way = eye.xyz - v_world;
    way *= inversesqrt(dot(way, way));
    vec2 p = v_world.xz;
    // One look into the texture, at a place that sways: two cost a tenth of a frame in software.
    vec2 sway = sin(p.yx * vec2(0.41, 0.33) + t * vec2(0.8, 0.63));
    vec3 a = texture(u_texture, p * 0.17 + vec2(t * 0.017, t * 0.012) + sway * 0.06).rgb;
    float swell = a.r * 1.4 - 0.7 + sway.x * sway.y * 0.3, net = a.g * max(a.r * 1.3 - 0.25 + sway.x * 0.3, 0.0);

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
    light += sun_light.rgb * (glint * glint * (0.2 + 1.6 * net));

#ifdef BLENDED
    // Foam comes in bands that run up the shore, and one that stays.
    float band = abs(fract(shore * 0.33 + t * 0.14 + swell * 0.8) * 2.0 - 1.0);
    float foam = clamp(1.25 - shore * 1.6 + (a.b * 1.5 + a.r * 0.5 - 0.75) * 1.2, 0.0, 1.0);
    foam = max(foam, clamp(band * 1.6 - 0.75 - shore * 0.28, 0.0, 1.0) * a.b * 1.8) * water_look.y;
    light = mix(light, day * 0.82, foam);
    texel.a = mix(min(depth * 2.4 + 0.15, 1.0) * water_look.z, 1.0, smoothstep(0.5, 1.2, depth));
    texel.a = max(texel.a, foam * clamp(shore * 3.0 + 0.4, 0.0, 1.0));
#endif
    texel.rgb = sqrt(light);
}
