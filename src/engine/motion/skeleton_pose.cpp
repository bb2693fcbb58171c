#include "engine/motion/skeleton_pose.h"

#include <ranges>

#include "engine/kernel/loop.h"

namespace engine {
namespace {

/// The last key at or before the time; null before the first.
template <class K> const K* LastKey(const std::vector<K>& keys, double time) {
    auto next =
        std::upper_bound(keys.begin(), keys.end(), time + kTimeEpsilon, [](double t, auto& key) { return t < key.at; });
    return next == keys.begin() ? nullptr : &*(next - 1);
}

double ShortestTurn(double degrees) { return std::remainder(degrees, 360); }
Vec2 Lerp(Vec2 from, Vec2 to, double share) { return from + (to - from) * share; }

double TrackValue(const SkeletonData::Track& track, const SkeletonData::Key& key, double time, bool shortestTurns) {
    if (&key == &track.keys.back()) return key.value;
    auto next = *(&key + 1);
    if (shortestTurns && track.channel == SkeletonData::Channel::Turn) {
        const double way = next.value - key.value, shortest = ShortestTurn(way), part = key.To(next, time) - key.value;
        return key.value + (way == 0 ? 0 : part / way * shortest);
    }
    return key.To(next, time);
}

}  // namespace

SkeletonPose::SkeletonPose(std::shared_ptr<const SkeletonData> data) : data_(std::move(data)) { Reset(); }

void SkeletonPose::Reset() {
    bones.clear();
    slots.clear();
    order.clear();
    moves_.clear();
    for (auto& bone : data_->bones)
        bones.push_back({bone.at, bone.scale, bone.shear, bone.turn, {}});
    for (auto& slot : data_->slots) {
        order.push_back(int(slots.size()));
        slots.push_back({slot.color, data_->Find(skin_, int(slots.size()), slot.attachment)});
    }
    UpdateWorld();
}

void SkeletonPose::ApplyAnimation(const SkeletonData::Animation& animation, double time) {
    Reset();
    using C = SkeletonData::Channel;
    for (auto& track : animation.tracks) {
        auto* key = LastKey(track.keys, time);
        if (!key) continue;
        const double value = TrackValue(track, *key, time, animation.shortestTurns);
        const auto target = std::size_t(track.target);
        switch (track.channel) {
        case C::Turn: bones[target].turn += value; break;
        case C::X: bones[target].at.x += value; break;
        case C::Y: bones[target].at.y += value; break;
        case C::ScaleX: bones[target].scale.x *= value; break;
        case C::ScaleY: bones[target].scale.y *= value; break;
        case C::ShearX: bones[target].shear.x += value; break;
        case C::ShearY: bones[target].shear.y += value; break;
        case C::Red: slots[target].color.r = value; break;
        case C::Green: slots[target].color.g = value; break;
        case C::Blue: slots[target].color.b = value; break;
        case C::Alpha: slots[target].color.a = value; break;
        }
    }
    for (auto& [slot, changes] : animation.changes)
        if (auto* change = LastKey(changes, time))
            slots[std::size_t(slot)].attachment = data_->Find(skin_, slot, change->attachment);
    if (auto* change = LastKey(animation.orders, time)) order = change->slots;
    for (auto& bending : animation.bendings | std::views::reverse)  // the last one counts for a slot
        Bend(bending, time);
    UpdateWorld();
}

void SkeletonPose::Bend(const SkeletonData::Bending& bending, double time) {
    auto& slot = slots[std::size_t(bending.slot)];
    auto* key = LastKey(bending.keys, time);
    if (!key || slot.attachment != bending.mesh || moves_.contains(bending.slot)) return;
    auto& moves = moves_[bending.slot] = key->moves;
    if (key != &bending.keys.back()) {
        const auto& next = *(key + 1);
        const double share = key->To({.at = next.at, .value = 1}, time);
        for (std::size_t i = 0; i < moves.size(); ++i)
            moves[i] = Lerp(moves[i], next.moves[i], share);
    }
}

void SkeletonPose::MixFrom(const SkeletonPose& other, double share) {
    for (std::size_t i = 0; i < bones.size(); ++i) {
        Bone& bone = bones[i];
        const Bone& from = other.bones[i];
        bone.at = Lerp(from.at, bone.at, share);
        bone.scale = Lerp(from.scale, bone.scale, share);
        bone.shear = Lerp(from.shear, bone.shear, share);
        bone.turn = from.turn + ShortestTurn(bone.turn - from.turn) * share;
    }
    for (std::size_t i = 0; i < slots.size(); ++i)
        slots[i].color = Color::Mix(other.slots[i].color, slots[i].color, share);
    UpdateWorld();
}

bool SkeletonPose::SetSkin(const std::string& name) {
    for (auto& skin : data_->skins)
        if (skin.name == name) {
            skin_ = &skin;
            return true;
        }
    return false;
}

void SkeletonPose::UpdateWorld() {
    using Inherit = SkeletonData::Inherit;
    const double units = data_->units;
    for (std::size_t i = 0; i < bones.size(); ++i) {
        Bone& bone = bones[i];
        const double x = (bone.turn + bone.shear.x) * M_PI / 180, y = (bone.turn + bone.shear.y) * M_PI / 180;
        const Affine local{std::cos(x) * bone.scale.x,
                           std::sin(x) * bone.scale.x,
                           -std::sin(y) * bone.scale.y,
                           std::cos(y) * bone.scale.y,
                           bone.at.x,
                           bone.at.y};
        const int parent = data_->bones[i].parent;
        Affine above = parent < 0 ? Affine::Scale({units, units}) : bones[std::size_t(parent)].world;
        const Vec2 at = above * bone.at;
        const double wide = std::hypot(above.a, above.b), high = std::hypot(above.c, above.d);
        switch (data_->bones[i].inherit) {
        case Inherit::All: break;
        case Inherit::Position: above = Affine::Scale({units, units}); break;
        case Inherit::NoTurn: above = Affine::Scale({wide, high}); break;
        case Inherit::NoScale:
            if (wide > 0 && high > 0) {
                above.a *= units / wide;
                above.b *= units / wide;
                above.c *= units / high;
                above.d *= units / high;
            }
            break;
        }
        bone.world = above * local;
        bone.world.x = at.x;
        bone.world.y = at.y;
    }
}

std::vector<Vec2> SkeletonPose::Corners(std::size_t slot) const {
    const auto& mesh = *slots[slot].attachment;
    auto moved = moves_.find(int(slot));
    std::vector<Vec2> corners;
    std::size_t hold = 0;
    for (std::size_t end : mesh.ends) {
        Vec2 at;
        for (; hold < end; ++hold) {
            const auto& [bone, place, weight] = mesh.holds[hold];
            at += (bones[std::size_t(bone)].world * (moved == moves_.end() ? place : place + moved->second[hold])) *
                  weight;
        }
        corners.push_back(at);
    }
    return corners;
}

Area SkeletonPose::Bounds() const {
    Vec2 low{1e9, 1e9}, high{-1e9, -1e9};
    auto grow = [&](Vec2 p) {
        low = {std::min(low.x, p.x), std::min(low.y, p.y)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y)};
    };
    for (std::size_t i = 0; i < slots.size(); ++i) {
        auto* shown = slots[i].attachment;
        if (!shown || slots[i].color.a <= 0) continue;
        if (shown->IsMesh()) {
            for (Vec2 corner : Corners(i))
                grow(corner);
            continue;
        }
        const Affine space = bones[std::size_t(data_->slots[i].bone)].world * shown->place;
        const Area& a = shown->area;
        for (Vec2 corner : {Vec2{a.x, a.y}, {a.x, a.Top()}, {a.Right(), a.y}, {a.Right(), a.Top()}})
            grow(space * corner);
    }
    return low.x > high.x ? Area() : Area{low.x, low.y, high.x - low.x, high.y - low.y};
}

}  // namespace engine
