/*
 * Feeds pictures to PicturePages on top of a fake texture backend that keeps a map of written
 * pixels in place of the pixels. The packing is then judged by that map: overlaps, writes past an
 * edge, and the share of a page that is filled. A second test follows one picture whose pixels are
 * dropped from memory and must come back when it is asked for in another size.
 */
#include "engine/gui/picture_pages.h"

#include "base/random.h"
#include "engine/resources/load.h"

#include <gtest/gtest.h>

#include <map>

namespace {

struct Sheets : CanvasTextures {
    struct Sheet {
        int width, height;
        std::vector<bool> used;
    };
    std::map<TextureId, Sheet> all;
    int twice = 0, outside = 0;

    TextureId create(int width, int height, bool, bool) override {
        const TextureId id = static_cast<TextureId>(all.size() + 1);
        all[id] = {width, height, std::vector<bool>(size_t(width) * height)};
        return id;
    }
    void write(TextureId id, int x, int y, int width, int height, const void*) override {
        Sheet& sheet = all.at(id);
        if (x < 0 || y < 0 || x + width > sheet.width || y + height > sheet.height) {
            ++outside;
            return;
        }
        for (int v = y; v < y + height; ++v)
            for (int u = x; u < x + width; ++u) {
                // The old mark is added before the new one is set, so a pixel counts each time it
                // is written again.
                twice += sheet.used[size_t(v) * sheet.width + u];
                sheet.used[size_t(v) * sheet.width + u] = true;
            }
    }
    void destroy(TextureId) override {}
};

}  // namespace

// Letters of every size between icons: none lies on another, and a full page has few gaps.
TEST(PicturePages, PacksPicturesOfAllSizesSideBySide) {
    Sheets sheets;
    PicturePages pages(sheets);
    Random random(7);
    std::vector<ImagePtr> kept;
    // It stops once a third sheet exists, which gives the first one time to fill up. Ids start at
    // 1, so that is the sheet looked at below.
    while (sheets.all.size() < 3) {
        const bool icon = random.chance(0.05f);
        const int width = 4 + static_cast<int>(random.range(0, icon ? 200 : 16)),
                  height = 4 + static_cast<int>(random.range(0, icon ? 200 : 16));
        kept.push_back(std::make_shared<Image>(Image{width, height, std::vector<uint8_t>(size_t(width) * height * 4, 255)}));
        pages.image(kept.back(), Vec2(width, height));
    }
    EXPECT_EQ(sheets.twice, 0);
    EXPECT_EQ(sheets.outside, 0);
    const std::vector<bool>& full = sheets.all.at(1).used;
    EXPECT_GT(std::count(full.begin(), full.end(), true), static_cast<std::ptrdiff_t>(full.size() * 7 / 10));
}

TEST(PicturePages, WhatIsShownAgainInAnotherSizeHasItsPixelsBack) {
    Sheets sheets;
    PicturePages pages(sheets);
    const ImagePtr star = load<Image>("assets/ui/icons/hud/star.png");
    // A copy, since the loaded image itself is emptied further down.
    const std::vector<uint8_t> before = star->rgba;
    pages.image(star, Vec2(16));
    for (int i = 0; i < 100; ++i) pages.forget_unused();
    EXPECT_TRUE(star->rgba.empty());
    pages.image(star, Vec2(star->width, star->height));
    EXPECT_EQ(star->rgba, before);
}
