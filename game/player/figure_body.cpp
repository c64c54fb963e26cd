/*
 * Builds a person's body from models and dresses it with skin, hair, garments and colours.
 * FigureBody::make picks the body model, with spares if it is missing, and the constructor ties
 * the mesh to the bones. dress then works in a fixed order: garments are made at first use, kept,
 * and shown or hidden, and what covers the body is collected on the way, because the body's own
 * clothes depend on it. A garment comes from a model, for gloves from the body's own hands, or
 * else from round shapes on the bones. The draw settings come last, so that they also reach meshes
 * that were just made.
 */
#include "game/player/figure_body.h"

#include "base/log.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "game/player/own_clothes.h"
#include "rules/appearance.h"

#include <algorithm>
#include <unordered_map>

namespace {

using ClothingCatalog::GearDef;

constexpr const char* MALE_BODY = "assets/models/player/human_male_1.glb";
constexpr const char* FEMALE_BODY = "assets/models/player/velmora_base/bodies/Superhero_Female_FullBody_3.glb";
constexpr const char* SPARE_FEMALE = "assets/models/player/woman_farm.glb";
constexpr const char* SPARE_BODY = "assets/models/player/men_farm.glb";

ModelPtr model_if_any(const std::string& path) {
    if (!packaged().exists(path)) return nullptr;
    ModelPtr model = load<Model>(path);
    // A model that is only a stand_in counts as missing, so the callers go on to their next
    // choice.
    return model->stand_in ? nullptr : model;
}

ModelPtr body_model(Gender gender) {
    if (ModelPtr body = model_if_any(gender == Gender::female ? FEMALE_BODY : MALE_BODY)) return body;
    log_warning("[PlayerVisual] Velmora body missing — fallback farm");
    if (gender == Gender::female) {
        if (ModelPtr body = model_if_any(SPARE_FEMALE)) return body;
        log_warning("[PlayerVisual] woman_farm.glb no disponible — fallback masculino");
    }
    // The last choice is loaded without asking whether it is packaged, so the caller gets whatever
    // load makes of it.
    return load<Model>(SPARE_BODY);
}

// Beside each hair lies what a hat leaves to be seen of it.
std::string under_hat(std::string path) { return path.insert(path.rfind('.'), "_hat"); }

ModelPtr hair_model(Id style, Gender gender, bool hat) {
    for (Id wanted : {style, Id{}}) {  // the second is the usual one
        const char* path = AppearanceCatalog::hair_path(wanted, gender);
        // Under a hat "a.glb" is looked for as "a_hat.glb". If a style has none, the usual hair's
        // hat version is tried, not the full hair of that style.
        if (ModelPtr hair = model_if_any(hat ? under_hat(path) : path)) return hair;
    }
    return nullptr;
}

const char* model_path(const GearDef& def, Gender gender) {
    // An empty model_female means that both genders share one model.
    return gender == Gender::female && *def.model_female ? def.model_female : def.model;
}

// A garment without a model of its own is cut like the one that everybody has, in its own colour.
const char* cut_of(const GearDef& def, Gender gender) {
    const auto usable = [](const char* path) { return *path && packaged().exists(path); };
    if (const char* own = model_path(def, gender); usable(own)) return own;
    // A man without a model gets no borrowed cut. The empty path tells piece_of that there is no
    // model to make.
    if (gender == Gender::male) return "";
    for (const GearDef& starter : ClothingCatalog::all())
        if (starter.slot == def.slot && ClothingCatalog::is_free_default(starter.gear.id) && usable(model_path(starter, gender)))
            return model_path(starter, gender);
    return "";
}

bool hair_like(const Material& material) { return material.name.find("Hair") != std::string::npos; }

constexpr Color WHITE{1, 1, 1, 1};

Material plain(const Color& color, float roughness) {
    Material m;
    m.color = color;
    m.roughness = roughness;
    return m;
}

// One material for all, and the colour as a tint: so a whole crowd's shirts are drawn in one call.
Material colorless() { return plain(WHITE, 0.88f); }

// For Rig::bend: the mesh follows the bones.
Rig::TakeMatrices follow(ModelInstance* mesh, int skin) {
    return [mesh, skin](std::span<const Mat4> bones) { mesh->set_skin_matrices(skin, bones); };
}

// What is small on a figure is seen only from near.
DrawSettings small_thing(float far_m) {
    DrawSettings settings;
    settings.casts_shadow = false;
    settings.far_m = far_m;
    return settings;
}

}  // namespace

