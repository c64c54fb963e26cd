/*
 * Follows one finger through its pointer events and draws a circle with a picture from the state
 * that results. The state changes in set_down alone, which returns early when nothing changes, so
 * pressed goes out once for each change. A picture is looked up when it is set but loaded only
 * when it is drawn.
 */
#include "game/touch/touch_button.h"

#include "engine/gui/painter.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "game/ui_kit/uit.h"

constexpr float INNER_MARGIN = 0.14f;

TouchButton::TouchButton(std::string name, const Color& ground) : Control(std::move(name)), _ground(ground) {
    set_pointer_mode(PointerMode::take);
}

void TouchButton::set_icon(const char* file_name) {
    const std::string path = std::string(ICONS) + file_name;
    if (!packaged().exists(path)) return;
    _icon_path = path;
    _icon = nullptr;
    redraw();
}

void TouchButton::set_down(bool down) {
    if (_down == down) return;
    _down = down;
    redraw();
    pressed.emit(down);
}

bool TouchButton::on_pointer(const PointerEvent& event) {
    using Kind = PointerEvent::Kind;
    if (event.kind == Kind::wheel) return false;
    if (event.kind == Kind::press) {
        // While one finger holds the button, a second press is swallowed and leaves _finger as it
        // was.
        if (_down || (event.finger < 0 && event.button != MouseButton::left)) return true;
        _finger = event.finger;
        // A move inside keeps the hold; a move outside or the finger's release ends it.
        set_down(true);
    } else if (event.finger == _finger && (event.kind != Kind::move || !event.inside)) {
        set_down(false);
    }
    return true;
}

void TouchButton::draw(Painter& painter) {
    const Vec2 size = own_size();
    StyleBox box{.fill = _down ? _ground.lerp(UIT::white(_ground.a), 0.1f) : _ground,
                 .border = UIT::white(_down ? 0.4f : 0.18f),
                 .border_width = 2,
                 .radius = size.x,
                 .shadow = UIT::black(0.3f),
                 .shadow_size = 5,
                 .shadow_offset = {0, 2}};
    painter.box(box, {0, 0, size.x, size.y});
    // A width of 100 gives a margin of 14 and a picture 72 wide.
    const float margin = size.x * INNER_MARGIN;
    if (!_icon && !_icon_path.empty()) _icon = load<Image>(_icon_path);  // whoever has keys never sees them
    if (_icon) painter.image(_icon, {margin, margin, size.x - 2 * margin, size.y - 2 * margin});
}
