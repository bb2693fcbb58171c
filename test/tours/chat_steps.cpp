/*
 * Steps that act on a chat from either side. Some work in the running game: they tap a bubble,
 * raise a request or an event, or switch a service on. The others change the practice server's
 * data as a friend's act would, and messages go through one helper for the friend's end.
 */
#include "account/lookup/show_profile_requested.h"
#include "account/user/chat_phone_number_restriction_activation_service.h"
#include "chat/views/chat_message_list_vorn_view.h"
#include "practice/chat/conversation.h"
#include "practice/social/friends.h"
#include "test/tours/tour.h"

namespace test {
namespace {

/// `message WORDS` taps the bubble of the oldest message that has them.
const TourStep kMessage("message", [](Tour& tour, const std::string& words) {
    tour.Do("see " + words);
    tour.Do("pass 0.6");
    for (auto* row : engine::World::Get().Find<chat::ChatMessageListVornView>()->Rows()) {
        if (row->Item().Text.find(words) == std::string::npos) continue;
        const engine::Node& bubble = *row->GetNode().Named("Bubble");
        // The point lies 4 units in from the edge where the bubble's rect starts, not at its
        // middle.
        engine::Pointer::Tap(engine::LocalToScreen(bubble, {0, bubble.rect.Local().y + 4}));
        return tour.Do("pass 0.4");
    }
    throw std::runtime_error("no message says " + words);
});

const TourStep kProfileOf("profile_of", [](Tour&, const std::string& id) {
    foundation::Raise(account::ShowProfileRequested(std::stoi(id)));
});

const TourStep kUnfriendedBy("unfriended_by", [](Tour& tour, const std::string& id) {
    // Works on a copy and stores the whole list again; an id that isn't in it changes nothing.
    engine::Json::List friends;
    std::ranges::copy(practice::FriendsOf(tour.server, tour.PlayerId()), std::back_inserter(friends));
    std::erase(friends, engine::Json(std::stoi(id)));
    tour.server.store.Set(tour.PlayerId(), "friends", friends);
});

// The friend comes first and the player second, so what this side sends comes from the friend.
practice::Conversation SideOfFriend(Tour& tour, const std::string& id) {
    return practice::Conversation::Between(tour.server, std::stoi(id), tour.PlayerId());
}

/// `text_from 118 WORDS`
const TourStep kTextFrom("text_from", [](Tour& tour, const std::string& rest) {
    const auto [id, words] = SplitWord(rest);
    SideOfFriend(tour, id).Send({.clientId = words, .body = words});
});

/// `history_with 118 100`: so many numbered messages, of which the last quotes the first.
const TourStep kHistoryWith("history_with", [](Tour& tour, const std::string& rest) {
    const auto [id, count] = SplitWord(rest);
    auto side = SideOfFriend(tour, id);
    for (int number = 1; number <= std::stoi(count); ++number) {
        const std::string text = "پیام " + std::to_string(number);
        // With `118 100`, messages 1 to 99 pass 0 and the 100th passes what the search finds for
        // number 1. With a count of 1 the search runs before that message is sent.
        const auto quoted = number == std::stoi(count) ? side.FindSent("پیام 1") : 0;
        side.Send({.clientId = text, .body = text, .replyTo = quoted});
    }
});

const TourStep kRequirePhone("require_phone_for_chat", [](Tour&, const std::string&) {
    using Restriction = account::ChatPhoneNumberRestrictionActivationService;
    foundation::ServiceLocator::Find<Restriction>().SetFeatureActivationState(true);
});

/// `away SECONDS`: the window loses the focus for so long.
const TourStep kAway("away", [](Tour& tour, const std::string& seconds) {
    engine::App::focused.Raise(false);
    tour.Do("pass " + seconds);
    engine::App::focused.Raise(true);
});

}  // namespace
}  // namespace test
