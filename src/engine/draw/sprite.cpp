/*
 * Finds pictures by name, keeps them in memory within a limit, and draws them stretched with
 * borders that keep their size. Sprite::Named answers from the Known map or else decodes on the
 * spot, while PreparePictures has other threads decode ahead. Those threads hand their textures
 * over under a lock, and KeepPreparedPictures later moves them into the map. The map and the
 * `asked` counter have no lock, so Named and PreparePictures must be called on one thread.
 * DrawSprite cuts the picture into up to nine pieces, which PaintPart scales or copies onto the
 * surface.
 */
#include "engine/draw/sprite.h"

#include <cairo.h>

#include <atomic>
#include <mutex>
#include <thread>

#include "engine/draw/effects.h"
#include "engine/draw/prepared_pictures.h"
#include "engine/draw/rows.h"
#include "engine/kernel/background_work.h"
#include "engine/kernel/log.h"
#include "engine/kernel/resources.h"

namespace engine {
namespace {

/// What is shown where art is missing: a faint disc.
Sprite Placeholder() {
    static const auto texture = [] {
        constexpr int kSize = 64;
        std::vector<std::uint32_t> pixels;
        for (int y = 0; y < kSize; ++y)
            for (int x = 0; x < kSize; ++x)
                pixels.push_back(std::hypot(x - 31.5, y - 31.5) < 30 ? 0x806B5FA8 : 0);
        return Texture::FromPixels(kSize, kSize, std::move(pixels));
    }();
    return Sprite::Of(texture);
}

std::shared_ptr<const Texture> LoadArt(const std::string& name) {
    for (auto* ending : {".png", ".webp", ".jpg"})
        if (const std::string file = "art/" + name + ending; !Resources::Find(file).empty())
            return Texture::Decode(Resources::Text(file))->FitToScreen();
    throw std::runtime_error("there is no such picture; the lists are in look/art");
}

/// Art that was asked for or prepared.
struct KnownPicture {
    Sprite sprite;
    std::uint64_t asked = 0;  // as the counter was then
    bool prepared = false;    // and not asked for since
    std::size_t Bytes() const { return sprite.texture->Bytes(); }
    // The map itself holds one reference, so a second means that the texture is in use elsewhere.
    // A placeholder's texture is also held by its static, so its entry is never forgotten.
    bool Shown() const { return sprite.texture.use_count() > 1; }
};
std::uint64_t asked = 0;  // how often pictures were asked for
std::unordered_map<std::string, KnownPicture>& Known() {
    static std::unordered_map<std::string, KnownPicture> known;
    return known;
}

/// Forgets pictures that nothing shows, those of long ago first, until the rest fits into the limit. What was prepared
/// will be shown soon, and so has more room.
void ForgetOldPictures() {
    const std::size_t shrunk = Texture::IsScreenSmall() ? 4 : 1;  // as many stay there as elsewhere
    const std::size_t mostUnused = (20 << 20) / shrunk, mostPrepared = (32 << 20) / shrunk;  // bytes
    std::size_t bytes = 0;
    std::vector<std::tuple<bool, std::uint64_t, std::string>> unused;
    for (auto& [name, picture] : Known()) {
        if (picture.Shown()) continue;
        bytes += picture.Bytes();
        unused.emplace_back(picture.prepared, picture.asked, name);
    }
    if (bytes <= mostUnused) return;
    // Pictures asked for sort before prepared ones, and lower counts come first. With 12 MB asked
    // for and 25 MB prepared, and the full limits, the 12 go; the 25 left are within the 32 for
    // prepared ones and stay.
    std::ranges::sort(unused);
    for (auto& [prepared, asked, name] : unused) {
        if (bytes <= (prepared ? mostPrepared : mostUnused)) break;
        // Taking the node out keeps the picture alive until its bytes are subtracted.
        const auto old = Known().extract(name);
        bytes -= old.mapped().Bytes();
    }
}

/// Decodes pictures on other threads.
class PreparedPictures {
public:
    using Textures = std::unordered_map<std::string, std::shared_ptr<const Texture>>;

