/*
 * Reads the text of an atlas into pages and regions and maps points of a whole picture to pixels
 * of its page. Parse goes line by line: the first line after a gap names a page, later lines
 * without a colon name regions, and lines with a colon describe the newest page or region. Sizes
 * are checked and filled in only after the last line, because members may come in any order.
 * OnPage relies on that, and on a turn that AtlasTurn has limited to four values.
 */
#include "engine/motion/atlas.h"

#include <charconv>

#include "engine/kernel/decode_budget.h"

namespace engine {
namespace {

std::string_view TrimLine(std::string_view text) {
    // The carriage return goes so that both kinds of line ends read alike, and the byte order mark
    // so that it doesn't become part of the first page's name.
    const auto from = text.find_first_not_of(" \t\r\xEF\xBB\xBF"), to = text.find_last_not_of(" \t\r");
    return from == text.npos ? std::string_view() : text.substr(from, to + 1 - from);
}

std::string_view WithoutEnding(std::string_view file) {
    // Without a slash, npos + 1 is 0 and the whole name stays. "a/hero.2.png" gives "hero.2", as
    // only the last ending is cut.
    file = file.substr(file.find_last_of("/\\") + 1);
    return file.substr(0, file.rfind('.'));
}

double AtlasNumber(std::string_view text) {
    double value = 0;
    text = TrimLine(text);
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // from_chars also accepts "nan" and "inf"; the negated comparison refuses both. The limit also
    // keeps the cast to int in AtlasTurn within range.
    if (error != std::errc() || end != text.data() + text.size() || !(std::abs(value) < 1e6))
        throw std::runtime_error("atlas: '" + std::string(text) + "' is no number");
    return value;
}

std::vector<double> AtlasNumbers(std::string_view text, std::size_t wanted) {
    std::vector<double> numbers;
    // Runs while from equals the size too, so a comma at the very end leaves an empty piece that
    // is refused as no number. Surplus numbers are accepted, and the callers here ignore them.
    for (std::size_t from = 0; from <= text.size();) {
        const auto comma = std::min(text.find(',', from), text.size());
        numbers.push_back(AtlasNumber(text.substr(from, comma - from)));
        from = comma + 1;
    }
    if (numbers.size() < wanted) throw std::runtime_error("atlas: '" + std::string(text) + "' has too few numbers");
    return numbers;
}

int AtlasTurn(std::string_view text) {
    if (text == "true") return 90;
    if (text == "false") return 0;
    const int turn = int(AtlasNumber(text));
    if (turn % 90 != 0 || turn < 0 || turn > 270)
        throw std::runtime_error("atlas: a picture is turned by " + std::string(text));
    return turn;
}

void SetRegionMember(Atlas::Region& region, std::string_view key, std::string_view value) {
    auto pair = [&] {
        auto n = AtlasNumbers(value, 2);
        return Vec2{n[0], n[1]};
    };
    if (key == "rotate")
        region.turn = AtlasTurn(value);
    else if (key == "xy")
        region.corner = pair();
    else if (key == "size")
        region.size = pair();
    else if (key == "orig")
        region.original = pair();
    else if (key == "offset")
        region.offset = pair();
    else if (key == "bounds") {
        auto n = AtlasNumbers(value, 4);
        region.corner = {n[0], n[1]};
        region.size = {n[2], n[3]};
    } else if (key == "offsets") {
        auto n = AtlasNumbers(value, 4);
        region.offset = {n[0], n[1]};
        region.original = {n[2], n[3]};
    }
}

}  // namespace

Atlas Atlas::Parse(std::string_view text) {
    constexpr std::size_t kMaxPictures = 4000;
    Atlas atlas;
    bool inPage = false;  // an empty line ends a page
    for (std::size_t from = 0; from < text.size();) {
        const auto end = std::min(text.find('\n', from), text.size());
        const std::string_view line = TrimLine(text.substr(from, end - from));
        from = end + 1;
        if (atlas.regions.size() + atlas.pages.size() > kMaxPictures)
            DecodeBudget::Exceed("atlas: it has too many pictures");
        const auto colon = line.find(':');
        if (line.empty())
            inPage = false;
        else if (colon != line.npos && inPage) {
            const auto key = TrimLine(line.substr(0, colon)), value = TrimLine(line.substr(colon + 1));
            // True until the newest page has its first region. With two pages and the last region
            // on page 0, 0 + 1 < 2, so the line describes page 1; there only "size" is read and
            // other keys are skipped.
            const bool ofPage = atlas.regions.empty() || atlas.regions.back().page + 1 < atlas.pages.size();
            if (!ofPage)
                SetRegionMember(atlas.regions.back(), key, value);
            else if (key == "size") {
                auto n = AtlasNumbers(value, 2);
                atlas.pages.back().size = {n[0], n[1]};
            }
        } else if (!std::exchange(inPage, true))
            atlas.pages.push_back({std::string(line), {}});
        else
            atlas.regions.push_back({.name = std::string(line), .page = atlas.pages.size() - 1});
    }
    for (auto& region : atlas.regions) {
        if (!(region.size.x > 0 && region.size.y > 0))
            throw std::runtime_error("atlas: '" + region.name + "' has no size");
        // Without a given original size nothing was cut off. OnPage scales by it, so a zero here
        // would put all points of the picture in one place.
        if (region.original == Vec2{}) region.original = region.size;
    }
    return atlas;
}

std::optional<std::size_t> Atlas::FileOf(std::size_t page, const std::vector<std::string>& files) const {
    const auto name = WithoutEnding(pages[page].name);
    for (std::size_t i = 0; i < files.size(); ++i)
        if (WithoutEnding(files[i]) == name) return i;
    // page must be a valid index into pages, but files may be shorter, hence the check.
    return page < files.size() ? std::optional(page) : std::nullopt;
}

const Atlas::Region* Atlas::Find(std::string_view name) const {
    for (auto& region : regions)
        if (region.name == name) return &region;
    return nullptr;
}

Vec2 Atlas::Region::OnPage(Vec2 share) const {
    // offset.y counts from below, so the strip cut off at the top is what remains. For an original
    // of 100x80, a size of 60x50 and an offset of 10, 20 this is 10, 10.
    const Vec2 topLeft{offset.x, original.y - offset.y - size.y};
    const Vec2 at = share * original - topLeft;  // in what was kept, y down
    switch (turn) {
    // size is the size as shown, so on the page the sides are swapped here. In the example above
    // the middle of the picture is at 40, 30 and lands at corner + (30, 20). Points in the cut
    // edges land outside the region.
    case 90: return corner + Vec2{at.y, size.x - at.x};
    case 180: return corner + size - at;
    case 270: return corner + Vec2{size.y - at.y, at.x};
    default: return corner + at;
    }
}

}  // namespace engine
