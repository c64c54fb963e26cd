/*
 * Builds the whole fence in the constructor, in plot space with the gate on the +z side. A style
 * with a usable model is laid as stretched copies along the edges; otherwise beams are put
 * together from one unit cube. Gate posts, mailbox and collision walls are the same for both
 * kinds. Afterwards set_state() can recolour the beams, for which _beams and _beam_copies must
 * keep the same order.
 */
#include "game/plots/plot_fence.h"

#include "engine/physics/static_body.h"
#include "engine/render/model_instance.h"
#include "engine/resources/load.h"
#include "game/common/things.h"
#include "game/plots/bare_earth.h"
#include "game/plots/plot_mailbox.h"
#include "rules/plot_fences.h"
#include "rules/plot_grid.h"

struct FenceLook {
    std::string model, corner;  // "" for none
    float height = 1.35f, span = 2.4f;
};

namespace {

constexpr float HALF = PBC::plot_half(), GATE = PBC::gate_width_m() / 2, GROUND = PBC::PLOT_SURFACE_Y;
constexpr float BODY_HEIGHT = 1.35f, BODY_THICK = 0.42f, OVERLAP = 1.04f, PAST_CORNER = 0.14f;
constexpr const char* GATE_POST = "assets/On_build/decoration/fences/FenceBig_03.glb";
constexpr uint64_t BEAM = 1;

FenceLook look_of(Id style_id) {
    const PlotFenceCatalog::Style* style = PlotFenceCatalog::def(style_id);
    if (!style) return {};
    // The floor of 1.6 m keeps add_run() from dividing by zero and bounds the number of pieces.
    return {std::string(style->model), std::string(style->corner_model), style->target_h, std::max(style->target_span, 1.6f)};
}

Color wood(SlotState state, bool dark) {
    if (state == SlotState::owned_active) return dark ? Color{0.40f, 0.28f, 0.14f} : Color{0.52f, 0.38f, 0.20f};
    return dark ? Color{0.36f, 0.24f, 0.12f} : Color{0.48f, 0.34f, 0.18f};
}

}  // namespace

PlotFence::PlotFence(int slot_id, Id style, SlotState state)
    : Node3D("Fence"), _style(style), _state(state), _copies(add<Copies>("Pieces")) {
    const FenceLook look = look_of(style);
    if (look.model.empty() || load<Model>(look.model)->stand_in) add_beams();
    else add_model(look);
    add_gate_posts();
    // Outside, where the ground is a little lower, on the right as one leaves.
    add<PlotMailbox>(slot_id)->set_position({GATE + 0.85f, 0, HALF + 0.4f});
    add_body(slot_id);
}

bool PlotFence::models_loaded(Id style) {
    const FenceLook look = look_of(style);
    bool all = loaded<Model>(GATE_POST);
    // loaded() stands before `all` in the condition, so that each path is asked for even when an
    // earlier one is not there yet. The other way round, the files would start loading one after
    // another.
    for (const std::string& path : {look.model, look.corner}) all = (path.empty() || loaded<Model>(path)) && all;
    return all;
}

// --- The classic one ---

void PlotFence::add_beams() {
    const auto beam = [&](const Vec3& size, const Vec3& middle, bool dark) { _beams.push_back({{middle, Quat(1, 0, 0, 0), size}, dark}); };
    const auto post = [&](float x, float z) { beam({0.16f, 1.36f, 0.16f}, {x, 0.78f, z}, true); };
    constexpr int SPANS = 12;
    for (int i = 0; i < SPANS; ++i) {  // each side from one corner to just before the next
        // For i = 0 the four lines below put posts at (-,-), (+,-), (-,+) and (+,+), so each
        // corner gets one post and none is doubled.
        const float along = MC::PLOT_SIZE * static_cast<float>(i) / SPANS - HALF;
        post(along, -HALF);
        post(HALF, along);
        post(-HALF, -along);
        // The front side leaves out the posts that would stand in the gateway.
        if (std::fabs(along) > GATE) post(-along, HALF);
    }
    // FRONT is the rail from gate to corner, so its middle lies at GATE + FRONT / 2 on either
    // side.
    constexpr float THICK = 0.08f, LONG = MC::PLOT_SIZE + 0.12f, FRONT = HALF - GATE;
    for (const float y : {0.38f, 0.78f, 1.08f}) {
        const bool dark = y == 0.78f;
        beam({LONG, THICK, THICK}, {0, y, -HALF}, dark);
        for (const float side : {-1.0f, 1.0f}) {
            beam({THICK, THICK, LONG}, {side * HALF, y, 0}, dark);
            beam({FRONT, THICK, THICK}, {side * (GATE + FRONT / 2), y, HALF}, dark);
        }
    }
    // One cube of 1 m serves all fences. The scale of each copy is therefore the size of its beam
    // in metres.
    static const ModelPtr UNIT = model_of(std::make_shared<MeshData>(box_mesh(Vec3(1))));
    Material look;
    look.roughness = 0.85f;
    Copies::Group& group = _copies->add(BEAM, UNIT, &look);
    for (const Beam& one : _beams) _beam_copies.push_back(_copies->put(group, one.place, wood(_state, one.dark)));
}

// A fence made of a model has no beams, so here it merely remembers the state.
void PlotFence::set_state(SlotState state) {
    if (state == _state) return;
    _state = state;
    for (size_t i = 0; i < _beams.size(); ++i) {
        Copies::Group& group = *_beam_copies[i].group;
        // The colour is given when a copy is put, so a new colour means taking the copy out and
        // putting another in the same group at the same place. The new handle must replace the old
        // one at the same index.
        _copies->take(_beam_copies[i]);
        _beam_copies[i] = _copies->put(group, _beams[i].place, wood(_state, _beams[i].dark));
    }
}

