/*
 * Drives the rigs of a tree from one clock node. In the poses phase rigs with rate 1 advance their
 * clips and skins are told of new poses; in the attachments phase the nodes hung on bones are
 * moved. A tick writes the pose only when a clip, a modifier or a listener of posed calls for it
 * and the figure is shown. Each written pose raises _revision, and skins and attachments compare
 * it with the one they last followed, so that a pose that stands still costs no matrices.
 */
#include "engine/animation/rig.h"

#include "engine/scene/scene_tree.h"

#include <algorithm>

// Runs all figures at their place in the frame.
class RigClock : public Node {
public:
    RigClock() : Node("RigClock") {}

    static RigClock& of(SceneTree& tree) {
        if (RigClock* clock = tree.service<RigClock>()) return *clock;
        return *tree.add_service<RigClock>();
    }
    void add(Rig* rig) { _rigs.push_back(rig); }
    // The slot is emptied, not erased, because a rig may leave while each() walks the list; run()
    // clears the empty slots before its next walk.
    void remove(Rig* rig) { std::replace(_rigs.begin(), _rigs.end(), rig, static_cast<Rig*>(nullptr)); }

private:
    void ready() override {
        tree()->on_phase(Phase::poses, [this](float delta_s) {
            run(delta_s);
            // This goes to rigs of every rate, so a pose made by advance() or pose_now() reaches
            // its skins here too.
            each([](Rig& rig) { rig.tell_skins(); });
        });
        tree()->on_phase(Phase::attachments, [this](float) { each([](Rig& rig) { rig.place_attachments(); }); });
    }
    void run(float delta_s) {
        std::erase(_rigs, nullptr);
        each([&](Rig& rig) {
            if (rig._rate == 1 && rig.running()) rig.tick(delta_s);
        });
    }
    // The count is fixed before the walk, so rigs added during it wait for the next one, and an
    // index stays valid when the vector grows.
    template <class Work> void each(Work work) {
        // Who hears of a clip's end may free figures and make new ones.
        for (size_t i = 0, count = _rigs.size(); i < count; ++i)
            if (_rigs[i]) work(*_rigs[i]);
    }

    std::vector<Rig*> _rigs;
};

namespace {

// Null becomes one shared empty model, since the constructor takes the skeleton out of _model for
// _pose and _clips without asking.
ModelPtr some(ModelPtr model) {
    static const ModelPtr nothing = std::make_shared<Model>();
    return model ? std::move(model) : nothing;
}

}  // namespace

Rig::Rig(ModelPtr model, std::string name)
    : Node3D(std::move(name)), _model(some(std::move(model))), _pose(_model->skeleton), _clips(_model->skeleton) {}

Rig::~Rig() = default;

void Rig::entering() {
    Node3D::entering();
    RigClock::of(*tree()).add(this);
}

void Rig::left() {
    RigClock::of(*tree()).remove(this);
    Node3D::left();
}

float Rig::units_per_cm() const {
    const int head = _pose.find("Head");
    // A head that rests more than 10 units up is measured in centimetres: 160 gives 1, 1.6 gives
    // 0.01. Without a "Head" metres are assumed.
    return head >= 0 && _pose.rest_global(head)[3].y > 10 ? 1.0f : 0.01f;
}

// Clips advance before any return, so a hidden figure keeps its time. _behind stays set until
// apply() clears it, so a change that happened while hidden is posed on the first tick that finds
// the figure shown.
void Rig::tick(float delta_s) {
    const bool changes = _clips.advance(delta_s);
    const bool modified = posed.has_listeners() || std::any_of(_modifiers.begin(), _modifiers.end(), [](const auto& m) { return m->on; });
    _behind = _behind || changes || modified;
    if (!_behind) return;
    // Hidden time adds up while the pose is behind: three hidden ticks of 0.1 s and then a shown
    // one hand 0.4 s to apply().
    _unposed_s += delta_s;
    if (shown()) apply(std::exchange(_unposed_s, 0.0f));
}

void Rig::advance(float delta_s) {
    // At rate 1 the clock ticks already, and a second tick here would make time run double.
    if (_rate > 1) tick(delta_s);
}

void Rig::pose_now() { apply(0); }

void Rig::apply(float delta_s) {
    _behind = false;
    _clips.write(_pose, delta_s);
    posed.emit(delta_s);
    for (size_t i = 0; i < _modifiers.size(); ++i)
        if (_modifiers[i]->on) _modifiers[i]->modify(_pose, delta_s);
    ++_revision;
}

