#pragma once
#include <set>

#include "match/transport/packet/packet.h"

namespace test {

/// The features that only some matches have, each by the message that shows it. A series of seeded matches goes on
/// until it has had them all.
class OccasionalFeatures {
public:
    static constexpr int kMostMatches = 40;

    void Note(const match::Message& message) {
        if (message.kind.envelope != match::Envelope::Rejoin) missing_.erase(message.kind.type->shortName);
    }
    const std::set<std::string>& Missing() const { return missing_; }

private:
    std::set<std::string> missing_{"LastMoveCardSelectionResultResponse", "ChaosHandshakingResultResponse",
                                   "RandomExitAnnouncementResponse", "SpecialChallengeSpeakingResponse",
                                   "PlayerEmoteResponse"};
};

}  // namespace test
