#include "engine/app/app.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/utility.h"
#include "inbox/device/notification_tray.h"
#include "inbox/reminders/offline_notification_handler.h"
#include "inbox/taps/notification_tap_route.h"
#include "practice/chat/conversation.h"
#include "practice/clans/clan_book.h"
#include "practice/inbox/inbox.h"
#include "practice/social/friends.h"
#include "test/tours/tour.h"

namespace test {
namespace {

using inbox::NotificationTray;

/// "leave_game": another window takes the focus, so that pushes are shown.
const TourStep kLeaveGame("leave_game", [](Tour&, const std::string&) { engine::App::focused.Raise(false); });

/// "minimise_game": the game goes to the background, so that its reminders are planned.
const TourStep kMinimiseGame("minimise_game", [](Tour&, const std::string&) { engine::App::paused.Raise(true); });
const TourStep kRestoreGame("restore_game", [](Tour&, const std::string&) { engine::App::paused.Raise(false); });

bool Contains(const std::string& message, const std::vector<std::string>& texts) {
    return std::ranges::any_of(texts, [&](auto& text) { return message.find(text) != std::string::npos; });
}

/// "would_remind TEXT": a feature would remind of this if the game went to the background now.
const TourStep kWouldRemind("would_remind", [](Tour& tour, const std::string& text) {
    const auto isWanted = [&](auto& one) { return Contains(one.Message, tour.Translations(text)); };
    const auto isOffered = [&] {
        const auto now = foundation::Utility::GetDateTimeUtc();
        return std::ranges::any_of(inbox::OfflineNotificationHandler::Get().CandidatesOnPause(now), isWanted);
    };
    tour.WaitUntil(isOffered, "no such reminder is offered");
});

/// "open_notification TEXT": waits for a notification with that text, and clicks it.
const TourStep kOpenNotification("open_notification", [](Tour& tour, const std::string& text) {
    const auto& shown = NotificationTray::Get().Shown();
    const auto matches = [&](auto& one) { return Contains(one.title + one.text, tour.Translations(text)); };
    tour.WaitUntil([&] { return std::ranges::any_of(shown, matches); }, "no such notification comes");
    NotificationTray::Get().Tap(*std::ranges::find_if(shown, matches));
    engine::App::focused.Raise(true);
});

/// "lobby_id=invited" stands for the lobby to which the player is invited.
std::string WithLobby(Tour& tour, std::string payload) {
    const std::string placeholder = "lobby_id=invited";
    const auto at = payload.find(placeholder);
    if (at == payload.npos) return payload;
    std::optional<engine::HttpResponse> response;
    tour.server.network.Send({.method = "GET",
                              .url = tour.server.Address() + "/api/lobby/invitation/",
                              .headers = {{"Authorization", "Bearer " + foundation::Data<foundation::AccessToken>()}}},
                             {&tour.server.network, [&](const engine::HttpResponse& got) { response = got; }});
    tour.WaitUntil([&] { return response.has_value(); }, "the invitations don't come");
    const auto invitations = engine::Json::Parse(response->body);
    return payload.replace(at, placeholder.size(), "lobby_id=" + invitations[0]["lobby"]["id"].Text());
}

/// "push_tap type=inbox_message&...": a push of that payload is sent while the player is away, and clicked.
const TourStep kPushTap("push_tap", [](Tour& tour, const std::string& line) {
    const std::string payload = WithLobby(tour, line);
    practice::PushNotice notice{inbox::NotificationTapData::Decode(payload)["type"], payload, ""};
    for (auto& [key, value] : inbox::NotificationTapData::Decode(payload))
        notice.data.Set(key, value);
    tour.Do("leave_game");
    practice::SendPush(tour.server, tour.PlayerId(), notice);
    tour.Do("open_notification " + payload);
});

/// "restart_by_tap PAYLOAD": the game is started by a click on such a push.
const TourStep kRestartByTap("restart_by_tap", [](Tour& tour, const std::string& line) {
    const std::string payload = WithLobby(tour, line);
    tour.Restart();
    NotificationTray::Get().Tap(
        {.channel = "push", .id = payload, .title = "", .text = "", .icon = "", .intentData = payload});
});

/// "befriended_by INDEX": that simulated player asks for the player's friendship.
const TourStep kBefriendedBy("befriended_by", [](Tour& tour, const std::string& index) {
    practice::RequestFriendship(tour.server, tour.server.players.People().at(std::stoul(index)), tour.PlayerId());
});

/// "chat_message_from INDEX TEXT": that friend of the player writes.
const TourStep kChatMessageFrom("chat_message_from", [](Tour& tour, const std::string& line) {
    const auto [index, text] = SplitWord(line);
    const auto sender = practice::FriendsOf(tour.server, tour.PlayerId()).at(std::stoul(index));
    practice::Conversation::Draft draft;
    draft.clientId = text;
    draft.body = text;
    practice::Conversation::Between(tour.server, sender, tour.PlayerId()).Send(draft);
});

/// "clan_request_from INDEX": that simulated player asks to join the player's clan.
const TourStep kClanRequestFrom("clan_request_from", [](Tour& tour, const std::string& index) {
    practice::ClanBook book(tour.server);
    book.AddRequest(book.MembershipOf(tour.PlayerId()).value().clan,
                    tour.server.players.People().at(std::stoul(index)));
});

/// "inbox_message JSON"
const TourStep kInboxMessage("inbox_message", [](Tour& tour, const std::string& message) {
    practice::PostToInbox(tour.server, tour.PlayerId(), engine::Json::Parse(message));
});

}  // namespace
}  // namespace test