void Rig::remove_modifier(PoseModifier* modifier) {
    std::erase_if(_modifiers, [modifier](const auto& m) { return m.get() == modifier; });
    _behind = true;
}

void Rig::keep_at_rest(std::initializer_list<std::string_view> parts) {
    std::vector<bool> at_rest;
    for (const Bone& bone : skeleton().bones)
        at_rest.push_back(
            std::any_of(parts.begin(), parts.end(), [&](std::string_view part) { return bone.name.find(part) != std::string::npos; }));
    _clips.keep_at_rest(std::move(at_rest));
    _behind = true;
}

bool Rig::bend(Node3D* mesh, const Model& model, int skin_index, TakeMatrices take) {
    if (!mesh || skin_index < 0 || skin_index >= static_cast<int>(model.skins.size())) return false;
    const Skin& skin = model.skins[skin_index];
    const std::vector<Bone>& theirs = model.skeleton.bones;
    // Only the first bone must be known by name; the others may fall back to an ancestor below.
    if (skin.bones.empty() || skin.to_bone.size() != skin.bones.size() || skeleton().find(theirs[skin.bones[0]].name) < 0) return false;
    Bent bent{mesh, {}, {}, std::move(take)};
    for (size_t i = 0; i < skin.bones.size(); ++i) {
        // A bone that is missing here moves with its nearest ancestor that is not.
        int bone = skin.bones[i], found = skeleton().find(theirs[bone].name);
        Mat4 to_bone = skin.to_bone[i];
        while (found < 0 && theirs[bone].parent >= 0) {
            // The missing bone's rest transform is folded in, so it stays at rest relative to its
            // parent. If a finger is unknown here but its hand is known, the matrix becomes the
            // finger's rest times to_bone, and the hand moves it.
            to_bone = theirs[bone].rest.matrix() * to_bone;
            bone = theirs[bone].parent;
            found = skeleton().find(theirs[bone].name);
        }
        // When no ancestor is known either, bone 0 carries it.
        bent.bones.push_back(std::max(found, 0));
        bent.to_bone.push_back(to_bone);
    }
    // Its revision starts at 0 and _revision at 1, so the skin is told once even if the pose never
    // changes.
    _bent.push_back(std::move(bent));
    return true;
}

void Rig::tell_skins() {
    if (_bent.empty() || !shown()) return;
    // One buffer serves all rigs and is overwritten for the next skin, so `take` must not keep the
    // span.
    static std::vector<Mat4> matrices;
    bool gone = false;
    for (size_t i = 0; i < _bent.size(); ++i) {
        Node3D* mesh = _bent[i].mesh.get();
        gone = gone || !mesh;
        // A hidden mesh keeps its old revision and so catches up once it is shown.
        if (!mesh || _bent[i].revision == _revision || !mesh->shown()) continue;
        Bent& bent = _bent[i];
        bent.revision = _revision;
        matrices.resize(bent.bones.size());
        for (size_t k = 0; k < bent.bones.size(); ++k) matrices[k] = chain(_pose.global(bent.bones[k]), bent.to_bone[k]);
        bent.take(matrices);
    }
    if (gone) std::erase_if(_bent, [](const Bent& bent) { return !bent.mesh; });
}

BoneAttachment* Rig::attach(std::string_view name) {
    const int bone = skeleton().find(name);
    if (bone < 0) return nullptr;
    for (const Weak<BoneAttachment>& a : _attachments)
        if (a && !a->leaving() && a->bone() == bone) return a.get();
    auto* made = add<BoneAttachment>(bone, std::string(name));
    _attachments.push_back(made);
    // Zero differs from the current _revision, which makes place_attachments() run for a pose it
    // has already followed. If the rig is hidden, the new node is placed when it is next shown.
    _placed = 0;
    place_attachments();
    return made;
}

void Rig::place_attachments() {
    if (_placed == _revision || _attachments.empty() || !shown()) return;
    _placed = _revision;
    std::erase_if(_attachments, [](const Weak<BoneAttachment>& a) { return !a; });
    for (const Weak<BoneAttachment>& a : _attachments) {
        const Mat4& m = _pose.global(a->bone());
        // global_rotation() drops the scale, so it is read separately from the lengths of the
        // columns.
        a->set_transform(
            {Vec3(m[3]), _pose.global_rotation(a->bone()), {glm::length(Vec3(m[0])), glm::length(Vec3(m[1])), glm::length(Vec3(m[2]))}});
    }
}
