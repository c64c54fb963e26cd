// Lakes, ponds and the river: clear at the shore, deep in the middle, with a gliding net of light and foam where it ends.
// It makes its own light of the hour's. Texture coordinates are the depth and how far the shore is, in metres.
//fragment
uniform vec4 color_shallow, color_deep, water_look;  // water_look: how soon it is deep, foam, opacity of the shallows
void paint(inout vec4 texel) {
    float t = eye.w, depth = v_uv.x, shore = v_uv.y;
    vec3 way = v_world - eye.xyz;
    float near = inversesqrt(dot(way, way));
    vec2 p = v_world.xz;
    vec3 a = texture(u_texture, p * 0.155 + vec2(t * 0.011, t * 0.007)).rgb;
    vec3 b = texture(u_texture, p * 0.103 + vec2(-t * 0.008, t * 0.012)).rgb;
    float swell = a.r + b.r - 1.0;

    float deep = 1.0 - exp2(-max(depth, 0.0) * water_look.x * 1.4);
    vec3 body = mix(color_shallow.rgb, color_deep.rgb, deep) * (1.0 + swell * 0.22);
    body *= body;
    body += vec3(0.10, 0.16, 0.15) * a.g * b.g * 2.0;

    // Foam comes in bands that run up the shore, and one that stays.
    float band = sin(shore * 2.1 + t * 0.9 + swell * 5.0) * 0.5 + 0.5;
    float foam = clamp(1.25 - shore * 1.6 + (b.b + a.b - 0.7) * 1.3, 0.0, 1.0);
    foam = max(foam, clamp(band * 1.6 - 0.75 - shore * 0.28, 0.0, 1.0) * a.b * 1.8) * water_look.y;

    vec3 day = sun_light.rgb * to_sun.y + sky_light.rgb;
    vec3 light = body * day;
    // The sky lies on it the flatter one looks.
    float flat_look = 1.0 - clamp(abs(way.y) * near + swell * 0.05, 0.0, 1.0);
    flat_look *= flat_look;
    float mirror = 0.06 + 0.62 * flat_look * flat_look;
    light = mix(light, mix(fog_color.rgb, horizon.rgb, horizon.w) * vec3(0.66, 0.8, 0.84), mirror);
    // The sun glitters along its way.
    vec3 back = normalize(vec3(way.x * near + (a.r - 0.5) * 0.35, -way.y * near, way.z * near + (b.r - 0.5) * 0.35));
    float glint = max(dot(back, to_sun.xyz), 0.0);
    glint *= glint; glint *= glint; glint *= glint; glint *= glint;
    light += sun_light.rgb * glint * (0.25 + 2.2 * a.g);
    light = mix(light, day * 0.82, foam);

    texel.rgb = sqrt(light);
    texel.a = clamp(max(depth * 2.4, 0.0) + 0.15, 0.0, 1.0);
    texel.a = max(mix(texel.a * water_look.z, 1.0, smoothstep(1.0, 2.4, depth)), foam * clamp(shore * 3.0 + 0.4, 0.0, 1.0));
}
