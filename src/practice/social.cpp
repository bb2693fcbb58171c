#include "practice/features.h"
#include "practice/server.h"
#include "practice/social/friends.h"
#include "practice/social/groups.h"

namespace practice {

void Social(Server& on) {
    FriendRoutes(on);
    ReferralRoutes(on);
    groups::GroupRoutes(on);

    auto& socket = on.Space("/social");
    socket.joined = [](Member& member) { member.Emit("connected", {Json{{"data", std::to_string(member.player)}}}); };
    socket.events["subscribe"] = [](Member& member, const Json::List& arguments) {
        member.Emit("subscribe", {arguments.empty() ? Json() : arguments[0]});
        return Json();
    };
    socket.events["join_rooms"] = [](Member& member, const Json::List&) {
        member.Emit("join_rooms", {Json{{"message", "joined"}}});
        return Json();
    };
}

}  // namespace practice
