#pragma once
#include <mutex>

#include "engine/draw/color.h"

namespace engine {

/// An immutable picture in memory, at most 8192 pixels wide and high.
class Texture : public std::enable_shared_from_this<Texture> {
public:
    /// From the bytes of a PNG, JPEG, GIF (its first frame) or WebP file; throws with the reason for anything else.
    static std::shared_ptr<const Texture> Decode(std::string_view bytes);
    /// From premultiplied ARGB pixels, row by row from the top.
    static std::shared_ptr<const Texture> FromPixels(int width, int height, std::vector<std::uint32_t> pixels);
    /// Itself, or on a small screen a copy that takes a quarter of the memory: its size stays, but it keeps one pixel
    /// for every four. Small pictures stay as they are.
    std::shared_ptr<const Texture> FitToScreen() const;
    /// Such a copy for what is drawn smaller, made when it is first asked for.
    const Texture& Halved() const;
    /// Tells the largest size that the window may get. Pictures are fitted to that.
    static void SetLargestScreen(double width, double height);
    static bool IsScreenSmall();

    int Width() const { return width_; }  // in its own pixels, in which sprites tell their parts and borders
    int Height() const { return height_; }
    /// The pixels in memory, `Columns()` in each of `Rows()`.
    const std::uint32_t* Pixels() const { return pixels_.data(); }
    int Columns() const { return columns_; }
    int Rows() const { return int(pixels_.size()) / columns_; }
    std::size_t Bytes() const { return pixels_.size() * sizeof(std::uint32_t); }
    std::uint64_t Id() const { return id_; }  // unique
    std::string Png() const;                  // as the bytes of a PNG file

private:
    Texture(int width, int height, int columns, std::vector<std::uint32_t> pixels);
    std::shared_ptr<const Texture> Halve() const;

    int width_, height_, columns_;
    std::vector<std::uint32_t> pixels_;
    std::uint64_t id_;
    mutable std::once_flag isHalved_;
    mutable std::shared_ptr<const Texture> half_;
};

/// A part of a texture, as an image shows it. Empty when there is nothing to show.
struct Sprite {
    std::string name;
    std::shared_ptr<const Texture> texture;
    Area part;                                        // in pixels from the lower left; all of the texture when empty
    Vec2 pivot{0.5, 0.5};                             // as shares of its size
    double left = 0, bottom = 0, right = 0, top = 0;  // nine-slice borders in pixels
    double pixelsPerUnit = 1;
    explicit operator bool() const { return bool(texture); }
    Vec2 Size() const;  // native size in layout units
    bool Sliced() const { return left + bottom + right + top > 0; }
    bool operator==(const Sprite& o) const { return texture == o.texture && part == o.part; }

    /// The game's art by name: "coin" is art/coin.png (or WebP, JPEG), generated from the lists in look/art or shipped
    /// as a file. Cached. A missing or broken one is logged once and gives a placeholder.
    static Sprite Named(const std::string& name);
    static Sprite Of(std::shared_ptr<const Texture> texture) { return {.name = {}, .texture = std::move(texture)}; }
};

inline void Read(const Json& from, Sprite& to, Node&) {
    to = from.String().empty() ? Sprite() : Sprite::Named(from.String());
}

}  // namespace engine