// --- Those of a model ---

void PlotFence::add_model(const FenceLook& look) {
    // With corners the runs stop where the corner pieces end. Without them the arm is negative, so
    // the runs reach 0.14 m past the corner and cross there without a gap.
    const float arm = look.corner.empty() ? -PAST_CORNER : add_corners(look), end = HALF - arm;
    Copies::Group& piece = _copies->model(look.model);
    add_run(piece, look, {-end, -HALF}, {end, -HALF}, 0, {0, -1});
    // The front is two runs, which leaves the gateway open between -GATE and GATE.
    add_run(piece, look, {-end, HALF}, {-GATE, HALF}, 0, {0, 1});
    add_run(piece, look, {GATE, HALF}, {end, HALF}, 0, {0, 1});
    for (const float side : {-1.0f, 1.0f}) add_run(piece, look, {side * HALF, -end}, {side * HALF, end}, PI / 2, {side, 0});
}

// How far a corner reaches along the edges.
float PlotFence::add_corners(const FenceLook& look) {
    Copies::Group& corner = _copies->model(look.corner);
    const Box3& box = Copies::bounds(corner);
    const float scale = look.height / std::max(box.size().y, 0.01f);
    const struct { float x, z, yaw; } CORNERS[] = {{HALF, HALF, 0}, {-HALF, HALF, -PI / 2}, {-HALF, -HALF, PI}, {HALF, -HALF, PI / 2}};
    // Subtracting the scaled low side sets the foot of the model on the ground, wherever its own
    // origin lies.
    for (const auto& c : CORNERS) _copies->put(corner, {{c.x, GROUND - box.low.y * scale, c.z}, from_yaw(c.yaw), Vec3(scale)});
    return std::max(std::max(box.size().x, box.size().z) * scale, 1.0f);
}

// Pieces of equal length, flush with the plot's edge on their outer side.
void PlotFence::add_run(Copies::Group& piece, const FenceLook& look, Vec2 from, Vec2 to, float yaw, Vec2 outward) {
    const float length = glm::distance(from, to);
    if (length < 0.2f) return;
    // The run is divided evenly instead of ending in a cut piece. 10 m at a span of 2.4 m gives
    // 4.17, so 4 pieces of 2.5 m each.
    const int count = std::max(1, static_cast<int>(round_half_away(length / look.span)));
    const float span = length / static_cast<float>(count);
    const Box3& box = Copies::bounds(piece);
    const Vec3 size = glm::max(box.size(), Vec3(0.01f));
    // The longer horizontal side counts as the length of the model. One that is long in z gets a
    // quarter turn more, and its scale factors change places to match.
    const bool along_x = size.x >= size.z;
    // Each piece is stretched 4 % beyond its share, so that neighbours overlap at the joint.
    // Height and thickness share one factor, which keeps the profile in proportion.
    const float up = look.height / size.y, along = span * OVERLAP / (along_x ? size.x : size.z);
    const Vec3 scale = along_x ? Vec3(along, up, up) : Vec3(up, up, along);
    const Quat turn = from_yaw(yaw + (along_x ? 0 : PI / 2));
    // Where the middle of the box comes to lie after scaling and turning. Taking it off below
    // places the piece by its middle and not by the origin of the model.
    const Vec3 middle = turn * (Vec3(box.center().x, 0, box.center().z) * scale);
    const float half_thick = (along_x ? size.z : size.x) * up / 2;
    for (int i = 0; i < count; ++i) {
        // With 4 pieces the middles lie at 1/8, 3/8, 5/8 and 7/8 of the run. The shift inward by
        // half the thickness keeps the outer face on the plot's edge.
        const Vec2 at = from + (to - from) * ((static_cast<float>(i) + 0.5f) / static_cast<float>(count)) - outward * half_thick;
        _copies->put(piece, {{at.x - middle.x, GROUND - box.low.y * up, at.y - middle.z}, turn, scale});
    }
}

void PlotFence::add_gate_posts() {
    lay_bare_earth(*_copies, {0, 0, HALF - 0.9f}, {GATE * 2 + 0.8f, 3.2f});
    Copies::Group& post = _copies->model(GATE_POST);
    const Box3& box = Copies::bounds(post);
    const float scale = BODY_HEIGHT / std::max(box.size().y, 0.01f);
    constexpr float SINKS = 0.08f;  // outside the gate the ground falls off
    for (const float x : {-GATE, GATE})
        _copies->put(post,
                     {{x - box.center().x * scale, GROUND - SINKS - box.low.y * scale, HALF - box.center().z * scale},
                      Quat(1, 0, 0, 0),
                      Vec3(scale)});
}

void PlotFence::add_body(int slot_id) {
    auto* body = add<StaticBody>(BodyLook{.layer = LAYER_FENCE, .thing = cell_thing(ThingKind::fence, slot_id, -1, -1)}, nullptr,
                                 Transform{}, "FenceCollider");
    // The walls follow the plot and not the look, so a change of style does not change where one
    // can pass. They reach from 0 up to BODY_HEIGHT.
    const auto wall = [&](float width, float depth, float x, float z) {
        body->add_shape(box_shape({width, BODY_HEIGHT, depth}), {.position = {x, BODY_HEIGHT / 2, z}});
    };
    constexpr float LONG = MC::PLOT_SIZE + 0.12f, FRONT = HALF - GATE;
    wall(LONG, BODY_THICK, 0, -HALF);
    for (const float side : {-1.0f, 1.0f}) {
        wall(BODY_THICK, LONG, side * HALF, 0);
        wall(FRONT, BODY_THICK, side * (GATE + FRONT / 2), HALF);
        wall(0.28f, 0.28f, side * GATE, HALF);
    }
}
