#include "engine/motion/skeleton_graphic.h"

#include <cairo.h>

#include "engine/draw/pixels.h"

namespace engine {
namespace {

// In square layout units. A figure from outside may lay thousands of large pictures over each other.
constexpr double kScreen = 1080 * 1920;
constexpr double kMostDrawn = 16 * kScreen;
constexpr double kTrianglePrice = 10'000;  // however small it is
constexpr double kPixelPrice = 0.25;       // of the picture, all of which is read however small it is drawn

double Magnification(const Affine& space) { return std::abs(space.a * space.d - space.b * space.c); }

/// Of all triangles together, however they overlap.
double FilledArea(const std::vector<Vec2>& corners, const std::vector<std::size_t>& triangles) {
    double area = 0;
    for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) {
        const Vec2 a = corners[triangles[i]], b = corners[triangles[i + 1]] - a, c = corners[triangles[i + 2]] - a;
        area += std::abs(b.x * c.y - b.y * c.x) / 2;
    }
    return area;
}

/// With about as many pixels as are drawn of it, so that plain sampling leaves its edges smooth. `share` of the texture
/// fills so many pixels.
const Texture& FitToDrawing(const Texture& whole, double share, double pixels) {
    constexpr double kMostReduced = 1.5;  // in each direction
    const Texture* texture = &whole;
    while (std::min(texture->Columns(), texture->Rows()) > 1 &&
           share * texture->Columns() * texture->Rows() > pixels * kMostReduced * kMostReduced)
        texture = &texture->Halved();
    return *texture;
}

}  // namespace

const TypeOf<SkeletonGraphic> SkeletonGraphic::type{
    "Engine.SkeletonGraphic",
    {Base<Graphic>(), Field("skeleton", &SkeletonGraphic::data_), Field("animation", &SkeletonGraphic::first_),
     Field("loop", &SkeletonGraphic::loop_), Field("time_scale", &SkeletonGraphic::time_scale),
     Field("frozen", &SkeletonGraphic::frozen), Field("real_time", &SkeletonGraphic::real_time),
     Field("mix", &SkeletonGraphic::mix), Field("material", &SkeletonGraphic::material)}};

void SkeletonGraphic::SetData(std::shared_ptr<const SkeletonData> data, const std::string& animation, bool loop) {
    data_ = std::move(data);
    first_ = animation;
    loop_ = loop;
    pose_.reset();
    held_.clear();
    Stop();
    Pose();
}

SkeletonPose* SkeletonGraphic::Pose() {
    if (pose_) return &*pose_;
    if (!data_ || !data_->CanBuild()) return nullptr;
    pose_.emplace(data_);
    clock_ = Clock();
    stale_ = true;
    if (!first_.empty()) Play(first_, loop_);
    return &*pose_;
}

bool SkeletonGraphic::Play(const std::string& animation, bool loop) {
    auto* found = Pose() ? data_->Find(animation) : nullptr;
    if (!found) return false;
    queue_.clear();
    StartTrack({found, loop});
    return true;
}

void SkeletonGraphic::StartTrack(Track track) {
    mixing_ = 0;
    if (track_) {
        auto set = mixes_.find({track_->animation->name, track.animation->name});
        mixing_ = set == mixes_.end() ? mix : set->second;
        if (mixing_ > 0) {
            UpdatePose();
            before_ = pose_;
        }
    }
    mixed_ = 0;
    track_ = track;
    ++playCount_;
    stale_ = true;
}

bool SkeletonGraphic::Queue(const std::string& animation, bool loop, double delay) {
    if (!track_) return Play(animation, loop);
    auto* found = data_->Find(animation);
    if (!found) return false;
    auto& last = queue_.empty() ? *track_ : queue_.back();
    last.at = delay > 0 ? delay : last.animation->seconds;
    queue_.push_back({found, loop});
    return true;
}

void SkeletonGraphic::Stop() {
    track_.reset();
    before_.reset();
    queue_.clear();
    ++playCount_;
}

void SkeletonGraphic::SetToSetupPose() {
    if (!Pose()) return;
    before_.reset();
    pose_->Reset();
    stale_ = track_.has_value();
}

void SkeletonGraphic::SetTime(double seconds) {
    if (track_) track_->time = std::max(0.0, seconds);
    stale_ = true;
}

void SkeletonGraphic::SetTexture(std::size_t page, std::shared_ptr<const Texture> texture) {
    if (texture)
        textures_[page] = std::move(texture);
    else
        textures_.erase(page);
}

bool SkeletonGraphic::SetSkin(const std::string& name) {
    if (!Pose() || !pose_->SetSkin(name)) return false;
    SetToSetupPose();
    return true;
}

namespace {
std::optional<std::size_t> FindBone(const SkeletonData& data, const std::string& name) {
    for (std::size_t i = 0; i < data.bones.size(); ++i)
        if (data.bones[i].name == name) return i;
    return std::nullopt;
}
}  // namespace

