// FigureBody: the bones of a person with skin, hair and clothes on them. Pieces that were worn once stay on it,
// hidden, so that changing back costs nothing; no file is read while the game runs (see load_wardrobe).
#pragma once

#include "engine/animation/rig.h"
#include "engine/render/model_instance.h"
#include "records/looks.h"
#include "rules/clothes.h"

class FigureBody : public Rig {
public:
    static std::unique_ptr<FigureBody> make(Gender gender);  // as good as the files allow; never nullptr

    FigureBody(ModelPtr model, Gender gender);
    void dress(const EquippedGear& gear, const Appearance& look);
    ModelInstance* skin() const { return _skin; }        // the body itself, as its part "Body"
    void set_detail(float detail) { _detail = detail; }  // how finely it is drawn from the next dressing on; 1 as others
    void give_way_with(const Node3D& whole, const Box3& box);

private:
    struct Piece {
        Id gear;
        GearSlot slot;
        std::vector<ModelInstance*> meshes;
        bool fitted = false;    // made for the body, not a round thing that stands for it
        bool textured = false;  // a tint lies over its own colours
    };
    void color_skin(const Appearance& look);
    void color_hair(const Appearance& look);
    void color_cloth(const Piece& piece, Id tint);
    void dress_own(const Appearance& look, const std::vector<std::string>& covers);
    void set_drawing();
    void set_drawing(ModelInstance* mesh, int part) const;
    void put_on_hair(Id style, bool hat);
    Piece& piece_of(const ClothingCatalog::GearDef& def);
    void make_model_piece(Piece& piece, const ClothingCatalog::GearDef& def, const char* path);
    bool make_gloves(Piece& piece, const ClothingCatalog::GearDef& def);
    void make_stand_ins(Piece& piece, const ClothingCatalog::GearDef& def);
    BoneAttachment* hang_on(std::string_view bone);

    Gender _gender;
    ModelInstance* _skin = nullptr;
    ModelInstance* _hair = nullptr;
    ModelInstance* _dyed = nullptr;  // the clothes that everybody has, once one of them has another colour
    Id _hair_style;
    bool _below_hat = false;
    std::vector<Piece> _pieces;
    float _detail = 1;
    const Node3D* _whole = nullptr;  // with which it gives way before the view; nullptr: it never does
    Box3 _whole_box;
};

// Begins to load what people may wear, in the background. Once is enough for the whole run.
void load_wardrobe();
