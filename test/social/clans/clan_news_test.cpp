/*
 * Runs the practice server's clan news and checks which notices it announces: none from a refused
 * request, and those of planned visitors and answers once time has passed. The fixture's listener
 * collects the type of each notice in heard.
 */
#include "practice/clans/clan_news.h"

#include "test/support/practice_server.h"

namespace practice {
namespace {

class ClanNewsTest : public test::GameTest {
protected:
    ClanNewsTest() {
        news.listeners.push_back([this](const ClanNotice& notice) { heard.push_back(notice.type); });
    }
    test::PracticeServer server;
    ClanNews news{server};
    std::vector<std::string> heard;
};

TEST_F(ClanNewsTest, ARefusedRequestAnnouncesNothing) {
    EXPECT_ANY_THROW(server.store.InTransaction([&] {
        news.Settle();
        ClanBook(server).Note({.clan = 1, .type = "name_changed"});
        // The notice is already noted when the throw ends the transaction, so it has to vanish
        // with it; RunFor leaves time for a stray one to be heard.
        throw Refusal(400, "invalid");
    }));
    test::RunFor(1);
    EXPECT_TRUE(heard.empty());
}

TEST_F(ClanNewsTest, SimulatedPlayersComeAndAnswerWithoutBeingPolled) {
    ClanBook book(server);
    const std::int64_t founder = server.SignUp("one")["id"].Int();
    const std::int64_t guest = server.SignUp("other")["id"].Int();
    const std::int64_t clan = book.Found({.name = "Ours", .joinState = "open"}, founder);
    news.PlanVisitors(clan);
    book.AddRequest(2, guest);
    news.PlanAnswer();

    test::RunFor(10);
    EXPECT_EQ(heard, (std::vector<std::string>{"user_joined", "user_joined", "join_req_accept"}));
    EXPECT_EQ(book.MembersOf(clan).size(), 3u);
    EXPECT_EQ(book.MembershipOf(guest)->clan, 2);
}

}  // namespace
}  // namespace practice
