#pragma once
#include "engine/kernel/record.h"
#include "foundation/services/state_service.h"

namespace match {

/// The server's "special_challenge_config". Whatever it leaves out, or gives no usable value for, stays as built in.
class SpecialChallengeRemoteConfigCache final : public foundation::StateService<SpecialChallengeRemoteConfigCache> {
public:
    static void SetRawJson(const std::string& json);
    static std::optional<int> GetIntroductionLimit();
    static std::optional<double> GetAutoHideSeconds();
    static std::optional<std::string> GetText(const std::string& key);

private:
    struct Values {
        int introduction_limit = 0;
        double auto_hide_seconds = 0;
        std::map<std::string, std::string> texts;
        FIELDS(introduction_limit, auto_hide_seconds, texts)
    };
    static const Values& Current();
    const Values& Parsed();

    std::string rawJson_;
    std::optional<Values> parsed_;  // on first use
};

/// Counts the auctions that this device has seen open.
struct SpecialChallengeAuctionDescriptionConfig {
    static void RecordAuctionOpened();
    static int GetAuctionOpenCount();
};

struct SpecialChallengeIntroductionLimitConfig {
    /// How many auctions explain their rules in full.
    static int GetIntroductionOpenLimit();
};

struct SpecialChallengeUITextProvider {
    /// The server's text for a key such as "short_title", else that of the table match_auction.
    static std::string Get(const std::string& key);
};

}  // namespace match
