/*
 * Gives a blow its weight: the camera shakes, the figures freeze for a moment, the target flashes,
 * and the ambience is ducked. Freeze and flash each remember the state they replace and bring it
 * back by a timer on the same node, so neither may start while its own effect is still on. Chips
 * come from emitters kept under the host by name, which can be made ahead of time. Floating texts
 * are labels in the scene that free themselves at the end.
 */
#include "game/effects/hit_feedback.h"

#include "base/random.h"
#include "engine/animation/rig.h"
#include "engine/render/camera3d.h"
#include "engine/render/particles.h"
#include "engine/render/signs.h"
#include "engine/scene/scene_tree.h"
#include "game/common/can_shake.h"
#include "game/effects/world_ambience.h"

namespace {

// Takes the node itself before looking below it. Null, outside the tree and on its way out all
// give nullptr, so callers need only one check.
template <class T> T* self_or_below(Node* node) {
    if (!node || !node->inside() || node->leaving()) return nullptr;
    T* self = dynamic_cast<T*>(node);
    return self ? self : node->find<T>();
}

// One shared material, which apply_hit_flash also compares with to see whether a flash is already
// on.
const Material& flash_material() {
    static const Material white = [] {
        Material m;
        m.unlit = true;
        m.vertex_color = false;
        return m;
    }();
    return white;
}

struct ChipKind {
    const char *few, *many;  // the names of their nodes
    Vec3 size;
    Color color;
};
constexpr ChipKind WOOD{
    "WoodChips", "WoodChipsFall", {0.07f, 0.008f, 0.02f}, {0.78f * 0.9f * 1.6f, 0.5f * 0.64f * 1.6f, 0.24f * 0.34f * 1.6f}};
constexpr ChipKind STONE{"StoneChips", "StoneChipsFall", {0.045f, 0.035f, 0.04f}, {0.62f, 0.63f, 0.64f}};

// A single surface with material 0 covers all indices of the box.
MeshPtr chip_mesh(const ChipKind& kind) {
    MeshData box = box_mesh(kind.size);
    Material stuff;
    stuff.unlit = true;
    stuff.color = kind.color;
    box.materials = {stuff};
    box.surfaces = {{0, static_cast<uint32_t>(box.indices.size()), 0}};
    box.finish();
    return std::make_shared<MeshData>(std::move(box));
}

ParticleStyle chip_style(const ChipKind& kind, bool many) {
    static const MeshPtr wood = chip_mesh(WOOD), stone = chip_mesh(STONE);
    ParticleStyle style;
    style.count = many ? 24 : 18;
    style.life_s = many ? Range{0.5f, 0.75f} : Range{0.35f, 0.55f};
    style.birth = ParticleStyle::Birth::sphere;
    style.extent = Vec3(many ? 0.32f : 0.1f);
    style.spread = radians(100);
    style.speed = many ? Range{2.6f, 5.4f} : Range{2, 4.2f};
    style.size = {0.55f, 1.25f};
    style.spin = {radians(-22), radians(22)};
    style.gravity = {0, -10, 0};
    style.burst = true;
    // The kind is told by its address, so callers must pass WOOD or STONE themselves; a copy of
    // WOOD would get the stone mesh.
    style.mesh = &kind == &WOOD ? wood : stone;
    return style;
}

Particles* chips_under(Node3D* host, const ChipKind& kind, bool many) {
    const char* name = many ? kind.many : kind.few;
    if (auto* there = host->child<Particles>(name)) return there;
    auto* chips = host->add<Particles>(chip_style(kind, many), name);
    chips->set_independent(true);
    // Made switched off, so that warming up shows no chips.
    chips->set_emitting(false);
    return chips;
}

void warm_up(Node3D* host, const ChipKind& kind) {
    // Small and large bursts have emitters of their own, so both are made.
    for (const bool many : {false, true}) chips_under(host, kind, many);
}

void burst(Node3D* host, const ChipKind& kind, const Vec3& point, bool many) {
    if (!host || !host->inside()) return;
    Particles* chips = chips_under(host, kind, many);
    chips->set_position(point);
    chips->set_emitting(true);
    chips->restart();
}

}  // namespace

