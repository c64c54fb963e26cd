// CanvasRaster: draws the interface without any GPU, into an Image. For tests and pictures of windows; slow and plain.
//
//   CanvasRaster screen;
//   Gui* gui = tree.add_service<Gui>(screen);
//   ...
//   Image picture = screen.draw(gui->draw(), 1280, 720, Color::hex(0x5d9443));
#pragma once

#include "engine/canvas/canvas.h"

#include <string>
#include <unordered_map>

class CanvasRaster : public CanvasTextures {
public:
    TextureId create(int width, int height, bool alpha_only, bool smooth = true) override;
    void write(TextureId texture, int x, int y, int width, int height, const void* pixels) override;
    void destroy(TextureId texture) override { _textures.erase(texture); }
    size_t texture_count() const { return _textures.size(); }

    Image draw(const std::vector<const CanvasList*>& lists, int width, int height, const Color& ground = {0, 0, 0}) const;

private:
    struct Texture {
        int width, height;
        bool alpha_only, smooth;
        std::vector<uint8_t> pixels;
    };
    void triangle(Image& to, const CanvasVertex* const corners[3], const CanvasBatch& batch, const Texture* texture) const;
    static Color sample(const Texture& texture, float u, float v);

    std::unordered_map<TextureId, Texture> _textures;
    TextureId _last = 0;
};

bool write_png(const Image& image, const std::string& path);
