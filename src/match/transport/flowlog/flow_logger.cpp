/*
 * Keeps a list of timestamped steps for each state on the way into a match and sends them as one
 * JSON document. The static calls reach the installed logger through Active and do nothing when it
 * gives null. ChangeState picks the record that AddLogToState appends to. SendAndClearLogs turns
 * the records into text, starts Post without waiting for it, and then moves to Done, where entries
 * are refused until the state changes again.
 */
#include "match/transport/flowlog/flow_logger.h"

#include "engine/kernel/clock.h"
#include "engine/kernel/enums.h"
#include "engine/link/http.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"

namespace match {

using namespace foundation;
using engine::Json;

namespace {

// Kept outside the logger, so they can be set before it is installed or while it is off.
engine::Callback<bool()> gameServerConnected, matchMakerConnected;
const char* ConnectedText(const engine::Callback<bool()>& connected) {
    // A callback that is no longer alive counts as not connected and isn't called.
    return connected.Alive() && connected() ? "True" : "False";
}

DateTime Now() { return DateTime(std::chrono::milliseconds(engine::UnixMillis())); }

}  // namespace

void FlowLogger::SetGameServerSocketConnection(engine::Callback<bool()> connected) {
    gameServerConnected = std::move(connected);
}
void FlowLogger::SetMatchMakerSocketConnection(engine::Callback<bool()> connected) {
    matchMakerConnected = std::move(connected);
}

FlowLogger::FlowLogger() {
    // Leaves records_ empty, which Active takes as the sign of a logger that was off at its
    // making. Turning the setting on later doesn't wake this instance.
    if (!Data<MatchMakerLoggerActivate>()) {
        LogInfo("[FlowLogger] Logger is not active");
        return;
    }
    // The first day of year 1 stands for a state that hasn't been left.
    constexpr DateTime never = std::chrono::sys_days(std::chrono::year(1) / 1 / 1);
    for (State state : engine::EnumAll<State>())
        records_[state] = {.created = Now(), .left = never};
    LogInfo("[FlowLogger] Logger initialized successfully");
}

FlowLogger* FlowLogger::Active() {
    auto* logger = ServiceLocator::IsInited() ? ServiceLocator::TryFind<FlowLogger>() : nullptr;
    // The setting is read at each call, so recording can also be switched off while the program
    // runs.
    return logger && !logger->records_.empty() && Data<MatchMakerLoggerActivate>() ? logger : nullptr;
}

bool FlowLogger::IsRecording() {
    auto* logger = Active();
    return logger && logger->state_ != State::Done;
}
void FlowLogger::SetMatchTicket(const std::string& ticket) {
    if (auto* logger = Active(); logger && !ticket.empty()) logger->ticket_ = ticket;
}
void FlowLogger::ClearLogs() {
    if (auto* logger = Active()) logger->Clear();
}
void FlowLogger::ChangeState(State state) {
    if (auto* logger = Active()) logger->Enter(state);
}

// Closes the current record before state_ changes, then opens the new one. Entering a state again
// overwrites its times but keeps the steps it has.
void FlowLogger::Enter(State state) {
    LogInfo("[FlowLogger] Exiting state: {}", engine::EnumName(state_));
    records_[state_].left = Now();
    state_ = state;
    records_[state_].created = Now();
    LogInfo("[FlowLogger] Changed state to: {}", engine::EnumName(state));
}

void FlowLogger::AddLogToState(const std::string& step, const std::string& data) {
    // IsRecording also proves that there is an active logger, which is why the result of Active()
    // is used below without a check.
    if (!IsRecording() || step.empty() || data.empty()) return;
    // In a text like "2024-05-06T07:08:09.123" the first 19 characters end with the seconds, and
    // the one at index 10 is the T that becomes a space.
    std::string time = FormatDateTime(Now()).substr(0, 19);
    time[10] = ' ';
    Active()->records_[Active()->state_].steps.emplace_back(
        step, "[" + time + "]\n" + step + "\n" + data +
                  "\n[NetworkStatus]\nGameServerSocketConnection: " + ConnectedText(gameServerConnected) +
                  "\nMatchMakerSocketConnection: " + ConnectedText(matchMakerConnected) + "\n");
}

// The map is ordered by State, so the states appear in the order of the enum, including those
// without steps. Steps are an array of pairs, which keeps their order and lets a name occur
// repeatedly.
Json FlowLogger::Document() const {
    Json states = Json::Array();
    for (auto& [state, record] : records_) {
        Json steps = Json::Array();
        for (auto& [step, text] : record.steps)
            steps.Add({{"Key", step}, {"Value", text}});
        states.Add({{"stateName", engine::EnumName(state)},
                    {"creationTime", FormatDateTime(record.created)},
                    {"exitDateTime", FormatDateTime(record.left)},
                    {"stepParams", std::move(steps)}});
    }
    return {{"states", std::move(states)},
            {"playerZolvaneId", Data<ZolvaneID>()},
            {"gameServerMatchGuid", Data<RiziMatchId>()},
            {"matchTicket", ticket_},
            {"playerGameServerGuid", Data<ClientGuid>()},
            {"matchType", Data<DesiredMatchTypeName>()}};
}

void FlowLogger::SendAndClearLogs() {
    auto* logger = Active();
    if (!logger) return;
    const std::string& endpoint = Data<MatchMakerLoggerEndpoint>();
    // The record closes at once: by the time of the answer the next way into a match may have begun.
    const State state = logger->state_;
    // In Initializer no way into a match has begun, and in Done the records were already handled,
    // so a second call in a row posts nothing.
    if (state == State::Initializer || state == State::Done)
        LogInfo("[FlowLogger] Skipping send in {} state", engine::EnumName(state));
    else if (endpoint.empty())
        LogWarning("[FlowLogger] No endpoint configured");
    else
        logger->Post(endpoint, logger->Document().Text()).Forget();
    // Has to follow the call of Post, whose text is taken from the records that Clear empties.
    // This also runs when nothing was sent.
    logger->Enter(State::Done);
    logger->Clear();
}

// Takes its strings by value, since the coroutine outlives the call that started it. Timeouts and
// network errors are tried again, other failures end it. At worst it lasts 3 × 120 seconds of
// requests plus 2 × 2 seconds of waiting, 364 in all.
engine::Task<> FlowLogger::Post(std::string endpoint, std::string document) {
    constexpr int kMaxAttempts = 3;
    constexpr double kTimeoutSeconds = 120, kRetrySeconds = 2;
    for (int attempt = 1;; ++attempt) {
        LogInfo("[FlowLogger] Sending logs to {}", endpoint);
        LogInfo("[FlowLogger] Payload size: {} bytes", document.size());
        // Made anew for each attempt, so that an await gets the answer to its own request.
        engine::Completion<engine::HttpResponse> completion;
        engine::HttpPort::Get().Send(
            {.method = "POST",
             .url = endpoint,
             .headers = {{"Content-Type", "application/json; charset=utf-8"}},
             .body = document,
             .timeout = kTimeoutSeconds},
            {this, [completion](const engine::HttpResponse& answer) { completion.Set(answer); }});
        const engine::HttpResponse answer = co_await completion.Result();
        if (answer.Ok()) {
            LogInfo("[FlowLogger] Logs sent successfully. Response: {}", answer.body);
            co_return LogInfo("[FlowLogger] Logs successfully sent and cleared");
        }

        using Fault = engine::HttpResponse::Fault;
        // The first describes this attempt in the warning, the second is the short reason given
        // when the attempts run out.
        std::string why, cause;
        if (answer.fault == Fault::TimedOut) {
            why = "Client-side timeout";
            cause = "client timeout";
        } else if (answer.fault != Fault::None) {
            why = "Network error: " + answer.message;
            cause = "network error";
        } else if (answer.status == 408 || answer.status == 504) {
            // The server or a gateway reports a timeout with these two codes, so they are retried
            // like one on the client's side.
            why = fmt::format("Request timed out (Status: {})", answer.status);
            cause = "timeout";
        } else {
            // Any other status is taken as the server's final answer: a 400, for instance, ends
            // the work at the first attempt.
            co_return LogWarning("[FlowLogger] Failed to send logs: {} - {}", answer.status, answer.body);
        }
        LogWarning("[FlowLogger] {}. Retry {}/{}", why, attempt, kMaxAttempts);
        // Checked before the wait, so the third failure returns at once and there are at most two
        // pauses.
        if (attempt == kMaxAttempts)
            co_return LogWarning("[FlowLogger] Failed after {} retries due to {}", kMaxAttempts, cause);
        LogInfo("[FlowLogger] Retry attempt {}/{}", attempt, kMaxAttempts);
        co_await engine::RealSeconds(kRetrySeconds);
    }
}

}  // namespace match
