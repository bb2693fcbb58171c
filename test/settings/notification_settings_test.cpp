#include "settings/notifications/notification_settings.h"

#include "foundation/application/account_lifetime.h"
#include "test/support/account_test.h"

namespace settings {
namespace {

using enum NotificationCategory;
using engine::Json;

class NotificationSettingsTest : public test::AccountTest {
protected:
    static constexpr auto kPath = "/api/notification-settings/";
    NotificationSettingsTest() {
        SignIn(7);
        http.On("GET", kPath, Json{{"direct_chat", false}, {"inbox", "odd"}});
    }
    NotificationSettings& wanted = NotificationSettings::Get();
};

TEST_F(NotificationSettingsTest, SendsOnlyTheNetChanges) {
    wanted.LoadPush().Forget();
    wanted.SetAll(false);
    EXPECT_EQ(NotificationSummary::Text(wanted.Push(), wanted.RemindersOn()), "یادآوری‌ها خاموشه")
        << "still loading";
    Settle();
    EXPECT_EQ(NotificationSummary::Text(wanted.Push(), false), "چت و یادآوری‌ها خاموشن");

    wanted.Set(Inbox, false);
    wanted.Set(Inbox, true);
    wanted.Set(ClanChat, false);
    http.On("POST", kPath, Json::Object());
    wanted.SavePending().Forget();
    EXPECT_FALSE(wanted.CanChange(ClanChat));
    Settle();
    EXPECT_EQ(http.Last("POST", kPath).Body(), (Json{{"clan_chat", false}}));
    EXPECT_EQ(NotificationSummary::Text(wanted.Push(), false),
              "فقط درخواست عضویت کلن، درخواست دوستی و صندوق پیام روشنن");
}

TEST_F(NotificationSettingsTest, SendsAllChangesAtOnce) {
    wanted.LoadPush().Forget();
    Settle();
    http.On("POST", kPath, Json::Object());
    for (auto category : {Inbox, ClanChat})
        wanted.Set(category, false);
    Settle(2);
    EXPECT_EQ(http.Count("POST", kPath), 0u) << "the settings are open";
    wanted.SavePending().Forget();
    Settle();
    EXPECT_EQ(http.Last("POST", kPath).Body(), (Json{{"clan_chat", false}, {"inbox", false}}));
}

TEST_F(NotificationSettingsTest, AnAnswerThatWasOvertakenTakesNothingBack) {
    wanted.LoadPush().Forget();
    Settle();
    http.Once("POST", kPath, {.body = R"({"inbox": false, "clan_chat": true})", .delay = 4});
    http.Once("POST", kPath, {.body = R"({"inbox": false, "clan_chat": false})"});
    for (auto category : {Inbox, ClanChat}) {
        wanted.Set(category, false);
        wanted.SavePending().Forget();
        Settle(1.5);
    }
    Settle(4);
    EXPECT_FALSE(wanted.IsOn(Inbox) || wanted.IsOn(ClanChat));
}

TEST_F(NotificationSettingsTest, ASaveWhoseAnswerWasLostHasNotFailed) {
    wanted.LoadPush().Forget();
    Settle();
    http.Once("POST", kPath, {.fault = engine::HttpResponse::Fault::Dropped});
    http.On("GET", kPath, Json{{"inbox", false}});
    wanted.Set(Inbox, false);
    wanted.SavePending().Forget();
    Settle(5);
    EXPECT_FALSE(wanted.IsOn(Inbox));
    EXPECT_TRUE(wanted.CanChange(Inbox));
    EXPECT_FALSE(Shows("ذخیره نشد"));
}

TEST_F(NotificationSettingsTest, AFailedSaveIsUndoneAndToldAndTheNextAccountStartsClean) {
    wanted.LoadPush().Forget();
    Settle();
    http.On("POST", kPath, Json::Object(), 500);
    wanted.Set(Inbox, false);
    wanted.SavePending().Forget();
    Settle(4);
    EXPECT_TRUE(wanted.IsOn(Inbox));
    EXPECT_TRUE(Shows("ذخیره نشد"));

    wanted.LoadPush().Forget();
    foundation::EndAccount();
    Settle();
    EXPECT_EQ(wanted.PushLoad(), PushSettingsLoad::NotLoaded);
}

}  // namespace
}  // namespace settings