std::optional<Vec2> SkeletonGraphic::BoneAt(const std::string& name) {
    auto bone = Pose() ? FindBone(*data_, name) : std::nullopt;
    if (!bone) return std::nullopt;
    UpdatePose();
    return GetNode().rect.ToWorld() * (pose_->bones[*bone].world * Vec2{} + offset);
}

bool SkeletonGraphic::MoveBone(const std::string& name, Vec2 world) {
    auto bone = Pose() ? FindBone(*data_, name) : std::nullopt;
    if (!bone) return false;
    held_[*bone] = GetNode().rect.FromWorld(world) - offset;
    stale_ = true;
    return true;
}

void SkeletonGraphic::UpdatePose() {
    if (!Pose() || !std::exchange(stale_, false)) return;
    if (track_) {
        const double length = track_->animation->seconds;
        const double time =
            track_->loop && length > 0 ? std::fmod(track_->time, length) : std::min(track_->time, length);
        pose_->ApplyAnimation(*track_->animation, time);
        if (before_) pose_->MixFrom(*before_, mixed_ / mixing_);
    }
    for (auto& [bone, at] : held_) {
        const int parent = data_->bones[bone].parent;
        const Affine above =
            parent < 0 ? Affine::Scale({data_->units, data_->units}) : pose_->bones[std::size_t(parent)].world;
        pose_->bones[bone].at = above.Inverse() * at;
        pose_->UpdateWorld();
    }
}

Area SkeletonGraphic::DrawnBounds() {
    if (!Pose()) return {};
    UpdatePose();
    const Area box = pose_->Bounds();
    return {box.x + offset.x, box.y + offset.y, box.w, box.h};
}

Area SkeletonGraphic::AnimationBounds(const std::string& animation) {
    auto* found = Pose() ? data_->Find(animation) : nullptr;
    Area all;
    if (!found) return all;
    SkeletonPose sample = *pose_;
    constexpr std::size_t kMostTracks = 200'000;  // of all steps together, so that no frame waits for it
    const int mostSteps = std::clamp(int(kMostTracks / (found->tracks.size() + 1)), 1, 90);
    const int steps = std::clamp(int(std::ceil(found->seconds * 30)), 1, mostSteps);
    for (int i = 0; i <= steps; ++i) {
        sample.ApplyAnimation(*found, found->seconds * i / steps);
        const Area box = sample.Bounds();
        if (!(box.w > 0 && box.h > 0)) continue;
        if (all.w == 0) all = box;
        const double x = std::min(all.x, box.x), y = std::min(all.y, box.y);
        all = {x, y, std::max(all.Right(), box.Right()) - x, std::max(all.Top(), box.Top()) - y};
    }
    return all;
}

void SkeletonGraphic::AfterFrame(double) {
    const double passed = Clock() - std::exchange(clock_, Clock());
    if (!Pose()) return;
    if (!frozen && track_ && time_scale > 0 && passed > 0) Advance(passed * time_scale);
    if (!stale_) return;
    UpdatePose();
    updated.Raise();
}

void SkeletonGraphic::Advance(double seconds) {
    const double length = track_->animation->seconds, from = track_->time, to = from + seconds;
    if (!track_->loop && from > 0 && from >= length && queue_.empty() && !before_) return;  // stands at its end
    stale_ = true;
    if (before_) mixed_ += seconds;
    if (mixed_ >= mixing_) before_.reset();
    track_->time = to;
    const Track shown = *track_;
    if (!queue_.empty() && to >= track_->at - kTimeEpsilon) {
        Track next = queue_.front();
        queue_.erase(queue_.begin());
        next.time = std::max(0.0, to - track_->at);
        StartTrack(next);
    }
    RaiseEvents(shown, from, to);
}

void SkeletonGraphic::RaiseEvents(const Track& track, double from, double to) {
    const double length = track.animation->seconds;
    const int turn = playCount_;
    const auto name = track.animation->name;
    auto notices = track.animation->notices;  // a listener may put another figure in place
    const bool loops = track.loop && length > 0;
    const int first = loops ? int(from / length) : 0,
              last = loops ? std::min(int((to + kTimeEpsilon) / length), first + 8) : 0;
    for (int round = first; round <= last; ++round) {  // after a long pause not all of them
        for (auto& notice : notices) {
            const double at = round * length + notice.at;
            if (at > to + kTimeEpsilon || (at <= from + kTimeEpsilon && !(at == 0 && from == 0))) continue;
            event.Raise(notice.name);
            if (turn != playCount_) return;
        }
        const double end = (round + 1) * length;
        if (end > to + kTimeEpsilon || (end <= from + kTimeEpsilon && !(end == 0 && from == 0))) continue;
        ended.Raise(name);
        if (turn != playCount_) return;
    }
}

