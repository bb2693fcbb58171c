/*
 * Plays the game master by turning what it hears into requests for later. HandleMessage never acts
 * itself: it puts requests into plans_, ordered by time, and Advance sends those that are due. The
 * warnings depend on a count by seat that starts again each day.
 */
#include "practice/match/practice_master.h"

#include "match/transport/contract/challenges.h"
#include "match/transport/contract/game_master.h"

namespace practice {

using namespace match;

namespace {
constexpr double kReactionSeconds = 1, kSpeechSeconds = 6;
// At which interruption of a day a player gets what.
constexpr int kPrivateWarning = 2, kPublicWarning = 4, kLostVote = 6;
}  // namespace

// The delay shrinks with the speed of the match: 6 seconds at speed 2 become 3000 milliseconds.
template <class R> void PracticeMaster::Plan(DateTime now, double seconds, R request) {
    plans_.emplace(now + foundation::TimeSpan(std::int64_t(seconds * 1000 / speed_)),
                   GeneralGameRequestModel<R>{{}, std::move(request)});
}

void PracticeMaster::HandleMessage(const Message& message, DateTime now) {
    Dispatch(
        message,
        [&](const DayAnnouncementResponse& day) {
            interruptions_.clear();
            wantsToSpeak_ = day.Day == 1;
        },
        [&](const GameMasterActionPermissionGrantedResponse& granted) {
            speaker_ = granted.DefaultSelectedTarget;
            // The wish from day one is used up by the first permission, so there is one speech in
            // a match.
            if (std::exchange(wantsToSpeak_, false))
                Plan(now, kReactionSeconds, GameMasterReserveChallengeSpeakingRequest());
        },
        [&](const GameMasterActionsPermissionRevokeResponse&) { speaker_ = kNobody; },
        [&](const GameMasterChallengeSpeakingResponse&) { Plan(now, kSpeechSeconds, SkippingSpeakRequestModel()); },
        [&](const PlayerPingResponse& ping) {
            // Pings count as interruptions while the master may act, unless they come from the
            // speaker.
            if (speaker_ != kNobody && ping.PlayerId != speaker_) OnInterruption(ping.PlayerId, now);
        });
}

void PracticeMaster::OnInterruption(int seat, DateTime now) {
    const int count = ++interruptions_[seat];
    // Compared for equality, so each step comes once a day; the third and fifth interruptions pass
    // without an answer.
    if (count == kPrivateWarning) Plan(now, kReactionSeconds, GameMasterPrivateWarningRequest{{.Target = seat}});
    if (count == kPublicWarning) Plan(now, kReactionSeconds, GameMasterPublicWarningRequest{{.Target = seat}});
    if (count == kLostVote) Plan(now, kReactionSeconds, GameMasterRevokeVotePermissionRequest{{.Target = seat}});
}

void PracticeMaster::Advance(DateTime now) {
    // The plan leaves the map before it is acted on, so the action may lead to new plans. An empty
    // map is due at the end of time, which ends the loop.
    while (Due() <= now)
        act_(plans_.extract(plans_.begin()).mapped());
}

}  // namespace practice