void load_wardrobe() {
    // The handles are kept for the whole run, and a list with something in it marks the work as
    // begun. If nothing was packaged it stays empty, and the next call looks again.
    static std::vector<Loading<Model>> models;
    if (!models.empty()) return;
    const auto later = [](const std::string& path) {
        if (!path.empty() && packaged().exists(path)) models.push_back(load_later<Model>(path));
    };
    for (const char* body : {MALE_BODY, FEMALE_BODY}) later(body);
    // Both genders are loaded ahead, whichever enters first, since the list is filled only once.
    for (Gender gender : {Gender::male, Gender::female}) {
        for (const GearDef& def : ClothingCatalog::all()) later(model_path(def, gender));
        for (const AppearanceCatalog::Field& field : AppearanceCatalog::fields())
            if (field.member == &Appearance::hair_id)
                for (const auto& hair : field.choices) {
                    const char* path = AppearanceCatalog::hair_path(hair.id, gender);
                    later(path);
                    later(under_hat(path));
                }
    }
}

std::unique_ptr<FigureBody> FigureBody::make(Gender gender) { return std::make_unique<FigureBody>(body_model(gender), gender); }

FigureBody::FigureBody(ModelPtr model, Gender gender) : Rig(std::move(model), "Model"), _gender(gender) {
    const ModelPtr& body = Rig::model();
    // Hands hold what they hold, whatever the arms do.
    keep_at_rest({"Hand", "Thumb", "Index", "Middle", "Ring", "Little", "hand_", "thumb_", "index_", "middle_", "ring_", "pinky_"});
    _skin = add<ModelInstance>(body, "Body");
    // A model may have several skins, and each needs its own binding, because the matrices are
    // handed over skin by skin.
    for (int skin = 0; skin < static_cast<int>(body->skins.size()); ++skin) bend(_skin, *body, skin, follow(_skin, skin));
    // part gives a negative number when the model has no such part, and the settings then stay as
    // they are.
    if (const int eyes = _skin->part("Eyes"); eyes >= 0) _skin->set_settings(small_thing(30), eyes);
    if (const int brows = _skin->part("Brows"); brows >= 0) _skin->set_settings(small_thing(14), brows);
    if (body->skeleton.bones.empty()) log_warning("[PlayerVisual] %s has no skeleton: clothes will not be attached", body->path.c_str());
}

void FigureBody::dress(const EquippedGear& gear, const Appearance& look) {
    color_skin(look);
    // The helmet is passed along because it changes which hair model is used, not only whether
    // hair is seen.
    put_on_hair(look.hair_id, static_cast<bool>(gear.helmet));
    std::vector<std::string> covers;
    for (const ClothingCatalog::SlotFit& slot : ClothingCatalog::slots()) {
        const Id worn = gear.*slot.worn;
        const GearDef* def = ClothingCatalog::get_def(worn);
        // Used only within this turn of the loop, since piece_of may add to _pieces for the next
        // slot.
        const Piece* on = def ? &piece_of(*def) : nullptr;
        if (on && on->fitted) covers.push_back(std::string("_") + slot.name);  // a round stand-in covers nothing
        // Shows the worn piece and hides the others of the slot. With an empty slot on is null, so
        // all of them are hidden.
        for (const Piece& piece : _pieces)
            if (piece.slot == slot.slot)
                for (ModelInstance* mesh : piece.meshes) mesh->set_visible(&piece == on);
        if (on && slot.slot == GearSlot::shirt) color_cloth(*on, look.shirt_tint);
        if (on && slot.slot == GearSlot::pants) color_cloth(*on, look.pants_tint);
    }
    // Stands after put_on_hair, as newly made hair has no colour of its own yet.
    color_hair(look);
    // Must wait for the end of the loop: before that, covers lacks the later slots, and clothes
    // would show through what is worn over them.
    dress_own(look, covers);
    set_drawing();
}

void FigureBody::give_way_with(const Node3D& whole, const Box3& box) {
    _whole = &whole;
    _whole_box = box;
    set_drawing();
}

void FigureBody::set_drawing() {
    // _dyed is null until somebody wants a dyed part, so own is tested in the loop's condition.
    for (ModelInstance* own : {_skin, _dyed})
        for (int i = 0; own && i < own->part_count(); ++i) set_drawing(own, i);
    for (const Piece& piece : _pieces)
        for (ModelInstance* mesh : piece.meshes)
            for (int i = 0; i < mesh->part_count(); ++i) set_drawing(mesh, i);
    if (_hair) set_drawing(_hair, ModelInstance::ALL);
}

