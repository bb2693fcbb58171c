#include "matchside/tv/reduv_od_model.h"

#include <cmath>

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/utf8.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"

namespace matchside {
namespace {

/// The members of a match that need more than copying.
struct RawMatchMembers {
    struct Tag {
        int TypeId = 0;
        FIELDS((TypeId, "tag_type.id"))
    };
    std::int64_t StartTimeTimestamp = 0;
    std::string AgeRange;
    std::vector<Tag> MatchTags;
    FIELDS(kSnakeCase, kLenient, StartTimeTimestamp, AgeRange, MatchTags)
};

int MinimumAgeOf(const std::string& ageRange) {
    const std::string code(engine::Trimmed(ageRange));
    return code == "1" ? 13 : code == "2" ? 18 : 0;
}

std::string TextWithNumber(const char* key, int number) {
    return engine::Texts::Get(key, {engine::utf8::PersianDigits(std::to_string(number))});
}

}  // namespace

void ReduvOdMatch::AfterRead(const engine::Json& from) {
    const auto raw = engine::FromJson<RawMatchMembers>(from);
    const auto minutes = MinutesSince(raw.StartTimeTimestamp);
    if (!minutes)
        foundation::LogWarning("[ReduvOdListMatchesResponse] bad start_time_timestamp: {}", raw.StartTimeTimestamp);
    MinutesAgo = minutes.value_or(0);
    MinimumAge = MinimumAgeOf(raw.AgeRange);
    IsVip = std::ranges::count(raw.MatchTags, kSpecialTagTypeId, &RawMatchMembers::Tag::TypeId) > 0;
}

std::vector<ReduvOdPlayer> ReduvOdMatch::WithoutGod() const {
    std::vector<ReduvOdPlayer> seated = Players;
    if (God && God->UserId != 0) std::erase_if(seated, [&](auto& player) { return player.UserId == God->UserId; });
    std::ranges::stable_sort(seated, std::greater(), &ReduvOdPlayer::CupCount);
    return seated;
}

int TotalCups(const std::vector<ReduvOdPlayer>& players) {
    std::int64_t total = 0;
    for (auto& player : players)
        total += player.CupCount;
    return int(std::clamp<std::int64_t>(total, 0, std::numeric_limits<int>::max()));
}

std::optional<int> MinutesSince(std::int64_t timestamp) {
    constexpr std::int64_t kFirstDate = -62135596800, kLastDate = 253402300799;  // the years 1 and 9999
    if (timestamp < kFirstDate || timestamp > kLastDate) return std::nullopt;
    const std::int64_t now = foundation::Utility::GetUtcTime(foundation::Utility::GetDateTimeUtc());
    return int(std::nearbyint(double(std::max<std::int64_t>(0, now - timestamp)) / 60));
}

std::string ReduvOdLiveTexts::AgeLabel(int minimumAge) { return TextWithNumber("tv.age", minimumAge); }

std::string ReduvOdLiveTexts::MinutesAgoLabel(int minutesAgo) {
    if (minutesAgo < 1) return engine::Texts::Get("tv.just_now");
    if (minutesAgo < 60) return TextWithNumber("tv.minutes_ago", minutesAgo);
    return TextWithNumber("tv.hours_ago", minutesAgo / 60);
}

void ReduvOdListSnapshot::Clear() {
    SelectedCategoryKey.clear();
    SelectedScrollY = 0;
    Tabs.clear();
}

}  // namespace matchside
