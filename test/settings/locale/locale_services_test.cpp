/*
 * Checks how the build's locale and restriction settings decide which player names and avatars are
 * shown. Names are replaced only if the restriction service says so and the locale has a pool,
 * while avatars depend on the locale's list alone. Replacements are picked by a stable hash, so
 * the same input gets the same substitute each time.
 */
#include "settings/locale/locale_services.h"

#include "engine/device/texts.h"
#include "settings/locale/avatar_restriction_service_implementation.h"
#include "settings/locale/player_name_localization_service_implementation.h"
#include "settings/locale/restriction_service_implementation.h"
#include "test/support/game_test.h"

using namespace settings;
using engine::Texts;
using foundation::ServiceLocator;

namespace {

struct LocaleServices : test::GameTest {
    LocaleServices() { ServiceLocator::Init(); }
    // The locale is shared by the whole process, so it is put back for the tests that run
    // afterwards.
    ~LocaleServices() override { Texts::SetLocale("fa"); }
};

// The digests begin with 900150983cd2 and d41d8cd98f00: both have their top bit set.
TEST(StableBucket, IsTheUnsignedStartOfTheMd5) {
    // Read as a signed number, this start would be negative and give a remainder of -24 instead of
    // 272, which is no usable index.
    EXPECT_EQ(GetStableBucketIndex("abc", 1000), 0x90015098u % 1000);
    EXPECT_EQ(GetStableBucketIndex("", 7), 0xd41d8cd9u % 7);
}

TEST_F(LocaleServices, TheBuildSelectsPersianAndRestrictsNothing) {
    Texts::SetLocale("en");
    RestrictionServiceInstaller().Install();
    PlayerNameLocalizationServiceInstaller().Install();
    AvatarRestrictionServiceInstaller().Install();
    EXPECT_EQ(Texts::Locale(), "fa");
    EXPECT_EQ(foundation::GetDisplayAvatarId("99"), "99");

    // Installing has switched the locale to Persian, so English is set again to see the services
    // under a locale that the configuration does restrict.
    Texts::SetLocale("en");
    EXPECT_TRUE(RestrictionConfig::Load()->IsLocaleRestricted("en"));
    EXPECT_FALSE(ServiceLocator::Find<foundation::RestrictionService>().IsRestricted());
    EXPECT_EQ(foundation::DisplayName("سارا"), "سارا");
    EXPECT_NE(foundation::GetDisplayAvatarId("99"), "99") << "avatars follow the locale alone";
}

TEST_F(LocaleServices, ARestrictedBuildReplacesNamesThatAreNotLatin) {
    struct Restricted final : engine::Object, foundation::RestrictionService {
        bool IsRestricted() override { return true; }
    };
    ServiceLocator::Register(engine::Make<Restricted>());
    const std::vector<std::string> pool = {"Ash", "Elm", "Oak"};
    // English is listed twice; the expected names below come from the first pool.
    auto names = engine::Make<PlayerNameLocalizationServiceImplementation>(
        PlayerNameLocalizationConfig{{{"en", pool}, {"en", {"Second"}}}});
    EXPECT_EQ(names->GetDisplayName("سارا"), "سارا") << "Persian has no pool";

    Texts::SetLocale("en");
    // U+024F is the last character that still counts as Latin and U+0250 the first that doesn't.
    // One character outside the range is enough to replace the whole name.
    for (const std::string kept : {"", "Zoë", "\u024F"})
        EXPECT_EQ(names->GetDisplayName(kept), kept);
    for (const std::string replaced : {"سارا", "Sara \u0250", "Sara 🙂"})
        EXPECT_EQ(names->GetDisplayName(replaced), pool[GetStableBucketIndex(replaced, pool.size())]);
}

TEST_F(LocaleServices, AvatarsOffTheListBecomeOneOnIt) {
    const auto allowing = [](std::vector<std::string> ids) {
        return engine::Make<AvatarRestrictionServiceImplementation>(AvatarRestrictionConfig{{{"fa", ids}}});
    };
    auto two = allowing({"a", "b"});
    EXPECT_EQ(two->GetDisplayAvatarId("b"), "b");
    // The hash of "abc" starts with an even number, which agrees with index 0 of two. Ids are
    // compared with case, so "A" is not on the list, while an empty id is left alone.
    EXPECT_EQ(two->GetDisplayAvatarId("abc"), "a");
    EXPECT_TRUE(two->IsAvatarRestricted("A"));
    EXPECT_FALSE(two->IsAvatarRestricted(""));

    // An empty list restricts each id but offers no substitute, so the id is returned unchanged. A
    // missing configuration restricts nothing.
    auto none = allowing({});
    EXPECT_TRUE(none->IsAvatarRestricted("a"));
    EXPECT_EQ(none->GetDisplayAvatarId("a"), "a");

    EXPECT_FALSE(engine::Make<AvatarRestrictionServiceImplementation>(std::nullopt)->IsAvatarRestricted("a"));
}

}  // namespace