// What everybody has is a part of the body that names the slots of what covers it: "hide_when_shirt_or_pants_bib".
void FigureBody::dress_own(const Appearance& look, const std::vector<std::string>& covers) {
    // Gives an empty id when the part cannot be dyed or the look asks for "none", so the answer
    // also serves as yes or no.
    const auto dye = [&](const std::string& part) {
        Id Appearance::*const tint = dye_of(part);
        return tint && look.*tint != id("none") ? look.*tint : Id{};
    };
    // One hit is enough to hide a part: with "_pants" among the covers,
    // "hide_when_shirt_or_pants_bib" is no longer bare.
    const auto bare = [&](const std::string& part) {
        return std::none_of(covers.begin(), covers.end(), [&](const std::string& slot) { return part.find(slot) != part.npos; });
    };
    const std::vector<ModelPart>& parts = model()->parts;
    // The second, bleached mesh is made when a bare part first wants a dye, and kept from then on.
    // Figures in undyed clothes do without it.
    if (!_dyed && std::any_of(parts.begin(), parts.end(), [&](const ModelPart& part) { return dye(part.name) && bare(part.name); })) {
        _dyed = add<ModelInstance>(bleached_clothes(*model()), "Dyed");
        for (int skin = 0; skin < static_cast<int>(model()->skins.size()); ++skin) bend(_dyed, *model(), skin, follow(_dyed, skin));
    }
    for (int i = 0; i < _skin->part_count(); ++i) {
        const std::string& name = parts[static_cast<size_t>(i)].name;
        if (!name.starts_with("hide_when_")) continue;
        // Looked up by name, so the bleached model may number its parts in another way.
        const int other = _dyed ? _dyed->part(name) : -1;
        const Id tint = other < 0 ? Id{} : dye(name);
        // A bare part is seen either here or in the dyed mesh, not in both, or the two would lie
        // in the same place. A covered one is seen in neither.
        _skin->show_part(i, bare(name) && !tint);
        if (other < 0) continue;
        _dyed->show_part(other, bare(name) && tint);
        _dyed->set_tint(AppearanceCatalog::cloth_tint(tint), other);
    }
}

void FigureBody::set_drawing(ModelInstance* mesh, int part) const {
    // For hair the part is ALL, which is below 0. The settings of part 0 are then read and written
    // back for the whole mesh.
    DrawSettings settings = mesh->settings(std::max(part, 0));
    const DrawSettings before = settings;
    // Hair or a hat is small, but seen as long as the one who wears it: his own parts count as large as he is.
    const bool own = part >= 0 && mesh->model()->parts[static_cast<size_t>(part)].skin >= 0;
    // With a detail of 1, a shirt that follows the bones gets 1 and a hat that hangs on the head
    // gets 140.
    settings.detail = _detail * (own ? 1.0f : 140.0f);
    settings.gives_way = _whole != nullptr;
    if (_whole) mesh->give_way_with(*_whole, _whole_box);
    // Written only when something changed, as this runs over each part at every dressing.
    if (settings != before) mesh->set_settings(settings, part);
}

// --- skin and hair ---

void FigureBody::color_skin(const Appearance& look) {
    // Only men have a painted face. An empty path leaves the texture alone, and the skin's colour
    // is set either way.
    const char* face = _gender == Gender::female ? "" : AppearanceCatalog::face_path(look.face);
    for (int i = 0; i < _skin->part_count(); ++i) {
        const ModelPart& part = model()->parts[i];
        if (!part.mesh || !(part.name == "Body" || part.name.starts_with("Face") || part.name.starts_with("hide_when_"))) continue;
        _skin->set_tint(AppearanceCatalog::skin_color(look.skin), i);
        // The picture needs texture coordinates and a packaged file, and is not set a second time
        // when it is already on.
        if (!*face || part.mesh->uvs.empty() || _skin->material(i).texture == face || !packaged().exists(face)) continue;
        // Works on a copy of the present material, so all but the texture stays as it was.
        Material with_face = _skin->material(i);
        with_face.texture = face;
        _skin->set_override(i, with_face);
    }
}

