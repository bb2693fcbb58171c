/*
 * Supplies the auction's limits and texts, preferring what the server sent over what is built in.
 * The raw JSON is stored as it comes and parsed when a value is first asked for. The getters
 * answer nullopt for values that are missing or unusable, and the callers then put in their own
 * default. The count of opened auctions is kept apart from this, in the device's preferences.
 */
#include "match/roles/auction/special_challenge_config.h"

#include "engine/device/store.h"
#include "engine/device/texts.h"
#include "foundation/util/log.h"

namespace match {

namespace {
constexpr auto kAuctionOpenCountKey = "NewGameplay.SpecialChallenge.AuctionOpenCount";
constexpr int kIntroductionOpenLimit = 3;
}  // namespace

void SpecialChallengeRemoteConfigCache::SetRawJson(const std::string& json) {
    Get().rawJson_ = json;
    // Drops the values parsed from the earlier JSON; without this the new one would never be read.
    Get().parsed_.reset();
}

// Works before the cache has been registered as a service: everything then counts as left out.
const SpecialChallengeRemoteConfigCache::Values& SpecialChallengeRemoteConfigCache::Current() {
    static const Values kNone;
    auto* cache = foundation::ServiceLocator::TryFind<SpecialChallengeRemoteConfigCache>();
    return cache ? cache->Parsed() : kNone;
}

const SpecialChallengeRemoteConfigCache::Values& SpecialChallengeRemoteConfigCache::Parsed() {
    if (parsed_) return *parsed_;
    // Stored before the attempt, so a broken JSON leaves the defaults in place and is parsed and
    // logged once, not at every call.
    parsed_ = Values();
    try {
        if (!rawJson_.empty()) parsed_ = engine::FromJson<Values>(engine::Json::Parse(rawJson_));
    } catch (const std::exception& error) {
        foundation::LogWarning(
            "[SpecialChallengeRemoteConfigCache] Failed to parse remote JSON; falling back to SO defaults. ({})",
            std::string(error.what()));
    }
    return *parsed_;
}

std::optional<int> SpecialChallengeRemoteConfigCache::GetIntroductionLimit() {
    const int limit = Current().introduction_limit;
    // Zero or less means "not given", so a limit of 0 from the server yields the built-in 3, while
    // 5 yields 5.
    return limit > 0 ? std::optional(limit) : std::nullopt;
}

std::optional<double> SpecialChallengeRemoteConfigCache::GetAutoHideSeconds() {
    const double seconds = Current().auto_hide_seconds;
    return seconds > 0 ? std::optional(seconds) : std::nullopt;
}

std::optional<std::string> SpecialChallengeRemoteConfigCache::GetText(const std::string& key) {
    auto& texts = Current().texts;
    const auto text = texts.find(key);
    // An empty text counts as missing, so the server can't blank a text.
    if (text == texts.end() || text->second.empty()) return std::nullopt;
    return text->second;
}

void SpecialChallengeAuctionDescriptionConfig::RecordAuctionOpened() {
    engine::Preferences::Set(kAuctionOpenCountKey, GetAuctionOpenCount() + 1);
}

int SpecialChallengeAuctionDescriptionConfig::GetAuctionOpenCount() {
    return int(engine::Preferences::Int(kAuctionOpenCountKey));
}

int SpecialChallengeIntroductionLimitConfig::GetIntroductionOpenLimit() {
    return SpecialChallengeRemoteConfigCache::GetIntroductionLimit().value_or(kIntroductionOpenLimit);
}

std::string SpecialChallengeUITextProvider::Get(const std::string& key) {
    const auto remote = SpecialChallengeRemoteConfigCache::GetText(key);
    return remote ? *remote : engine::Texts::Get("match_auction." + key);
}

}  // namespace match
