/*
 * Follows links from their text to the feature that serves them. The first test checks the parser
 * alone, and the others launch the game, send links through LinkSocket as a second process would,
 * and record which ids arrive at handlers put in place of the real ones. A link is followed once
 * the player is at home with a name. During a match the payment returns still get through, while a
 * link to watch a match waits for the way back.
 */
#include "engine/device/device.h"
#include "engine/device/link_socket.h"
#include "foundation/data/data_manager.h"
#include "matchside/tv/reduv_od_ports.h"
#include "test/support/start_test.h"
#include "ui/links/deep_link_manager.h"
#include "ui/popups/base_popup.h"

namespace app {
namespace {

using namespace foundation;
using engine::LinkSocket;
using ui::DeepLink;
using ui::DeepLinkManager;
using enum ui::DeepLinkType;

TEST(DeepLinkText, BothFormsAreReadAndAllElseIsIgnored) {
    const std::string lobby = "gloamtide://game?join_lobby?id!12";
    // The right side is the form that all spellings come down to. Surrounding blanks, the web
    // address, percent signs, the slash after "game" and parts without a "!" fall away. A value
    // starts after the first "!" and may contain more of them, so "id!a!b" is the id "a!b". An
    // unknown type, another host or another path gives no link at all.
    const std::pair<std::string, std::string> cases[] = {
        {lobby, lobby},
        {" " + lobby + "\n", lobby},
        {"https://main.example/api/dl/?" + lobby, lobby},
        {"https://main.example/api/dl/?gloamtide%3A%2F%2Fgame%3Fjoin_lobby%3Fid%2112", lobby},
        {"gloamtide://game/?join_lobby?id!12?noise", lobby},
        {"gloamtide://game?zarinpal_shop?purchase!OK?id!a!b", "gloamtide://game?zarinpal_shop?purchase!OK?id!a!b"},
        {"gloamtide://game?gift_code?id!1", ""},
        {"gloamtide://gamer?join_lobby?id!1", ""},
        {"https://main.example/?" + lobby, ""},
        {"gloamtide://game", ""},
        {"", ""},
    };
    for (auto& [url, bare] : cases) {
        const auto link = DeepLink::Parse(url);
        EXPECT_EQ(link ? link->Text() : "", bare) << url;
    }
}

struct DeepLinks : test::StartTest {
    void StartWith(const std::string& link) {
        ListenForLinks(link);
        // The link is handed over before the launch, as for a game that was started by it. An
        // empty text stands for an ordinary start.
        Launch();
        // These handlers take the place of the features' own, once those are installed.
        ASSERT_TRUE(
            RunUntil([] { return foundation::ServiceLocator::TryFind<matchside::HomeSpectatorRoute>() != nullptr; }));
        for (auto type : {JoinLobby, Referral, JoinSpectator})
            DeepLinkManager::Get().Serve(
                type, {&world, [this](const DeepLink& opened) { served.push_back(opened.Value("id")); }});
    }
    void Send(const std::string& link) {
        // Forward says whether a running game took the link. The frames after it let the game's
        // loop read and deliver what arrived.
        EXPECT_TRUE(LinkSocket::Forward(link));
        loop.Frame();
        loop.Frame();
    }
    /// Comes home with a player who has a name.
    void ComeHome() {
        ASSERT_TRUE(ComesHome());
        SetData<ProfileName>("سارا");
        Settle(1);
    }
    using Ids = std::vector<std::string>;
    Ids served;
};

TEST_F(DeepLinks, ALinkReachesTheGameThatItStartsOnceTheNewcomerHasAName) {
    const std::string link = "gloamtide://game?invite_friend?id!ZUV-7";
    // This has to come before the launch, when nobody listens yet. A false here is what tells a
    // new process to start the game itself.
    ASSERT_FALSE(LinkSocket::Forward(link)) << "no game runs yet";
    StartWith(link);
    ASSERT_TRUE(ComesHome());
    Settle(3);
    // Being at home is not enough: three seconds pass without a name and the link is held back,
    // though its id is already stored.
    EXPECT_EQ(served, Ids{});
    EXPECT_EQ(Data<OpenedUsingReferralDeepLink>(), "ZUV-7") << "kept, should the game close before";
    SetData<ProfileName>("سارا");
    ASSERT_TRUE(RunUntil([&] { return !served.empty(); }));
    EXPECT_EQ(served, Ids{"ZUV-7"});
    EXPECT_EQ(Data<OpenedUsingReferralDeepLink>(), "ZUV-7");
}

TEST_F(DeepLinks, ALinkReachesARunningGame) {
    StartWith("");
    ComeHome();
    const std::string shared = DeepLinkManager::Get().GenerateDeepLinkUrl(JoinLobby, {{"id", "12"}});
    EXPECT_EQ(shared, server.Address() + "/api/dl/?gloamtide://game?join_lobby?id!12");
    // None of these may reach a handler: a letter, an empty id, an id too large for 32 bits, and
    // no id at all. The list of served ids below holds just the good link that follows them.
    for (auto odd : {"id!x", "id!", "id!99999999999", ""})
        Send(std::string("gloamtide://game?join_lobby?") + odd);
    Send(std::string(10'000, 'x'));
    Send(shared);
    Settle(1);
    EXPECT_EQ(served, Ids{"12"});
    EXPECT_EQ(Data<OpenedUsingLobbyDeepLink>(), "12");

    const auto mode = std::filesystem::status(engine::Folders::Persistent() / "links.socket").permissions();
    // The mask covers the rights of group and others: a mode of 0600 gives 0, while 0644 would
    // give 044 and fail.
    EXPECT_EQ(int(mode) & 077, 0) << "other users of the machine can't send links";
    world.Lasting().At("LinkSocket").Destroy();
    loop.Frame();
    EXPECT_FALSE(LinkSocket::Forward(shared));
}

TEST_F(DeepLinks, ManyAtOnceAllReachTheRunningGame) {
    StartWith("");
    ComeHome();
    constexpr int kLinks = 40;  // more than the system keeps for a game that is busy
    // The count is raised on the sending thread and read on this one, so it has to be atomic.
    std::atomic<int> heard = 0;
    std::thread others([&] {
        for (int link = 0; link < kLinks; ++link)
            heard += LinkSocket::Forward("gloamtide://game?join_lobby?id!7");
    });
    // The loop must keep running on this thread while the other one sends, since the game answers
    // from its frames.
    EXPECT_TRUE(RunUntil([&] { return heard == kLinks; }));
    // Joined before the variables it refers to go away. Destroying a thread that was not joined
    // would also end the program.
    others.join();
}

TEST_F(DeepLinks, DuringAMatchOnlyTheReturnFromAPayPageIsFollowed) {
    // A bare scene with a place for popups stands in for the real match, as the name of the active
    // scene is what the test needs.
    world.Define("Match", [](engine::Node& root) { root.AddChild("Popups").Add<ui::PopupsCanvasHolderObject>(); });
    StartWith("");
    ComeHome();
    Send("gloamtide://game?join_lobby?id!3");  // the match comes in between
    world.Load("Match");
    ASSERT_TRUE(RunUntil([&] { return world.ActiveScene() == "Match"; }));
    std::string raised;
    Listen<ui::ZarinPalPurchaseSuccessEvent>(&world, [&] { raised += "zarinpal ok"; });
    Listen<ui::ZarinPalPurchaseFailedEvent>(&world, [&] { raised += "zarinpal nok"; });
    Listen<ui::FallbackMarketPurchaseSuccessEvent>(&world, [&] { raised += "fallback ok"; });
    const std::pair<std::string, std::string> cases[] = {
        {"zarinpal_shop?purchase!OK?id!secret-key", "zarinpal ok"},
        {"zarinpal_shop?id!secret-key?purchase!nok", "zarinpal nok"},
        {"zarinpal_shop?purchase!maybe?id!secret-key", ""},
        {"zarinpal_shop?purchase!ok?id!other", ""},
        {"fallback_market?purchase!ok?id!secret-key", ""},
        {"fallback_market?purchase!ok", ""},  // no purchase was begun there
    };
    for (auto& [link, wanted] : cases) {
        // Set anew for each row, because a return is matched against this key and counts once. An
        // outcome that is neither ok nor nok, or a foreign id, raises nothing.
        SetData<ZarinPalSecretKey>("secret-key");
        Send("gloamtide://game?" + link);
        Send("gloamtide://game?" + link);  // a return counts once
        EXPECT_EQ(std::exchange(raised, ""), wanted) << link;
    }
    // The key passed through many links by now, and none of them may have left it in the log.
    EXPECT_EQ(log.find("secret-key"), log.npos);

    Send("gloamtide://game?spectate_match?id!old");
    // Of two links that wait during the match the later one replaces the earlier. The lobby link
    // sent before the match is not served afterwards either.
    Send("gloamtide://game?spectate_match?id!new");
    EXPECT_EQ(served, Ids{});
    world.Load("Meta");
    ASSERT_TRUE(RunUntil([&] { return !served.empty(); }));
    EXPECT_EQ(served, Ids{"new"});
}

TEST_F(DeepLinks, ANotificationLeadsIntoALobbyUnlessThePlayerIsInOne) {
    StartWith("");
    ComeHome();
    DeepLinkManager::Get().JoinLobbyFromNotification(5);
    Settle(1);
    // With a lobby on record the second notification gets a message instead of a handler call, so
    // 6 never appears among the served ids.
    SetData<LastFriendlyLobbyID>("5");
    DeepLinkManager::Get().JoinLobbyFromNotification(6);
    EXPECT_TRUE(Says("در یک اتاق قرار دارید"));
    EXPECT_EQ(served, Ids{"5"});
}

}  // namespace
}  // namespace app
