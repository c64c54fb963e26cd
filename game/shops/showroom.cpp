/*
 * Shows one vehicle model on a preview stage between two arrow buttons. The arrows just emit
 * `stepped` with -1 or 1; the model changes when show() is called with another vehicle or paint.
 */
#include "game/shops/showroom.h"

#include "game/ui_kit/preview_stage.h"
#include "game/ui_kit/uit.h"
#include "game/ui_kit/widgets.h"
#include "game/vehicles/farm_vehicle.h"

VehicleShowroom::VehicleShowroom() : RowBox(UIT::px(10), "Showroom") {
    const auto add_arrow = [this](const char* sign, int by) {
        Button* arrow = add_button(*this, Text::plain(sign), ButtonLook::secondary, [this, by] { stepped(by); });
        arrow->set_name(by < 0 ? "Previous" : "Next");
        arrow->set_focusable(false);
        arrow->set_min_size({UIT::px(44), UIT::px(44)});
        arrow->set_align(Align::center, Align::center);
    };
    add_arrow("‹", -1);
    _stage = add<PreviewStage>(IVec2(720, 560));
    _stage->set_grow(1, 1);
    add_arrow("›", 1);
}

void VehicleShowroom::show(Id vehicle, const std::string& paint) {
    if (vehicle == _vehicle && paint == _paint) return;
    _vehicle = vehicle;
    _paint = paint;
    auto model = std::make_unique<FarmVehicle>(FarmVehicle::Use::display, "Vehicle");
    // If setup fails, clear() also resets _vehicle, so a later call for the same vehicle tries
    // again and does not stop at the comparison above.
    if (!model->setup(vehicle, paint)) return clear();
    model->put_at(Vec3(0), 0, 0.0f);
    _stage->show(std::move(model));
}

void VehicleShowroom::clear() {
    _vehicle = {};
    _stage->clear();
}