void FigureBody::put_on_hair(Id style, bool hat) {
    // The hat is part of the comparison, because the same style has another model below it.
    if (_hair && _hair_style == style && _below_hat == hat) return;
    if (_hair) _hair->free();
    _hair = nullptr;
    _hair_style = style;
    _below_hat = hat;
    const ModelPtr model = hair_model(style, _gender, hat);
    // Without a model or a head bone he stays bald. The style is already noted, but as _hair is
    // null the next dressing tries again.
    BoneAttachment* head = model ? attach("Head") : nullptr;
    if (!head) return;
    _hair = head->add<ModelInstance>(model, "Hair");
    Material material = colorless();
    if (const char* detail = AppearanceCatalog::hair_detail_tex(style); *detail && packaged().exists(detail)) material.texture = detail;
    _hair->set_override(ModelInstance::ALL, material);
    // Hair is modelled around the resting head, in the body's space.
    const Mat4 rest = pose().rest_global(head->bone());
    // If the resting head is turned by R and stands at t, a point p of the hair is put at the
    // inverse of R applied to p - t. The resting bone then brings it back to p. The catalog's
    // offset is added after that, so it runs along the bone's axes.
    const Quat turn = glm::inverse(turn_of(rest));
    _hair->set_transform({turn * -Vec3(rest[3]) + AppearanceCatalog::hair_offset(style, _gender), turn, Vec3(1)});
}

void FigureBody::color_hair(const Appearance& look) {
    const Color color = AppearanceCatalog::hair_color(look.hair_color);
    if (_hair) _hair->set_tint(color);
    // Brows are a little darker than the hair: a channel of 0.8 becomes 0.68.
    const Color brows = color * 0.85f;
    for (int i = 0; i < _skin->part_count(); ++i) {
        const MeshPtr& shape = model()->parts[i].mesh;
        for (int s = 0; shape && s < static_cast<int>(shape->surfaces.size()); ++s) {
            const Material& now = _skin->material(i, s);
            if (!hair_like(now) || now.color == brows) continue;
            Material colored = plain(brows, 0.9f);
            // The name must go along, as hair_like finds the surface by it. Without it the next
            // change of hair colour would pass the brows by.
            colored.name = now.name;
            _skin->set_surface_override(i, s, colored);
        }
    }
}

// --- clothes ---

FigureBody::Piece& FigureBody::piece_of(const GearDef& def) {
    // Each garment is made once for a body. Taking it off hides it, and putting it on again costs
    // no new meshes.
    for (Piece& piece : _pieces)
        if (piece.gear == def.gear.id) return piece;
    Piece& piece = _pieces.emplace_back(Piece{def.gear.id, def.slot, {}});
    // A model comes first, then gloves made from the hands, then round shapes. For a man without a
    // model the piece stays empty, and the body's own clothes are still seen.
    if (const char* path = cut_of(def, _gender); *path) make_model_piece(piece, def, path);
    else if (_gender != Gender::male && !(def.slot == GearSlot::gloves && make_gloves(piece, def))) make_stand_ins(piece, def);
    return piece;
}

BoneAttachment* FigureBody::hang_on(std::string_view bone) {
    // The catalog names a second bone for skeletons that call it otherwise. The result can still
    // be null, and the callers test for that.
    BoneAttachment* found = attach(bone);
    return found ? found : attach(ClothingCatalog::bone_fallback(bone));
}