    static PreparedPictures& Get() {
        static PreparedPictures pictures;
        return pictures;
    }
    void Load(std::vector<std::string> names) {
        {
            std::lock_guard guard(lock_);
            // Drops names that are being decoded or wait to be taken, and also repeats within the
            // list.
            std::erase_if(names, [this](auto& name) { return !begun_.insert(name).second; });
        }
        if (names.empty()) return;
        if (atWork_ == 0) threads_.clear();  // they have ended
        // Counted before the thread starts, so that AreReady can't say yes too early.
        ++atWork_;
        threads_.emplace_back([this, names = std::move(names), mark = BackgroundWork()](std::stop_token stop) {
            // The deleter runs whichever way the thread's function ends, even for a null pointer,
            // so the count also goes down after an early stop.
            const std::shared_ptr<void> end(nullptr, [this](void*) { --atWork_; });
            for (auto& name : names) {
                if (stop.stop_requested()) return;
                try {
                    // Decoding happens outside the lock, so that Take doesn't have to wait for it.
                    auto texture = LoadArt(name);
                    std::lock_guard guard(lock_);
                    textures_.emplace(name, std::move(texture));
                } catch (const std::exception&) {  // Named tries again, and reports it
                    std::lock_guard guard(lock_);
                    begun_.erase(name);
                }
            }
        });
    }
    bool AreReady() const { return atWork_ == 0; }
    /// What was decoded since the last call.
    Textures Take() {
        std::lock_guard guard(lock_);
        for (auto& [name, texture] : textures_)
            begun_.erase(name);
        return std::exchange(textures_, {});
    }

private:
    std::mutex lock_;
    std::set<std::string> begun_;  // and not yet taken
    Textures textures_;
    std::atomic<int> atWork_ = 0;
    std::vector<std::jthread> threads_;  // they end before the rest of this
};

void KeepPreparedPictures() {
    for (auto& [name, texture] : PreparedPictures::Get().Take()) {
        auto [known, first] = Known().try_emplace(name);
        // Named may have decoded the picture itself meanwhile; then its entry stays and this
        // texture is dropped.
        if (!first) continue;
        known->second = {.sprite = Sprite::Of(std::move(texture)), .asked = ++asked, .prepared = true};
        known->second.sprite.name = name;
    }
}

/// Paints a part of the pixels in memory, from their upper left corner, over an area. Beyond its edges it repeats its
/// last pixels.
void PaintPart(cairo_t* cairo, const Texture& texture, int x, int y, int width, int height, const Area& area) {
    const std::uint32_t* pixels = texture.Pixels() + std::ptrdiff_t(y) * texture.Columns() + x;
    cairo_matrix_t space;
    cairo_get_matrix(cairo, &space);
    const bool upright = space.xy == 0 && space.yx == 0 && space.xx > 0 && space.yy > 0;
    const Area onSurface{space.x0 + area.x * space.xx, space.y0 + area.y * space.yy, area.w * space.xx,
                         area.h * space.yy};
    // A picture that falls pixel on pixel needs no scaling: ten columns drawn 5 units wide at a
    // scale of 2, from a whole pixel on, are simply painted by Cairo.
    const bool oneToOne =
        onSurface == Area{std::round(onSurface.x), std::round(onSurface.y), double(width), double(height)};
    if (upright && !oneToOne) return PaintScaled(cairo, pixels, width, height, texture.Columns(), onSurface);

    auto* surface =
        cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(const_cast<std::uint32_t*>(pixels)),
                                            CAIRO_FORMAT_ARGB32, width, height, texture.Columns() * 4);
    cairo_save(cairo);
    // The path is laid down before the matrix changes, so it keeps the area's own units, while the
    // source is scaled from picture pixels to the area.
    cairo_rectangle(cairo, area.x, area.y, area.w, area.h);
    cairo_translate(cairo, area.x, area.y);
    cairo_scale(cairo, area.w / width, area.h / height);
    cairo_set_source_surface(cairo, surface, 0, 0);
    // Without this, the outermost pixels would be mixed with the clear surroundings.
    cairo_pattern_set_extend(cairo_get_source(cairo), CAIRO_EXTEND_PAD);
    cairo_pattern_set_filter(cairo_get_source(cairo), CAIRO_FILTER_GOOD);
    cairo_fill(cairo);
    cairo_restore(cairo);
    cairo_surface_destroy(surface);
}

}  // namespace

Vec2 Sprite::Size() const {
    if (!texture) return {};
    Vec2 pixels = part.w > 0 && part.h > 0 ? part.Size() : Vec2{double(texture->Width()), double(texture->Height())};
    return pixels * (1 / pixelsPerUnit);
}

