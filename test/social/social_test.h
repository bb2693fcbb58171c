#pragma once
#include "engine/kernel/template.h"
#include "net/socket/socket_io_manager.h"
#include "rewards/achievements/achievement_manager.h"
#include "social/api/social_server_manager.h"
#include "social/profile/show_profile_service.h"
#include "test/support/account_test.h"

namespace test {

/// Player 7 is signed in, with the social services and a server that has no friends and no achievements for anyone.
class SocialTest : public AccountTest {
protected:
    using Json = engine::Json;
    static constexpr auto kFriends = "/api/social/friendship/", kRequests = "/api/social/friendship/request/",
                          kPlaymates = "/api/player/recently_playmate/", kAddFriend = "/api/player/friendship/request/";

    SocialTest() {
        Service<net::SocketIOManager>();
        Service<social::AddFriendRequesterImplementation>();
        Service<social::SocialServerManager>();
        Service<rewards::AchievementManager>();
        Service<social::ShowProfileService>();
        SignIn(7);
        http.others = FakeHttp::Script{.body = "[]"};
    }

    /// Players with the ids from `first` on, named "P" and their id.
    static Json Players(int first, int count, int status = 0) {
        Json list = Json::Array();
        for (int id = first; id < first + count; ++id)
            list.Add({{"id", id}, {"profile_name", "P" + std::to_string(id)}, {"status", status}});
        return list;
    }
};

}  // namespace test
