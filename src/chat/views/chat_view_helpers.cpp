/*
 * Small helpers that chat views share: they place nodes, shorten and localise text, derive colours
 * from strings and animate message rows. Both row animations begin with Settle, so a new one
 * starts from rest and not from wherever the last one had got to.
 */
#include "chat/views/chat_view_helpers.h"

#include "engine/device/texts.h"
#include "engine/kernel/paragraph.h"
#include "engine/kernel/utf8.h"
#include "engine/motion/tween.h"

namespace chat {

using namespace engine;

// The position is that of the pivot, measured from the parent's upper left corner with y growing
// upwards. Corner (10, 20) and size (100, 40) with a centred pivot give (60, -40).
void PlaceAt(Node& node, Vec2 corner, Vec2 size) {
    Rect& rect = node.rect;
    rect.anchorMin = rect.anchorMax = {0, 1};
    rect.sizeDelta = size;
    rect.position = {corner.x + size.x * rect.pivot.x, -corner.y - size.y * (1 - rect.pivot.y)};
}

std::string ChatText::Excerpt(const std::string& text) {
    constexpr int kMoreThanFits = 120;
    return std::string(utf8::Cut(SingleParagraph(text), kMoreThanFits));
}

std::string ChatText::LocalDigits(const std::string& text) {
    return Texts::Locale() == "fa" ? utf8::PersianDigits(text) : text;
}

void ClanPresenceDot::Apply(Graphic& dot, std::optional<bool> online) {
    dot.GetNode().SetActive(online.has_value());
    if (online) dot.color = *online ? OnlineColor : OfflineColor;
}

// Hashes the string's UTF-16 units into a hue, with fixed saturation and value. "a" gives 17 * 31
// + 97 = 624, hue 264, and so about (0.61, 0.48, 0.82).
Color ChatDeterministicColor::FromString(std::string_view value) {
    constexpr double kSaturation = 0.42, kValue = 0.82;
    if (value.empty()) value = "chat";
    std::uint32_t hash = 17;
    for (std::size_t at = 0; at < value.size();) {
        char32_t unit = utf8::Read(value, at);
        if (unit > 0xFFFF) {  // two UTF-16 units
            hash = hash * 31 + 0xD800 + ((unit - 0x10000) >> 10);
            unit = 0xDC00 + (unit & 0x3FF);
        }
        hash = hash * 31 + unit;
    }
    // The signed remainder lies between -359 and 359. Taking abs after it, not before, avoids
    // overflow for the lowest integer.
    const double sector = std::abs(std::int32_t(hash) % 360) / 60.0;
    auto channel = [&](double shift) {
        const double k = std::fmod(shift + sector, 6);
        return kValue * (1 - kSaturation * std::clamp(std::min(k, 4 - k), 0.0, 1.0));
    };
    return {channel(5), channel(3), channel(1), 1};
}

void ChatMessageMotion::Arrive(Node& row, bool isMine, int order) {
    constexpr int kLastStaggered = 8;
    // Has to come first, as it resets the alpha, pivot and scale that are set below.
    Settle(row);
    auto& group = row.FindOrAdd<CanvasGroup>();
    group.alpha = 0;
    row.rect.pivot = {isMine ? 1.0 : 0.0, 0};
    row.rect.scale = {0.55, 0.55};
    Sequence(row)
        .AppendWait(std::min(order, kLastStaggered) * Stagger)
        .Append(Tween::Scale(row, {1, 1}, 0.38).SetEase(Ease::OutBack, 2.4))
        .Join(Tween::Fade(group, 1, 0.12).SetEase(Ease::OutQuad))
        .Append(Tween::PunchScale(row, {0.03, -0.05}, 0.18, 4, 0.5))
        .SetRealTime();
}

void ChatMessageMotion::Tick(Node& row) {
    Settle(row);
    Tween::PunchScale(row, {0.04, 0.04}, 0.16, 5, 0.5).SetRealTime();
}

void ChatMessageMotion::Settle(Node& row) {
    // Comes before the resets, since a running tween would overwrite them.
    Tween::Kill(row, true);
    row.rect.scale = {1, 1};
    row.rect.pivot = {0.5, 0.5};
    if (auto* group = row.Find<CanvasGroup>()) group->alpha = 1;
}

}  // namespace chat