Sprite Sprite::Named(const std::string& name) {
    // This must come before try_emplace, since the entry made there would keep a prepared texture
    // from being taken in.
    if (!Known().contains(name)) KeepPreparedPictures();
    auto [found, first] = Known().try_emplace(name);
    found->second.asked = ++asked;
    found->second.prepared = false;
    if (!first) return found->second.sprite;
    Sprite sprite;
    try {
        sprite = Of(LoadArt(name));
    } catch (...) {
        LogException(("Sprite '" + name + "'").c_str());
        sprite = Placeholder();
    }
    sprite.name = name;
    found->second.sprite = sprite;
    // `sprite` still holds a reference, so the new picture counts as shown and isn't dropped here.
    ForgetOldPictures();
    return sprite;
}

void PreparePictures(const std::vector<std::string>& names) {
    KeepPreparedPictures();
    ForgetOldPictures();
    std::vector<std::string> missing;
    for (auto& name : names) {
        if (name.empty()) continue;
        if (const auto known = Known().find(name); known == Known().end()) {
            missing.push_back(name);
        } else {
            known->second.asked = ++asked;
            // A picture that is known already counts as prepared again, which gives it the larger
            // limit until Named asks for it.
            known->second.prepared = true;
        }
    }
    if (!missing.empty()) PreparedPictures::Get().Load(std::move(missing));
}

// Also true if nothing was asked for or if decoding failed. What was decoded enters the map only
// at the next PreparePictures, or when Named meets an unknown name.
bool ArePicturesPrepared() { return PreparedPictures::Get().AreReady(); }

void DrawSprite(cairo_t* cairo, const Sprite& sprite, double width, double height) {
    const Texture& texture = *sprite.texture;
    // The part in whole pixels of those in memory, y down
    const double keptX = double(texture.Columns()) / texture.Width(), keptY = double(texture.Rows()) / texture.Height();
    const auto column = [&](double x) { return int(std::lround(x * keptX)); };
    // The part is measured from the bottom, but rows from the top. With height 100, half the rows
    // kept and a part from 20 to 50, rows 25 to 39 are shown.
    const auto rowAt = [&](double y) { return int(std::lround((texture.Height() - y) * keptY)); };
    bool whole = !(sprite.part.w > 0 && sprite.part.h > 0);
    int x0 = whole ? 0 : std::clamp(column(sprite.part.x), 0, texture.Columns() - 1);
    int x1 = whole ? texture.Columns() : std::clamp(column(sprite.part.Right()), x0 + 1, texture.Columns());
    int y0 = whole ? 0 : std::clamp(rowAt(sprite.part.Top()), 0, texture.Rows() - 1);
    int y1 = whole ? texture.Rows() : std::clamp(rowAt(sprite.part.y), y0 + 1, texture.Rows());

    // Three strips each way: two borders that keep their size, unless both don't fit, and the middle between them
    struct Strip {
        int from, size;
        double to, length;
    };
    auto strips = [&](int from, int end, double kept, double first, double last, double length) {
        int a = std::clamp(int(std::lround(first * kept)), 0, end - from),
            b = std::clamp(int(std::lround(last * kept)), 0, end - from - a);
        // With borders of 40 pixels, half of them kept, 1 pixel per unit and a length of 60, both
        // want 40 units; fit is 0.75, so each gets 30 and the middle nothing. The tiny bound
        // avoids dividing by zero without borders.
        double shownA = a / kept / sprite.pixelsPerUnit, shownB = b / kept / sprite.pixelsPerUnit,
               fit = std::min(1., length / std::max(shownA + shownB, 1e-9));
        shownA *= fit;
        shownB *= fit;
        return std::array<Strip, 3>{{{from, a, 0, shownA},
                                     {from + a, end - from - a - b, shownA, length - shownA - shownB},
                                     {end - b, b, length - shownB, shownB}}};
    };
    auto columns = strips(x0, x1, keptX, sprite.left, sprite.right, width),
         rows = strips(y0, y1, keptY, sprite.top, sprite.bottom, height);
    // No seams between the strips.
    cairo_set_antialias(cairo, sprite.Sliced() ? CAIRO_ANTIALIAS_NONE : CAIRO_ANTIALIAS_DEFAULT);
    for (auto& row : rows)
        for (auto& column : columns) {
            // Strips without pixels or length must be skipped, as PaintPart divides by the pixel
            // counts. The negated tests also catch a NaN.
            if (row.size == 0 || column.size == 0 || !(row.length > 0) || !(column.length > 0)) continue;
            PaintPart(cairo, texture, column.from, row.from, column.size, row.size,
                      {column.to, row.to, column.length, row.length});
        }
}

}  // namespace engine
