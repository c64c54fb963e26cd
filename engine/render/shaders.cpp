/*
 * Makes the GL programs that surfaces are drawn with and keeps them by the key of their ShaderUse.
 * get() turns flags into #define lines, sets them before the common shader text, puts in the code
 * of a named look, and has build() compile and link it all. It then notes the uniforms' places, so
 * that drawing need not ask for them. find() and lit_otherwise() only search what is there, and
 * forget_before() deletes what has long not drawn; a later get() builds that again. Building and
 * deleting need a current GL context.
 */
#include "engine/render/shaders.h"

#include "base/log.h"
#include "base/memory.h"
#include "engine/render/gpu.h"
#include "engine/resources/packaged.h"

#include <algorithm>
#include <optional>
#include <vector>

// Named looks and what can be set on them: `Material::shader`, `Material::parameters`. Each look is a file that says
// what it changes: behind //vertex a function move_vertex, behind //fragment a function paint.
static const IdName LOOKS[] = {"paint_cell",          "paint_stamp_round",    "paint_stamp_square",  "grass_03_wind",
                               "diy_floor_top_only",  "diy_floor_edge",       "diy_wall_parity",     "diy_foundation_paint",
                               "diy_floor_top_ghost", "craft_fire",           "craft_liquid",        "light_pool",
                               "stylized_water",      "decor_waterfall_fall", "decor_waterfall_pool"};
// Program::parameter() asks GL for a uniform by the id's text, so a name here has to match the
// uniform in the look's file. One that does not match gets -1, which GL ignores when it is set.
static const IdName PARAMETERS[] = {"strength",   "uv_scale",      "yoff",       "side_zoff",       "zoff",
                                    "half_len",   "ghost_color",   "intensity",  "color_deep",      "color_mid",
                                    "color_foam", "color_shallow", "water_look", "core_color",      "edge_color",
                                    "foam_color", "scroll_speed",  "core_width", "thickness_bulge", "alpha"};
static const RegisterIds look_names(LOOKS), parameter_names(PARAMETERS);

// Gives 0 and fills `error` on failure, with the shader already deleted; otherwise the caller has
// to delete it.
static GLuint compile(GLenum kind, const std::string& text, std::string& error) {
    const GLuint shader = glCreateShader(kind);
    const char* source = text.c_str();
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    GLint fine = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &fine);
    if (fine) return shader;
    char log[2000] = "";
    glGetShaderInfoLog(shader, sizeof log, nullptr, log);
    error = log;
    glDeleteShader(shader);
    return 0;
}

GLuint Programs::build(const std::string& vertex, const std::string& fragment, const char* what) {
    std::string error;
    // The fragment shader is not tried after a broken vertex shader, so `error` tells of the first
    // failure.
    const GLuint v = compile(GL_VERTEX_SHADER, vertex, error), f = v ? compile(GL_FRAGMENT_SHADER, fragment, error) : 0;
    GLuint program = 0;
    if (v && f) {
        program = glCreateProgram();
        glAttachShader(program, v);
        glAttachShader(program, f);
        {
            // A driver in software keeps over a megabyte of each program, most of it never written.
            std::optional<FreshPages> fresh;
            // Covers the linking alone: `fresh` ends with this block, before the result is asked
            // for.
            if (programs_stay && drawn_in_software()) fresh.emplace();
            glLinkProgram(program);
        }
        // Else they live as long as it does, with all that the driver thought about them.
        glDetachShader(program, v);
        glDetachShader(program, f);
        GLint fine = 0;
        glGetProgramiv(program, GL_LINK_STATUS, &fine);
        if (!fine) {
            char log[2000] = "";
            glGetProgramInfoLog(program, sizeof log, nullptr, log);
            error = log;
            glDeleteProgram(program);
            program = 0;
        }
    }
    if (v) glDeleteShader(v);
    if (f) glDeleteShader(f);
    if (!program) log_error("[picture] the shader %s does not build: %s", what, error.c_str());
    return program;
}

// A name the program lacks is remembered as -1 too, so GL is asked once for each name, not at
// every draw.
GLint Program::parameter(Id id) {
    const auto [known, fresh] = parameters.try_emplace(id.hash, -1);
    if (fresh) known->second = glGetUniformLocation(name, id.c_str());
    return known->second;
}

// Changes the first occurrence only, so the placeholder must come before any other use of its
// word. An empty `with` just removes it.
static void replace(std::string& text, const std::string& what, const std::string& with) {
    if (const size_t at = text.find(what); at != std::string::npos) text.replace(at, what.size(), with);
}

