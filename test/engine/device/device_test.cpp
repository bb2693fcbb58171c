/*
 * Checks the desktop Device: the id it keeps, the links it lets through, and what it says of
 * clipboard, network and time zone. The fixture drops the current device before and after each
 * test, so no remembered id leaks into the next. The tests go through Device::Get(), and the one
 * on links has a recording device note what passes.
 */
#include "engine/device/device.h"

#include "engine/device/store.h"
#include "test/support/game_test.h"
#include "test/support/recording_device.h"

namespace engine {
namespace {

struct DeviceTest : test::GameTest {
    DeviceTest() { Device::Use(nullptr); }  // not one that remembers the id of another test's folder
    ~DeviceTest() override { Device::Use(nullptr); }
};

TEST_F(DeviceTest, TheIdStaysEvenWhenPreferencesAreCleared) {
    std::string id = Device::Get().Id();
    EXPECT_EQ(id.size(), 32u);
    // The id must be kept apart from the preferences, or clearing them would change it.
    Preferences::Clear();
    Device::Use(nullptr);  // as after a restart
    EXPECT_EQ(Device::Get().Id(), id);
}

TEST_F(DeviceTest, OnlyLinksThatTheSystemMayOpenAreOpened) {
    test::RecordingDevice device;
    std::vector<std::string> good = {"https://example.com/a?b=c&d='e'", "HTTP://example.com",
                                     "gloamtide://game?join_lobby?id!5", "https://example.com/بازی",
                                     "mailto:help@example.com?subject=Hello&body=Text%20more"};
    // %61 is an encoded "a", so the last link asks for the same attach field as the one before it.
    std::vector<std::string> bad = {"",
                                    "example.com",
                                    "file:///etc/passwd",
                                    "javascript:alert(1)",
                                    "--version",
                                    "https://a b",
                                    "https://a\n",
                                    "https://a`id`",
                                    "mailto:a@b.c?attach=/etc/passwd",
                                    "mailto:a@b.c?%61ttach=/etc/passwd"};
    for (auto& link : good)
        EXPECT_TRUE(Device::Get().OpenLink(link)) << link;
    for (auto& link : bad)
        EXPECT_FALSE(Device::Get().OpenLink(link)) << link;
    EXPECT_EQ(device.links, good);
    // One error for each refused link and none for the good ones.
    EXPECT_EQ(TakeErrors().size(), bad.size());
}

TEST_F(DeviceTest, TheDesktopAnswersSoundly) {
    Device& device = Device::Get();
    device.SetClipboard("کد ۱۲۳");
    EXPECT_EQ(device.Clipboard(), "کد ۱۲۳");
    // Sharing ends in the clipboard here, as the next check shows.
    EXPECT_TRUE(device.Share("a link", ""));
    EXPECT_EQ(device.Clipboard(), "a link");
    EXPECT_EQ(device.Reachability(), Device::Reach::Wifi);
    EXPECT_FALSE(device.TimeZone().empty());
    setenv("TZ", "Asia/Tehran", 1);
    EXPECT_EQ(device.TimeZone(), "Asia/Tehran");
    // 3 hours and 30 minutes: 3 * 60 + 30.
    EXPECT_EQ(device.UtcOffsetMinutes(), 210);
    unsetenv("TZ");
}

}  // namespace
}  // namespace engine