void HitFeedback::trigger_impact(Node3D* attacker, Node3D* target, float trauma, float hitstop_s, float flash_s) {
    // Without an attacker in the tree nothing happens, not even the flash on the target.
    if (!attacker || !attacker->inside()) return;
    if (auto* camera = dynamic_cast<CanShake*>(Camera3D::current_of(*attacker->tree())); camera && trauma > 0) camera->add_trauma(trauma);
    if (hitstop_s > 0) {
        apply_hitstop(attacker, hitstop_s);
        // A target that is the attacker has already been stopped above.
        if (target && target != attacker) apply_hitstop(target, hitstop_s);
    }
    if (flash_s > 0) apply_hit_flash(target, flash_s);
    if (auto* ambience = WorldAmbience::of(attacker)) ambience->duck(-3.5f, 0.22f);
}

void HitFeedback::apply_hitstop(Node* figure, float seconds) {
    auto* rig = self_or_below<Rig>(figure);
    // A rig that is already stopped is left alone. A second stop would remember 0 as its speed and
    // later restore that, so the clip would stay frozen. The absolute value lets clips that run
    // backwards be stopped too.
    if (!rig || std::fabs(rig->clips().speed()) <= 0.0001f) return;
    const float speed = rig->clips().speed();
    rig->clips().set_speed(0);
    rig->after(seconds, [rig, speed] { rig->clips().set_speed(speed); });
}

void HitFeedback::apply_hit_flash(Node* thing, float seconds) {
    auto* model = self_or_below<ModelInstance>(thing);
    if (!model || model->part_count() == 0) return;
    const Material* before = model->whole_override(0);
    // Starting again during a flash would keep the flash material as the one to restore.
    if (before && *before == flash_material()) return;
    // Copied before the override is replaced, since `before` points at it. A null `kept` means
    // that there was none, and the timer then clears the override.
    const std::shared_ptr<Material> kept = before ? std::make_shared<Material>(*before) : nullptr;
    model->set_override(0, flash_material());
    model->after(seconds, [model, kept] {
        if (kept) model->set_override(0, *kept);
        else model->clear_whole_override(0);
    });
}

void FloatingTextFx::spawn(const Node3D* host, const Vec3& point, const Text& text, const Color& color, float seconds, float height) {
    // The label hangs in the scene, not under the host, so it stays when what was hit goes away.
    Node* scene = host && host->tree() ? host->tree()->scene() : nullptr;
    if (!scene) return;
    const LabelStyle style{.size = 32,
                           .metres_per_pixel = 0.0045f,
                           .color = color,
                           .outline = 8,
                           .outline_color = {0.06f, 0.06f, 0.08f, 0.95f},
                           .depth_test = false,
                           .priority = 10};
    auto* label = scene->add<Label3D>(text, style);
    Random& chance = any_chance();
    // A small random shift keeps texts at the same point from covering each other exactly.
    const Vec3 start = point + Vec3(chance.range(-0.12f, 0.12f), 0, chance.range(-0.12f, 0.12f));
    label->set_position(start);
    label->set_scale(0.5f);
    // The text swells to 1.25 in 0.08 s and settles at 1 in the next 0.08 s, while it rises over
    // the whole time. Fading starts at 42 percent and takes the other 58, so with 1 s it is opaque
    // until 0.42 s and gone at 1 s.
    label->tween()
        .run(0.08f, Ease::back_out, [label](float t) { label->set_scale(lerp(0.5f, 1.25f, t)); })
        .run(
            0.08f, Ease::quad_in_out, [label](float t) { label->set_scale(lerp(1.25f, 1.0f, t)); }, 0.08f)
        .run(
            seconds * 0.58f, Ease::cubic_in, [label](float t) { label->set_opacity(1 - t); }, seconds * 0.42f)
        .run(seconds, Ease::quad_out, [label, start, height](float t) { label->set_position(start + Vec3(0, height * t, 0)); })
        .on_end([label] { label->free(); });
}

void WoodChipFx::warmup(Node3D* host) { warm_up(host, WOOD); }
// A fall takes the larger burst: 24 chips instead of 18, faster and from a wider space.
void WoodChipFx::spawn(Node3D* host, const Vec3& point, bool fall) { burst(host, WOOD, point, fall); }
void StoneChipFx::warmup(Node3D* host) { warm_up(host, STONE); }
void StoneChipFx::spawn(Node3D* host, const Vec3& point, bool broke) { burst(host, STONE, point, broke); }

// `ahead` should have length 1, as it is scaled to 1.15 m. From feet at the origin and ahead (0,
// 0, -1) the point lies at z = -1.15, at hitting height.
Vec3 WoodChipFx::in_front_of(const Vec3& feet, const Vec3& ahead) { return feet + ahead * 1.15f + Vec3(0, HIT_HEIGHT_M, 0); }
