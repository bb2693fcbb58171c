/*
 * Works out when a season finishes and whether a loaded season differs from the last one the
 * player had. OnSeasonLoaded reads the stored id and the older finish time, lets IsNewSeason
 * decide, clears the per-season flags if needed and then stores the new id.
 */
#include "seasons/pass/loading/season_pass_season_rules.h"

#include <charconv>

#include "engine/kernel/strings.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"

using namespace foundation;

namespace seasons {
namespace {

// Allows blanks around the number but nothing else, so empty text, "12a" and values too big for 64
// bits give nothing. The range check leaves ample room for adding a duration later.
std::optional<std::int64_t> ParseUnixSeconds(const std::string& received) {
    constexpr std::int64_t kYear10000 = 253'402'300'800;
    const std::string text = engine::Trimmed(received);
    std::int64_t seconds = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), seconds);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return seconds > -kYear10000 && seconds < kYear10000 ? std::optional(seconds) : std::nullopt;
}

}  // namespace

std::optional<DateTime> SeasonPassSeasonRules::GetFinishUtc(const std::string& startDate, int durationSeconds) {
    const auto start = ParseUnixSeconds(startDate);
    if (!start) return std::nullopt;
    return DateTime(std::chrono::seconds(*start + durationSeconds));
}

bool SeasonPassSeasonRules::IsNewSeason(int storedSeasonId, int seasonId, const std::string& legacyFinishUnixSeconds,
                                        DateTime seasonFinishUtc) {
    if (storedSeasonId != NoStoredSeasonId) return storedSeasonId != seasonId;
    // Reached only when no id is stored. An unreadable finish time is unequal to any number, so
    // the season then counts as new.
    return ParseUnixSeconds(legacyFinishUnixSeconds) != std::int32_t(Utility::GetUtcTime(seasonFinishUtc));
}

void SeasonPassSeasonStateTracker::OnSeasonLoaded(int seasonId, DateTime seasonFinishUtc) {
    const int storedId = Data<LastSeasonPassId>();
    if (SeasonPassSeasonRules::IsNewSeason(storedId, seasonId, Data<LastSeasonPassFinishDateTime>(), seasonFinishUtc)) {
        LogInfo("[SeasonPass] Season changed ({} -> {}); resetting per-season flags.", storedId, seasonId);
        SetData<IsSeasonPassIntroPageShownOnce>(false);
        SetData<IsSeasonPassEndNoticePageShownOnce>(false);
        SetData<HasPlayerSeenSeasonPassTutorialForTheFirstTime>(false);
        SetData<LastSeenSeasonPassProgressAmount>(0);
    }
    // Stands outside the reset on purpose: with stored id -1 and a matching older finish time the
    // flags stay, but the id is stored and decides from the next load on.
    if (seasonId != storedId) SetData<LastSeasonPassId>(seasonId);
}

}  // namespace seasons
