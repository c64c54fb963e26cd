// Who keeps the touch controls' arrangement: a node that also is this and has joined the group `touch_controls`.
#pragma once

#include <string>
#include <string_view>

class ArrangesThumbs {
public:
    virtual ~ArrangesThumbs() = default;
    virtual std::string preset_id() const = 0;  // "right", "left", "compact"
    virtual void apply_preset(std::string_view id, bool save) = 0;
    virtual void start_layout_edit() = 0;
    virtual bool edits_layout() const = 0;
};
