#include "chat/views/chat_input_bar_vorn_view.h"
#include "engine/view/text_input.h"
#include "foundation/data/data_manager.h"
#include "net/socket/socket_io_manager.h"
#include "practice/social/groups.h"
#include "social/direct/list/btn_private_chat.h"
#include "social/friends/popup_new_friend.h"
#include "social/groups/group_screens.h"
#include "social/profile/show_profile_service.h"
#include "test/support/home_test.h"

using practice::Fault;

namespace {

/// An answer is lost and nobody can be asked, so the player is let go, and does something else by the time the outcome
/// is known.
struct LateOutcomes : test::HomeTest {
    void LoseAnswer(const std::string& call, const std::string& question, const std::string& button) {
        server.Fail(call, Fault::Parse("drop x1"));
        server.Fail(question, Fault::Parse("503"));
        Tap(button);
        EXPECT_TRUE(RunUntil([&] { return Shows("جواب سرور نرسید"); }, 10));
    }
};

TEST_F(LateOutcomes, AGroupThatWasLeftClosesOnlyItsOwnScreens) {
    ComeHome();
    Tap("Chat");
    foundation::ServiceLocator::Find<net::SocketIOManager>().DisconnectSocket();  // it would tell at once
    for (const bool staysInProfile : {false, true}) {
        social::groups::ShowGroupProfile(staysInProfile ? 1 : 2);
        Settle(1);
        Tap("Leave");
        LoseAnswer("POST /api/social/group/{id}/leave/", "GET /api/social/group/", "بله");
        if (!staysInProfile) {
            PressBack();
            Tap("Create");
            foundation::Popups().CurrentPopup()->GetNode().FindBelow<engine::TextInput>()->Set("شب‌گردها");
        }
        server.Heal();
        EXPECT_TRUE(Says("«خروج از گروه» انجام شد"));
        Settle(1);
        EXPECT_EQ(Shows("شب‌گردها"), !staysInProfile);
        EXPECT_EQ(foundation::Popups().GetOpenPopupCount(), std::size_t(!staysInProfile));
        foundation::Popups().CloseAllPopups();
        Settle(4);  // until the toast is gone
    }
}

TEST_F(LateOutcomes, AGroupIsInTheListAlthoughTheProfileItWasJoinedFromHasClosed) {
    ComeHome();
    Tap("Chat");
    social::groups::ShowGroupProfile(4);
    Settle(1);
    LoseAnswer("GET /api/social/group/{id}/send_join_request/", "GET /api/social/group/", "پیوستن");
    PressBack();
    server.Heal();
    EXPECT_TRUE(Says("«پیوستن به گروه» انجام شد"));
    Settle(1);
    EXPECT_TRUE(Has("Group_4"));
}

TEST_F(LateOutcomes, AnInvitationThatIsGoneLeavesTheListWithAWord) {
    ComeHome();
    Tap("Chat");
    ASSERT_TRUE(Has("GroupRequests_3"));
    practice::groups::Group group = practice::groups::LoadGroup(server, 3);
    group.invitations.clear();
    practice::groups::SaveGroup(server, group);
    Tap("Accept");
    EXPECT_TRUE(Says("این دعوت دیگر نیست"));
    EXPECT_TRUE(RunUntil([&] { return !Has("GroupRequests_3"); }, 5));
}

TEST_F(LateOutcomes, AfterAFriendshipThePlayersProfileOffersANewOne) {
    ComeHome();
    Tap("Friends");
    const int friendId = foundation::Data<foundation::Friends>().at(0);
    social::ShowProfileService::Get().Show(friendId, {.rowType = social::socialTabItemType::Friend});
    Settle(1);
    Tap("UnfriendBtn");
    LoseAnswer("POST /api/player/unfriend/", "GET /api/social/friendship/", "حذف کن");
    server.Heal();
    EXPECT_TRUE(Says("انجام شد"));
    Settle(1);
    EXPECT_FALSE(Has("UnfriendBtn"));
    EXPECT_FALSE(Has("BtnPrivateChat"));
    Picture("profile_of_former_friend");
    Tap("FriendStatus");
    EXPECT_EQ(server.Calls("POST /api/player/friendship/request/").size(), 1u);

    // Another one ends it from the other side, and the player finds out far from the list.
    foundation::Popups().CloseAllPopups();
    Tap("Home");
    const int formerFriend = foundation::Data<foundation::Friends>().at(0);
    server.store.Set(me, "friends", engine::Json::Array());
    for (const char* offered : {"BtnPrivateChat", "FriendStatus"}) {
        social::ShowProfileService::Get().Show(formerFriend, {});
        Settle(2);
        Tap(offered);
        Settle(1);
    }
    EXPECT_EQ(server.Calls("POST /api/player/friendship/request/").size(), 2u);
}

TEST_F(LateOutcomes, WhoHearsInTheChatThatAFriendshipEndedIsOfferedANewOne) {
    ComeHome();
    Tap("Friends");
    const int friendId = foundation::Data<foundation::Friends>().at(0);
    social::OpenPrivateChat({.PlayerId = std::to_string(friendId)});
    Settle(2);
    server.store.Set(me, "friends", engine::Json::Array());
    server.Fail("GET /api/social/friendship/", practice::Fault::Parse("503 busy"));
    auto* chat = social::CreateChatViewComponent::FindOpen(ui::Identifiers::ChatView::Social);
    auto* input = chat->GetNode().FindBelow<chat::ChatInputBarVornView>();
    input->SetText("سلام");
    input->SendClicked.Raise();
    EXPECT_TRUE(Says("خارج کرده است"));
    Settle(1);
    social::ShowProfileService::Get().Show(friendId, {});
    Settle(1);
    Picture("profile_of_former_friend_in_chat");
    Tap("FriendStatus");
    EXPECT_EQ(server.Calls("POST /api/player/friendship/request/").size(), 1u);
}

TEST_F(LateOutcomes, ARequestThatWasSentLeavesTheNextNameInTheForm) {
    ComeHome();
    auto& input = *Open<social::Popup_NewFriend>().GetNode().FindBelow<engine::TextInput>();
    Settle();
    input.Set("zuv-00103");
    const std::string call = "POST /api/player/friendship/request/";
    server.Fail(call, Fault::Parse("drop"));  // it is its own question
    Tap("ارسال درخواست");
    EXPECT_TRUE(RunUntil([&] { return Shows("جواب سرور نرسید"); }, 10));
    input.Set("zuv-00104");
    server.Heal();
    EXPECT_TRUE(Says("«درخواست دوستی» انجام شد"));
    Settle(1);
    EXPECT_TRUE(Shows("zuv-00104"));
}

}  // namespace
