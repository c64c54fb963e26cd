// Rig: the bones of one figure in the world. Each frame, in this order: the clip writes the pose; `posed` is
// told; modifiers run, each on the pose left by the one before; skin matrices and attachments follow.
// A hidden figure keeps its time and does no more; one whose clip stands still costs next to nothing.
//
//   Rig* rig = add<Rig>(model);
//   rig->clips().play("ual1/Idle");
//   auto* body = rig->add<ModelInstance>(model);
//   rig->bend(body, *model, 0, [body](std::span<const Mat4> bones) { body->set_skin_matrices(0, bones); });
//   rig->attach("RightHand")->add<ModelInstance>(hoe);
#pragma once

#include "engine/animation/clip_player.h"
#include "engine/scene/node3d.h"

#include <span>

// Changes the pose after the clip has written it: foot placement, a head that turns.
class PoseModifier {
public:
    virtual ~PoseModifier() = default;
    virtual void modify(Pose& pose, float delta_s) = 0;
    bool on = true;
};

// Hangs on a bone. Its own transform is the bone's; put what it carries below it.
class BoneAttachment : public Node3D {
public:
    BoneAttachment(int bone, std::string name) : Node3D(std::move(name)), _bone(bone) {}
    int bone() const { return _bone; }

private:
    int _bone;
};

class Rig : public Node3D {
public:
    explicit Rig(ModelPtr model, std::string name = {});
    ~Rig() override;

    const Skeleton& skeleton() const { return _model->skeleton; }
    const ModelPtr& model() const { return _model; }
    Pose& pose() { return _pose; }
    ClipPlayer& clips() { return _clips; }
    // 0.01 for a skeleton in metres, 1 for one in centimetres.
    float units_per_cm() const;

    // --- time ---
    // 0: stands still and costs nothing. 1: every frame. More: whoever set it calls advance() by hand.
    void set_rate(int divider) { _rate = divider < 0 ? 0 : divider; }
    int rate() const { return _rate; }
    void advance(float delta_s);
    void pose_now();  // sets the pose at once, without time passing

    // --- after the clip ---
    Signal<float> posed;  // seconds since the last pose
    template <class T, class... Args> T* add_modifier(Args&&... args) {
        auto made = std::make_unique<T>(std::forward<Args>(args)...);
        T* pointer = made.get();
        _modifiers.push_back(std::move(made));
        return pointer;
    }
    void remove_modifier(PoseModifier* modifier);
    // Bones whose name contains one of these never take their motion from clips.
    void keep_at_rest(std::initializer_list<std::string_view> parts_of_names);

    // --- what follows the bones ---
    // Tells `take` the matrices of a skin whenever the pose has changed while `mesh` is shown: one for each of the
    // skin's bones, from the mesh's space at rest to this node's. The skin may belong to a garment made for another
    // skeleton with the same bone names. False, and nothing bound, when its first bone is not known here.
    // Ends with `mesh`.
    using TakeMatrices = Callback<void(std::span<const Mat4>)>;
    bool bend(Node3D* mesh, const Model& model, int skin, TakeMatrices take);
    // One node for each bone, made when first asked for; nullptr when there is no such bone.
    BoneAttachment* attach(std::string_view bone);

protected:
    void entering() override;
    void left() override;

private:
    friend class RigClock;
    struct Bent {
        Weak<Node3D> mesh;
        std::vector<int> bones;  // of this skeleton
        std::vector<Mat4> to_bone;
        TakeMatrices take;
        uint32_t revision = 0;  // of the pose last told
    };
    void tick(float delta_s);
    void apply(float delta_s);
    void tell_skins();
    void place_attachments();

    ModelPtr _model;
    Pose _pose;
    ClipPlayer _clips;
    std::vector<std::unique_ptr<PoseModifier>> _modifiers;
    std::vector<Bent> _bent;
    std::vector<Weak<BoneAttachment>> _attachments;
    uint32_t _revision = 1, _placed = 0;  // of the pose; of the one the attachments follow
    float _unposed_s = 0;                 // time that passed while nobody saw it
    int _rate = 1;
    bool _behind = true;  // behind: the pose does not show what the clip says now
};