void FigureBody::make_model_piece(Piece& piece, const GearDef& def, const char* path) {
    const ModelPtr model = load<Model>(path);
    const ModelPart* largest = model->stand_in ? nullptr : model->largest_part();
    // Leaves a piece without meshes and with fitted unset, so it covers nothing and the body's own
    // part stays visible.
    if (!largest) return;
    const int part = static_cast<int>(largest - model->parts.data());
    auto made = std::make_unique<ModelInstance>(model, def.gear.text);
    // The bare pointer stays good after made is moved, because the instance then belongs to the
    // tree.
    ModelInstance* mesh = made.get();
    for (int i = 0; i < mesh->part_count(); ++i)
        if (i != part) mesh->show_part(i, false);

    // Cloth with a skin moves with the wearer's bones. If it has none, or bend refuses it, it is
    // hung stiffly on a bone instead.
    if (largest->skin >= 0 && bend(mesh, *model, largest->skin, follow(mesh, largest->skin))) {
        add_child(std::move(made));
    } else {
        // The slot's number is the index, so the order of slots() must match that of GearSlot.
        const ClothingCatalog::SlotFit& fit = ClothingCatalog::slots()[static_cast<size_t>(def.slot)];
        BoneAttachment* bone = nullptr;
        for (size_t i = 0; i < fit.bones.size() && !bone; ++i) bone = hang_on(fit.bones[i]);
        // No bone was found: made is destroyed here with its mesh, so nothing may have been noted
        // in the piece before.
        if (!bone) return;
        const float cm = units_per_cm(), height = largest->mesh->bounds.size().y;
        // The part's place in its own file must not count, as the slot's fit alone says where it
        // sits on the bone.
        mesh->set_part_transform(part, {});
        // Scales the model to the slot's height. With a fit of 20 cm, 0.01 units per cm and a
        // model 0.4 high, the factor is 0.5, times the stretch. An almost flat model keeps its
        // size, which avoids a division by zero.
        mesh->set_transform({fit.offset * cm, {1, 0, 0, 0}, height > 0.001f ? fit.stretch * (fit.height * cm / height) : Vec3(1)});
        bone->add_child(std::move(made));
    }
    if (!def.keep_material) mesh->set_surface_override(part, 0, plain(def.color, 0.88f));
    if (*def.albedo && packaged().exists(def.albedo)) {
        Material other = mesh->material(part);
        other.texture = def.albedo;
        // The model's own image is taken out, so that the garment's albedo is the only picture
        // left in the material.
        other.image = nullptr;
        mesh->set_surface_override(part, 0, other);
    }
    piece.fitted = true;
    const Material& material = mesh->material(part);
    // Read after the overrides, since they decide whether a picture is left. color_cloth goes by
    // it when it chooses a tint.
    piece.textured = material.image || !material.texture.empty();
    piece.meshes.push_back(mesh);
}

// The hands of a body, a little thicker than they are. nullptr when it has none.
static ModelPtr hands_of(const Model& body) {
    constexpr float THICKER = 0.012f;  // of a figure's height
    std::vector<bool> of_hand(body.skeleton.bones.size());
    for (size_t i = 0; i < of_hand.size(); ++i) {
        const Bone& bone = body.skeleton.bones[i];
        // A finger counts through its parent, and so on to the tip. This works in one pass only if
        // parents stand before their children in the list.
        of_hand[i] = bone.name.find("Hand") != std::string::npos || (bone.parent >= 0 && of_hand[static_cast<size_t>(bone.parent)]);
    }
    auto gloves = std::make_shared<Model>();
    // Skeleton and skins are copied unchanged, so the joint numbers in the copied corners still
    // mean the same bones.
    gloves->skeleton = body.skeleton;
    gloves->skins = body.skins;
    for (const ModelPart& part : body.parts) {
        if (!part.mesh || part.skin < 0 || part.mesh->joints.empty() || part.name != "Body") continue;
        const MeshData& from = *part.mesh;
        const std::vector<int>& bones = body.skins[static_cast<size_t>(part.skin)].bones;
        MeshData hands;
        // For each old corner its number in the new mesh, or -1 while it has not been taken over.
        std::vector<int> place(from.positions.size(), -1);
        auto in_hand = [&](uint32_t corner) {
            float share = 0;
            // Four joint numbers of 8 bits are packed into one value: 0x0705 gives joint 5 at i =
            // 0 and joint 7 at i = 1.
            for (int i = 0; i < 4; ++i)
                if (const size_t joint = from.joints[corner] >> (8 * i) & 255;
                    joint < bones.size() && of_hand[static_cast<size_t>(bones[joint])])
                    share += from.weights[corner][i];
            // A corner at the wrist belongs to the hand when more than half its weight does: 0.6
            // is in, 0.5 is out.
            return share > 0.5f;
        };
        for (size_t i = 0; i + 2 < from.indices.size(); i += 3) {
            const uint32_t* corners = &from.indices[i];
            // A triangle needs all three corners in the hand, so none reaches from the glove into
            // the forearm.
            if (!in_hand(corners[0]) || !in_hand(corners[1]) || !in_hand(corners[2])) continue;
            for (int c = 0; c < 3; ++c) {
                const uint32_t old = corners[c];
                // A shared corner is copied once: triangles 10, 11, 12 and 12, 11, 13 become 0, 1,
                // 2 and 2, 1, 3.
                if (place[old] < 0) {
                    place[old] = static_cast<int>(hands.positions.size());
                    // Pushed out along the normal, or glove and skin would lie in one place. For a
                    // part 1.8 high that is about 0.022.
                    hands.positions.push_back(from.positions[old] + from.normals[old] * (from.bounds.size().y * THICKER));
                    hands.normals.push_back(from.normals[old]);
                    hands.joints.push_back(from.joints[old]);
                    hands.weights.push_back(from.weights[old]);
                }
                hands.indices.push_back(static_cast<uint32_t>(place[old]));
            }
        }
        if (hands.indices.empty()) continue;
        hands.finish();
        ModelPart made;
        made.name = "Gloves";
        made.transform = part.transform;
        made.skin = part.skin;
        made.mesh = std::make_shared<MeshData>(std::move(hands));
        gloves->parts.push_back(std::move(made));
        // The first part that has hands ends the search, so the result has one part, and
        // make_gloves may rely on parts[0].
        return gloves;
    }
    return nullptr;
}

