/*
 * Keeps the model of the wanted tool in a rig's hand and lets it grow in and shrink away. show()
 * notes the wish; a tool already held is first put away, and the end of that movement calls take()
 * for whatever is wanted by then. bind() moves the wish to another rig, and the box for giving way
 * is kept so that each new model gets it too.
 */
#include "game/player/held_tool.h"

#include "base/log.h"
#include "engine/render/model_instance.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "game/common/unknown_ids.h"
#include "game/player/tool_catalog.h"
#include "rules/clothes.h"

namespace {
constexpr float SMALLEST = 0.001f;
}  // a scale of nothing has no upright

ModelInstance* put_in_hand(Node3D& hand, const ToolGrip& grip) {
    auto* model = hand.add<ModelInstance>(load<Model>(grip.model_path), "ToolAttach");
    const float scale = ToolCatalog::fit_scale(ToolCatalog::mesh_size_with_scale(*model), grip.target_cm);
    model->set_transform({grip.offset, from_angles(grip.rotation_deg * (PI / 180)), Vec3(scale)});
    return model;
}

void HeldTool::bind(Rig* rig) {
    _rig = rig;
    _held = nullptr;
    _shown = {};
    if (_move) _move->stop();
    // The stopped movement will not reset this any more, and show() would wait for it.
    _leaving = false;
    if (_wanted) take();
}

void HeldTool::show(Id tool) {
    _wanted = tool;
    // Of several wishes during the 0.12 s of putting away, only the last is taken up.
    if (_leaving || _wanted == _shown) return;  // the hand looks at what is wanted once it is empty
    if (_held) put_away();
    else take();
}

void HeldTool::give_way_with(const Node3D& whole, const Box3& box) {
    _whole = &whole;
    _whole_box = box;
    fade_with_figure();
}

void HeldTool::fade_with_figure() {
    if (!_held || !_whole) return;
    _held->give_way_with(*_whole, _whole_box);
    _held->set_settings({.gives_way = true});
}

void HeldTool::take() {
    // Noted even if no model can be shown, so asking for the same tool again neither retries nor
    // warns again.
    _shown = _wanted;
    if (!_rig || !_wanted) return;
    const ToolGrip* grip = ToolCatalog::def(_wanted);
    if (!grip || !packaged().exists(grip->model_path)) return warn_unknown("[PlayerVisual] Tool sin modelo", _wanted.text());
    BoneAttachment* hand = _rig->attach(grip->bone);
    if (!hand) hand = _rig->attach(ClothingCatalog::bone_fallback(grip->bone));
    if (!hand) return log_warning("[PlayerVisual] Hueso '%s' no encontrado para %s", grip->bone.c_str(), _wanted.c_str());
    ModelInstance* model = put_in_hand(*hand, *grip);
    const float full = model->scale().x;
    model->set_scale(full * SMALLEST);
    _held = model;
    fade_with_figure();
    _move = &tween().run(0.2f, Ease::back_out, [held = _held, full](float t) {
        if (held) held->set_scale(full * std::max(t, SMALLEST));
    });
}

void HeldTool::put_away() {
    _shown = {};
    // This is the size at this moment, so a tool put away while still growing shrinks from there
    // without a leap.
    const float full = _held->scale().x;
    _leaving = true;
    if (_move) _move->stop();
    _move = &tween()
                 .run(
                     0.12f, Ease::quad_in,
                     [held = _held, full](float t) {
        // At t = 1 the factor would be 0; the floor leaves 0.001 of the size until the model is
        // freed.
        if (held) held->set_scale(full * std::max(1 - t, SMALLEST));
                     })
                .on_end([this] {
                    if (_held) _held->free();
                    _held = nullptr;
                    _leaving = false;
                    take();
                });
}
