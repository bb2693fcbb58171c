#pragma once
#include "foundation/application/account_lifetime.h"
#include "net/http/refusal.h"

// For a call that must not be done twice, or whose failure would be told wrongly. A reply is a yes, a no, or nothing
// that can be read. Then only the server knows whether the call was done, so it is asked:
//
//     const auto hasName = [](const Profile& own, const std::string& name) { return own.ProfileName == name; };
//     auto renamed = co_await net::SendOnce(RenameRequest(name), OwnProfileRequest(), name, hasName);
//     if (renamed) ...  // done
//     else ...          // refused, or not done
//
// The task ends when the outcome is known. The player isn't held up that long: after some seconds the overlay goes, and
// a toast says that the outcome will be told. What comes then is late (`renamed.isLate`): tell it by a toast and open
// nothing. The popup may be gone by then, so await the task in a service or in a free coroutine.

namespace net {

/// The player has waited for an outcome long enough, or taps again while it isn't known yet.
struct OutcomeIsSought : foundation::GameEvent {
    enum class After { LongWait, NextTap };
    explicit OutcomeIsSought(After after) : after(after) {}
    After after;
};

/// A call from its sending until its outcome is known.
class OpenCall final : public engine::Object {
public:
    static constexpr double kLongestHold = 6;    // seconds that the player waits after a lost answer
    static constexpr double kQuestionPause = 3;  // seconds

    /// Throws engine::Cancelled when the same call is open, so that a second tap sends nothing. While an outcome is
    /// sought, every call to that address about the same player counts as the same.
    static engine::Own<OpenCall> Begin(BaseRequest request);
    OpenCall(std::string address, std::string body) : address_(std::move(address)), body_(std::move(body)) {}

    /// For a tap that does nothing because its last call is still open: tells the player if an outcome is sought.
    static void RemindPlayer();

    /// From now on the outcome is sought.
    void LoseReply();
    bool IsLate() const { return isLate_; }

private:
    engine::Task<> LetPlayerGo();

    std::string address_, body_;
    bool isSought_ = false, isLate_ = false;
};

/// Whether what a control has last started still runs, so that another tap has to do nothing. The player is told when
/// that is for an outcome that is sought.
template <class T> bool IsStillOpen(const std::optional<engine::Task<T>>& last) {
    if (!last || last->Done()) return false;
    OpenCall::RemindPlayer();
    return true;
}

/// Whether the server may have done what it was asked for, although no answer says so.
bool IsOutcomeUnknown(const RawReply& reply);

template <class T> std::optional<T> ToData(std::optional<T> found) { return found; }
template <class T> requires std::is_same_v<T, NoData>
std::optional<T> ToData(bool isDone) {
    return isDone ? std::optional(T()) : std::nullopt;
}

/// Who waits for the outcome. Nobody does for a change that the screen shows at once, so nobody is let go.
enum class WhoWaits { Player, Nobody };

/// The work of SendOnce.
template <class T, class Seen, class Wanted, class Find>
engine::Task<Reply<T>> SendUntilKnown(MainServerRequest<T> request, MainServerRequest<Seen> question, Wanted wanted,
                                      Find find, WhoWaits who) {
    const engine::Own<OpenCall> call = OpenCall::Begin(request);
    constexpr bool kCompares = std::is_invocable_v<Find, const Seen&, const Seen&, const Wanted&>;
    Reply<Seen> before;
    if constexpr (kCompares) {
        before = co_await question.Send();
        if (!before) co_return Reply<T>{before, {}};
    }
    request.SendOnlyOnce();
    Reply<T> reply = co_await request.Send();
    if (!IsOutcomeUnknown(reply)) co_return reply;

    // Sent again, the call is refused as it would have been at first, and nothing is lost by another attempt.
    const bool isOwnQuestion = question.Address() == request.Address();
    if (who == WhoWaits::Player) call->LoseReply();
    constexpr int kDenials = 2;  // the call may reach the server after the first question
    for (int denials = 0;; co_await engine::RealSeconds(OpenCall::kQuestionPause)) {
        const Reply<Seen> seen = co_await question.Send();
        const bool isAnswered = seen || (isOwnQuestion ? IsRefusal(seen) : IsReasonedRefusal(seen));
        if constexpr (std::is_invocable_v<Find, const Reply<Seen>&, const Wanted&>) {
            if (isAnswered) reply.data = ToData<T>(find(seen, wanted));
        } else if constexpr (kCompares) {
            if (seen) reply.data = ToData<T>(find(*seen.data, *before.data, wanted));
        } else {
            if (seen) reply.data = ToData<T>(find(*seen.data, wanted));
        }
        if (isOwnQuestion && isAnswered && !reply) static_cast<RawReply&>(reply) = seen;  // it tells the reason
        if (reply || (isAnswered && ++denials == kDenials)) break;
    }
    reply.success = bool(reply);
    reply.isLate = call->IsLate();
    co_return reply;
}

/// `find` looks for what was wanted in the response to the question: whether it is there or, for a request that has a
/// response, that response if it is there. Let it take a Reply<Seen> where a refused question is an answer, too. Where
/// the same may be wanted again, such as another gift, only what is new tells that the call was done: let it take two
/// responses, and the second will be from before the call.
template <class T, class Seen, class Wanted, class Find>
engine::Task<Reply<T>> SendOnce(MainServerRequest<T> request, MainServerRequest<Seen> question, Wanted wanted,
                                Find find, WhoWaits who = WhoWaits::Player) {
    auto sent = SendUntilKnown(std::move(request), std::move(question), std::move(wanted), find, who);
    sent.StopWith(foundation::AccountLifetime());
    return sent;
}

/// For a call that changes nothing when it is sent again, and of which no other call tells: it is its own question. By
/// then the server may refuse it with `doneCode`, since it was done.
template <class T>
engine::Task<Reply<T>> RepeatUntilKnown(MainServerRequest<T> request, std::string doneCode = "",
                                        WhoWaits who = WhoWaits::Player) {
    const auto read = [](const Reply<T>& again, const std::string& code) {
        return !code.empty() && again.code == code ? std::optional(T()) : again.data;
    };
    return SendOnce(request, request, std::move(doneCode), read, who);
}

}  // namespace net