// No model has gloves: the wearer's own hands get their colour.
bool FigureBody::make_gloves(Piece& piece, const GearDef& def) {
    static std::unordered_map<std::string, ModelPtr> known;
    // Kept by the body's path for all figures. A body without hands is remembered too, as nullptr,
    // and not searched again.
    const auto [hands, fresh] = known.try_emplace(model()->path);
    if (fresh) hands->second = hands_of(*model());
    const ModelPtr& gloves = hands->second;
    if (!gloves) return false;
    auto made = std::make_unique<ModelInstance>(gloves, def.gear.text);
    ModelInstance* mesh = made.get();
    // On failure nothing has been added to the piece yet, so piece_of can go on to the round
    // shapes.
    if (!bend(mesh, *gloves, gloves->parts[0].skin, follow(mesh, gloves->parts[0].skin))) return false;
    add_child(std::move(made));
    mesh->set_override(0, plain(def.color, 0.88f));
    // fitted stays unset: the glove lies over the hand and hides no part of the body.
    piece.meshes.push_back(mesh);
    return true;
}

static const ModelPtr& round_thing() {
    // All round shapes share this one model, and the colour comes with each instance's material.
    static const ModelPtr one = [] {
        auto model = std::make_shared<Model>(*model_of(std::make_shared<MeshData>(sphere_mesh(0.5f))));
        model->parts[0].coarser = {std::make_shared<MeshData>(sphere_mesh(0.5f, 8, 4))};
        return model;
    }();
    return one;
}

void FigureBody::make_stand_ins(Piece& piece, const GearDef& def) {
    const ClothingCatalog::SlotFit& fit = ClothingCatalog::slots()[static_cast<size_t>(def.slot)];
    const float cm = units_per_cm();
    for (const char* name : fit.bones) {
        BoneAttachment* bone = hang_on(name);
        // A bone that the skeleton lacks is left out, and the others still get their shape.
        if (!bone) continue;
        auto* round = bone->add<ModelInstance>(round_thing(), def.gear.text);
        round->set_override(0, plain(def.color, 0.88f));
        // A hand's bone begins at the wrist, and all of the hand goes in.
        const bool mitten = def.slot == GearSlot::gloves;
        const Vec3 middle = fit.offset + Vec3(0, mitten ? fit.height * 0.4f : 0, 0);
        // Brings the box to the slot's height and keeps its proportions. A box of 2, 4, 2 with a
        // fit of 20 cm at 0.01 units per cm becomes 0.1, 0.2, 0.1, and a mitten is 1.3 times that.
        // The box's y must not be 0.
        round->set_transform({middle * cm, {1, 0, 0, 0}, def.box * (fit.height * cm / def.box.y * (mitten ? 1.3f : 1))});
        piece.meshes.push_back(round);
    }
}

void FigureBody::color_cloth(const Piece& piece, Id tint) {
    // The piece was made from a known garment, so its definition is found and can be dereferenced.
    const GearDef& def = *ClothingCatalog::get_def(piece.gear);
    // An empty tint and "none" both mean that the garment keeps its own colour.
    const bool own = tint == id("none") || !tint;
    for (ModelInstance* mesh : piece.meshes) {
        // Its own colour is in the tint, and must not be in the material as well.
        if (const Material* all = mesh->whole_override(0); !piece.textured && !(all && all->color == WHITE))
            mesh->set_override(ModelInstance::ALL, colorless());
        // Undyed plain cloth takes the garment's colour. Cloth with a picture goes to cloth_tint
        // even when undyed, as def.color would be laid over the picture.
        mesh->set_tint(own && !piece.textured ? def.color : AppearanceCatalog::cloth_tint(tint));
    }
}