void SkeletonGraphic::Draw(Painter& painter) {
    if (!Pose()) return;
    UpdatePose();
    const double magnification = Magnification(GetNode().rect.ToWorld());
    double left = kMostDrawn;
    for (int slot : pose_->order) {
        auto& [slotColor, shown] = pose_->slots[std::size_t(slot)];
        if (!shown) continue;
        const Color tint = color * material.value_or(Material()).tint * slotColor * shown->color;
        if (tint.a <= 0) continue;
        if (shown->IsMesh()) {
            DrawMesh(painter, std::size_t(slot), tint, magnification, left);
            continue;
        }
        const Affine place = pose_->bones[std::size_t(data_->slots[std::size_t(slot)].bone)].world * shown->place;
        const Vec2 picture = shown->sprite.Size();
        left -= std::min(kScreen, shown->area.w * shown->area.h * Magnification(place) * magnification) +
                kPixelPrice * picture.x * picture.y;
        if (left < 0) return;
        Sprite sprite = shown->sprite;
        if (auto other = textures_.find(shown->page); other != textures_.end()) {
            const Texture& own = *shown->sprite.texture;
            sprite.texture = other->second;
            const double x = double(sprite.texture->Width()) / own.Width(),
                         y = double(sprite.texture->Height()) / own.Height();
            sprite.part = {sprite.part.x * x, sprite.part.y * y, sprite.part.w * x, sprite.part.h * y};
        }
        painter.Save();
        painter.Transform(Affine::Move(offset) * place);
        painter.Picture(sprite, shown->area, {.tint = tint, .moves = true});
        painter.Restore();
    }
}

/// Each triangle takes its part of the texture, a little beyond its edges so that no gap shows.
void SkeletonGraphic::DrawMesh(Painter& painter, std::size_t slot, Color tint, double magnification, double& left) {
    const auto& mesh = *pose_->slots[slot].attachment;
    auto corners = pose_->Corners(slot);
    Vec2 low = corners.front(), high = low;
    for (Vec2& corner : corners) {
        corner += offset;
        low = {std::min(low.x, corner.x), std::min(low.y, corner.y)};
        high = {std::max(high.x, corner.x), std::max(high.y, corner.y)};
    }
    // All of its box is drawn, also what lies off the screen.
    const double filled = FilledArea(corners, mesh.triangles);
    const double price = ((high.x - low.x) * (high.y - low.y) + filled) * magnification +
                         kTrianglePrice * double(mesh.triangles.size() / 3);
    if (!(price <= left)) return;
    left -= price;

    auto other = textures_.find(mesh.page);
    const Texture& whole = other == textures_.end() ? *mesh.sprite.texture : *other->second;
    const Texture& texture =
        FitToDrawing(whole, FilledArea(mesh.texels, mesh.triangles), filled * Magnification(painter.Space()));
    const Vec2 size{double(texture.Columns()), double(texture.Rows())};
    painter.Direct({low.x, low.y, high.x - low.x, high.y - low.y}, [&](cairo_t* cairo) {
        auto* surface = cairo_image_surface_create_for_data(
            reinterpret_cast<unsigned char*>(const_cast<std::uint32_t*>(texture.Pixels())), CAIRO_FORMAT_ARGB32,
            texture.Columns(), texture.Rows(), texture.Columns() * 4);
        cairo_set_antialias(cairo, CAIRO_ANTIALIAS_NONE);
        cairo_set_operator(cairo, CAIRO_OPERATOR_SOURCE);
        for (std::size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
            Vec2 at[3], texel[3];
            for (std::size_t k = 0; k < 3; ++k) {
                const std::size_t corner = mesh.triangles[i + k];
                at[k] = {corners[corner].x - low.x, high.y - corners[corner].y};
                texel[k] = mesh.texels[corner] * size;
            }
            auto frame = [](const Vec2* p) {
                return Affine{p[1].x - p[0].x, p[1].y - p[0].y, p[2].x - p[0].x, p[2].y - p[0].y, p[0].x, p[0].y};
            };
            const Affine back = frame(texel) * frame(at).Inverse();
            if (back.a * back.d == back.b * back.c) continue;  // seen from its edge
            const Vec2 middle = (at[0] + at[1] + at[2]) * (1 / 3.0);
            for (Vec2 p : at) {
                const Vec2 out = p - middle;
                const Vec2 beyond = p + out * (0.7 / std::max(out.Length(), 0.7));
                cairo_line_to(cairo, beyond.x, beyond.y);
            }
            const cairo_matrix_t matrix{back.a, back.b, back.c, back.d, back.x, back.y};
            cairo_set_source_surface(cairo, surface, 0, 0);
            cairo_pattern_set_matrix(cairo_get_source(cairo), &matrix);
            cairo_pattern_set_filter(cairo_get_source(cairo), CAIRO_FILTER_BILINEAR);
            cairo_fill(cairo);
        }
        cairo_surface_destroy(surface);
        if (tint == kWhite) return;
        auto* drawn = cairo_get_target(cairo);
        cairo_surface_flush(drawn);
        auto* row = cairo_image_surface_get_data(drawn);
        const Pixel factor = ToPixel(tint);
        for (int y = 0; y < cairo_image_surface_get_height(drawn); ++y, row += cairo_image_surface_get_stride(drawn))
            for (int x = 0; x < cairo_image_surface_get_width(drawn); ++x) {
                Pixel& pixel = reinterpret_cast<Pixel*>(row)[x];
                pixel = Multiply(pixel, factor);
            }
        cairo_surface_mark_dirty(drawn);
    });
}

}  // namespace engine
