/*
 * Shows a picture of the finished product above a craft station once it is ready. follow() takes
 * product and ready time from the record, and frame() compares that time with the clock a few
 * times a second. Nothing here collects the product or changes the record.
 */
#include "base/time.h"
#include "engine/render/signs.h"
#include "game/buildings/building_part.h"
#include "game/common/session_service.h"
#include "game/ui_kit/icon_catalog.h"

namespace {

constexpr float LOOK_EVERY_S = 0.35f, ABOVE_M = 1.85f;

// Yarn and scarf without a picture of their own borrow the one of wool; for other products the
// path stays empty.
std::string picture_of(Id product) {
    const std::string own = IconCatalog::item_png_path(product.text());
    const bool woollen = product == id("product_yarn") || product == id("craft_scarf");
    return own.empty() && woollen ? IconCatalog::item_png_path("product_wool") : own;
}

// What a craft station has made floats above it until somebody fetches it.
class CraftSign : public BuildingPart {
public:
    CraftSign() : BuildingPart("CraftReadyMarker") { set_position({0, ABOVE_M, 0}); }
    void follow(const Building& now) override;

private:
    void frame(float delta_s) override;

    Id _product;
    int64_t _ready_at = 0;
    float _wait = 0;
    // Stays nullptr until a product with a picture comes along.
    Sprite3D* _picture = nullptr;
};

void CraftSign::follow(const Building& now) {
    const bool works = now.craft_out_id && now.craft_out_qty > 0 && now.craft_ready_at > 0;
    if (works && now.craft_out_id != _product) {
        _product = now.craft_out_id;
        const std::string picture = picture_of(_product);
        if (!_picture && !picture.empty()) _picture = add<Sprite3D>("", 0.004f);
        if (_picture) _picture->set_texture(picture);
    }
    _ready_at = works ? now.craft_ready_at : 0;
    // With no wait left, the next frame looks at the clock at once instead of after LOOK_EVERY_S.
    _wait = 0;
    set_visible(false);
    run_frames(works);
}

void CraftSign::frame(float delta_s) {
    if ((_wait -= delta_s) > 0) return;
    _wait = LOOK_EVERY_S;
    const GameNet* net = game_net_if_any(this);
    // Ready times are measured against the server's clock; the local one serves only where there
    // is no session.
    const double now = net ? net->server_time() : unix_time();
    set_visible(now >= static_cast<double>(_ready_at));
}

}  // namespace

void add_craft_sign(FarmBuilding& building) {
    if (building.def().craft_station != CraftStation::none) building.add<CraftSign>()->follow(building.record());
}