// 0 is off, 1 lays the colour over what is there, 2 adds it, and 3 mixes by the constant alpha of
// glBlendColor(), whatever the fragment's own, and leaves the target's alpha alone. With alpha
// 0.5, 1 gives half of each colour, 2 half of the new plus all of the old.
void set_blending(int blend) {
    if (blend) glEnable(GL_BLEND);
    else glDisable(GL_BLEND);
    if (blend == 3) return glBlendFuncSeparate(GL_CONSTANT_ALPHA, GL_ONE_MINUS_CONSTANT_ALPHA, GL_ZERO, GL_ONE);
    glBlendFuncSeparate(GL_SRC_ALPHA, blend == 2 ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

// Bit 2 tests, bit 1 writes: 3 does both, 2 is for what is hidden by others but hides nothing. 1
// alone writes nothing, since GL writes no depth while the test is off.
void set_depth(int depth) {
    if (depth & 2) glEnable(GL_DEPTH_TEST);
    else glDisable(GL_DEPTH_TEST);
    glDepthMask(depth & 1);
}

Program* Programs::find(const ShaderUse& use) {
    const auto known = _programs.find(use.key());
    return known == _programs.end() ? nullptr : &known->second;
}

void Programs::forget_before(int64_t at_ms, int most) {
    // A look that fell back shares its program with the ordinary one.
    const auto shared = [this](const Program& program) {
        // Deleting a shared name would leave the other entry with a dead program, so neither goes
        // while both are here.
        return std::count_if(_programs.begin(), _programs.end(), [&](const auto& other) { return other.second.name == program.name; }) > 1;
    };
    // GL puts off deleting a program that is in use. Whoever draws next has to choose a program
    // again.
    glUseProgram(0);
    for (auto it = _programs.begin(); it != _programs.end() && most > 0;) {
        if (it->second.drawn_at_ms >= at_ms || shared(it->second)) {
            ++it;
            continue;
        }
        glDeleteProgram(it->second.name);
        it = _programs.erase(it);
        --most;
    }
}

Program* Programs::lit_otherwise(const ShaderUse& use) {
    // Keys that differ only in bits of SCENE_FLAGS leave 0 here: the same material and look, under
    // other light. It must have drawn already.
    for (auto& [key, program] : _programs)
        if (program.drawn && ((key ^ use.key()) & ~uint64_t(SCENE_FLAGS)) == 0) return &program;
    return nullptr;
}

Program& Programs::get(const ShaderUse& use) {
    if (Program* known = find(use)) return *known;
    const uint32_t flags = use.flags;
    const Id look = use.look;

    static const std::pair<uint32_t, const char*> NAMES[] = {
        {TEXTURED, "TEXTURED"},     {CUT_OUT, "CUT_OUT"},         {UNLIT, "UNLIT"},
        {SKINNED, "SKINNED"},       {FACING, "FACING"},           {SHADOWED, "SHADOWED"},
        {FOGGED, "FOGGED"},         {NORMAL_MAP, "NORMAL_MAP"},   {THREE_SIDED, "THREE_SIDED"},
        {GLOSSY, "GLOSSY"},         {BLENDED, "BLENDED"},         {CASCADES, "CASCADES"},
        {DEPTH_ONLY, "DEPTH_ONLY"}, {LAYERED, "LAYERED"},         {VERTEX_COLORED, "VERTEX_COLORED"},
        {BACK_LIT, "BACK_LIT"},     {SOFT_SHADOW, "SOFT_SHADOW"}, {CORNER_LAMPS, "CORNER_LAMPS"},
        {LAMP_LIGHT, "LAMP_LIGHT"}, {LAMP_MAP, "LAMP_MAP"},       {LAMPS, "LAMPS"}};
    std::string head = "#version 300 es\nprecision highp float;\nprecision highp int;\n";
    for (const auto& [flag, name] : NAMES)
        if (flags & flag) head += std::string("#define ") + name + "\n";
    // MANY_LAMPS only sets the count, as TWO_LAYERS does below, so neither stands among NAMES;
    // without lamps it changes nothing.
    if (flags & (LAMPS | CORNER_LAMPS)) head += flags & MANY_LAMPS ? "#define LAMP_COUNT 8\n" : "#define LAMP_COUNT 3\n";
    if ((flags & (LAMPS | NORMAL_MAP | GLOSSY)) && !(flags & UNLIT)) head += "#define PIXEL_LIT\n";
    else if (!(flags & SHADOWED)) head += "#define ONE_LIGHT\n";  // the sun's and all other: nothing tells them apart
    if ((flags & LAMP_MAP) || use.under_water) head += "#define WORLD_WANTED\n";
    if (use.under_water) head += "#define UNDER_WATER\n";
    if (flags & LAYERED) head += flags & TWO_LAYERS ? "#define LAYER_COUNT 3\n" : "#define LAYER_COUNT 1\n";

    std::string vertex = SURFACE_VERTEX, fragment = SURFACE_FRAGMENT, look_vertex, look_fragment;
    if (look) {
        const auto text = packaged().read("assets/shaders/" + std::string(look.text()) + ".glsl");
        if (!text) log_warning("[picture] there is no shader %s", look.c_str());
        else {
            // The two parts may come in either order, each ending at the other's mark or at the
            // end of the file. With //fragment at 0 and //vertex at 300, paint gets the first 300
            // characters and the movement the rest.
            const size_t v = text->find("//vertex"), f = text->find("//fragment");
            if (v != std::string::npos) look_vertex = text->substr(v, f != std::string::npos && f > v ? f - v : std::string::npos);
            if (f != std::string::npos) look_fragment = text->substr(f, v != std::string::npos && v > f ? v - f : std::string::npos);
            // WORLD_WANTED may be defined already; GLSL allows that as long as both definitions
            // are the same.
            head += "#define LOOK\n#define WORLD_WANTED\n";
            if (!look_vertex.empty()) head += "#define LOOK_MOVES\n";
            if (look_fragment.empty()) look_fragment = "void paint(inout vec4 texel) {}\n";
            // For depth alone the look keeps its movement, so that its shape stays the same, but
            // not its paint.
            if (flags & DEPTH_ONLY) look_fragment.clear();
        }
    }
    const bool multiplied = (flags & (TEXTURED | THREE_SIDED | LAYERED | GLOSSY | NORMAL_MAP | LAMPS)) || look;
    if (!multiplied) head += "#define FOLDED\n";
    replace(vertex, "LOOK_VERTEX", look_vertex);
    replace(fragment, "LOOK_FRAGMENT", look_fragment);

    Program program;
    // The head comes first because #version must stand before all other code.
    program.name = build(head + FRAME_BLOCK_TEXT + LIGHT_TEXT + vertex, head + FRAME_BLOCK_TEXT + TONE_TEXT + LIGHT_TEXT + fragment,
                         look ? look.c_str() : "of surfaces");
    if (!program.name && look) {
        // A look that does not build is drawn as an ordinary surface. The inner get() has no look,
        // so it cannot come here again. The copy has the same GL name, but is kept under the
        // look's own key.
        ShaderUse ordinary = use;
        ordinary.look = {};
        program = get(ordinary);
        return _programs.emplace(use.key(), program).first->second;
    }
    if (program.name) {
        // glUniform1i() below writes to the program in use. The units stay with the program, so
        // setting them once is enough.
        glUseProgram(program.name);
        if (const GLuint block = glGetUniformBlockIndex(program.name, "Frame"); block != GL_INVALID_INDEX)
            glUniformBlockBinding(program.name, block, 0);
        // These numbers have to agree with the units the textures are bound to when drawing.
        const std::pair<const char*, int> units[] = {{"u_texture", 0}, {"u_normal_map", 1}, {"u_shadow", 2},        {"u_skins", 3},
                                                     {"u_second", 4},  {"u_layers", 5},     {"u_layer_normals", 6}, {"u_lamp_map", 7}};
        for (const auto& [name, unit] : units)
            if (const GLint at = glGetUniformLocation(program.name, name); at >= 0) glUniform1i(at, unit);
        program.color = glGetUniformLocation(program.name, "u_color");
        program.emission = glGetUniformLocation(program.name, "u_emission");
        program.surface = glGetUniformLocation(program.name, "u_surface");
        program.texture_scale = glGetUniformLocation(program.name, "u_texture_scale");
        program.layer_scales = glGetUniformLocation(program.name, "u_layer_scales");
        program.shadow_matrix = glGetUniformLocation(program.name, "u_shadow_matrix");
    }
    // A failed build is kept as well, with name 0, so it is not tried and logged again in each
    // frame.
    return _programs.emplace(use.key(), program).first->second;
}

Programs::~Programs() {
    // GL ignores the second deletion of what two share.
    for (auto& [key, program] : _programs)
        if (program.name) glDeleteProgram(program.name);
}
