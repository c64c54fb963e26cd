// FoldBox: children side by side, or below each other on a small screen that is too narrow for that. For the columns of a
// window, which a phone shows one after the other.
#pragma once

#include "engine/gui/containers.h"

class FoldBox : public RowBox {
public:
    explicit FoldBox(float gap = 4, std::string name = {}) : RowBox(gap, std::move(name)) {}

protected:
    float content_width() const override;
    float content_height(float width) const override;
    void arrange(const Rect& room) override;

private:
    bool folds(float width) const;
};
