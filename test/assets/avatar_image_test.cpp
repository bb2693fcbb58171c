/*
 * Checks which sprite an image shows for an avatar id: a built-in one, a placeholder, or a
 * download that arrives later. The fixture hands the avatar service a catalogue, SetAvatarIcon
 * starts the work on an image, and the loop then has to run before a download can land. A later
 * call for the same image takes the place of the earlier one. When a download fails, a retry sign
 * appears, and either a tap or the return of the network starts another attempt.
 */
#include "assets/avatars/avatar_image.h"

#include "assets/images/picture_sign.h"
#include "assets/images/remote_image.h"
#include "engine/view/button.h"
#include "test/assets/assets_test.h"

using namespace assets;

namespace {

struct AvatarImageTest : test::AssetsTest {
    AvatarImageTest() {
        foundation::ServiceLocator::Find<AvatarAssetService>().SetRemoteEntries(
            engine::Json::Parse(R"({"version": 4, "avatars": [
            {"id": " queen ", "version": 1, "icon": "http://a.example/queen_woman.png"},
            {"id": "queen", "version": 2, "icon": "http://a.example/queen_woman.png",
             "content": {"type": "spine", "url": "http://a.example/queen.zip"}},
            {"id": "7", "icon": "http://a.example/seven.png"}, {"id": ""}, {"icon": "http://a.example/nobody.png"}, 5,
            {"id": "human", "icon": "http://a.example/human_2.png", "gender": "other"}]})"));
    }
    // The sign may not exist yet or may exist but be hidden, and both count as no offer.
    // ActiveSelf looks at the sign's own state, so the answer doesn't depend on whether a parent
    // is switched off.
    static bool Offers(engine::Node& node) {
        auto* retry = node.FindBelow<RetryIcon>();
        return retry && retry->GetNode().ActiveSelf();
    }
};

}  // namespace

TEST_F(AvatarImageTest, ThoseOfTheBuildAreThereAtOnce) {
    auto& image = Graphic<engine::Image>();
    std::vector<std::string> applied;
    AvatarImage::SetAvatarIcon(image, "7", {&image, [&](engine::Sprite sprite) { applied.push_back(sprite.name); }});
    EXPECT_EQ(applied, std::vector<std::string>{"avatar_7"});  // the catalogue has another one
    // Empty, unknown and path-like ids end at the same plain picture, and none of them leads to a
    // request.
    for (auto [id, shown] : std::vector<std::pair<std::string, std::string>>{{"", "avatar_default"},
                                                                             {"999", "avatar_default"},
                                                                             {"../avatar_1", "avatar_default"},
                                                                             {"nobody", "avatar_default"}}) {
        AvatarImage::SetAvatarIcon(image, id);
        EXPECT_EQ(image.sprite.name, shown) << id;
    }
    EXPECT_TRUE(http.calls.empty());
    EXPECT_EQ(TimesLogged("[CosmeticFallback] Avatar '999' (icon) is using fallback art."), 1);

    auto& avatars = foundation::ServiceLocator::Find<AvatarAssetService>();
    // The two queens become one after trimming, and the entries with an empty id, without an id,
    // or that aren't objects are left out. The order of the catalogue is kept.
    EXPECT_EQ(avatars.CatalogIds(), (std::vector<std::string>{"queen", "7", "human"}));
    EXPECT_EQ(GetGender("queen"), Gender::Woman);
    // The catalogue gives "other", which counts as Man here.
    EXPECT_EQ(GetGender("human"), Gender::Man);
    EXPECT_EQ(GetGender("2"), Gender::Woman);
}

/// The profile of another player may hold anything.
TEST_F(AvatarImageTest, AnEndlessIdShowsThePlainAvatar) {
    auto& image = Graphic<engine::Image>();
    AvatarImage::SetAvatarIcon(image, std::string(20'000'000, '7'));
    EXPECT_EQ(image.sprite.name, AvatarImage::GetDefault("").name);
    // The key is already empty at 65 characters, so an overlong id never becomes a name to look up
    // or store.
    EXPECT_EQ(AvatarAssetService::Key(std::string(65, '7'), AvatarPart::Icon), "");
}

TEST_F(AvatarImageTest, AShadowStandsThereUntilTheyCome) {
    http.On("GET", "/queen_woman.png", {.body = Png(9), .delay = 1});
    auto& image = Graphic<engine::Image>();
    // Collects widths: the placeholder is reported first and the downloaded picture second, hence
    // the wait for two entries.
    std::vector<int> applied;
    AvatarImage::SetAvatarIcon(image, "queen",
                               {&image, [&](engine::Sprite sprite) { applied.push_back(SizeOf(sprite)); }});
    EXPECT_EQ(image.sprite.name, "avatar_default_woman");
    auto& other = Graphic<engine::Image>();
    AvatarImage::SetAvatarIcon(other, "queen");
    // The request for "queen" is still on its way when the image gets a new id, and its late
    // result must not overwrite avatar 3.
    AvatarImage::SetAvatarIcon(other, "3");  // a row of a list that shows somebody else by now
    ASSERT_TRUE(RunUntil([&] { return applied.size() == 2; }));
    EXPECT_EQ(applied[1], 9);
    // Gives a late result the chance to land on the wrong image before it is checked.
    Settle();
    EXPECT_EQ(other.sprite.name, "avatar_3");
    EXPECT_EQ(SizeOf(AvatarImage::GetReadyOrDefault("queen")), 9);
    // Two images asked for the same picture and shared one download.
    EXPECT_EQ(http.calls.size(), 1u);
}

TEST_F(AvatarImageTest, AFailureCanBeTappedAndTheNetworkBringsIt) {
    http.On("GET", "/queen_woman.png", {.fault = engine::HttpResponse::Fault::Unreachable});
    int opened = 0;
    std::vector<engine::Image*> seats;
    for (auto name : {"A", "B", "C"}) {
        auto& node = canvas->AddChild(name);
        node.rect.SetSize({200, 200});
        // Seats are 200 high and 300 apart, so a tap on one can't hit its neighbour.
        node.rect.position = {0, 300.0 * double(seats.size())};
        seats.push_back(&node.Add<engine::Image>());
        node.Add<engine::Button>().clicked.Add(&node, [&] { ++opened; });
        AvatarImage::SetAvatarIcon(*seats.back(), "queen");
    }
    ASSERT_TRUE(RunUntil([&] { return Offers(*canvas->Named("A")); }, 30));
    EXPECT_EQ(seats[0]->sprite.name, "avatar_default_woman");
    Picture("avatar_retry");

    // The server answers from now on, but the signs stay until something starts a new attempt.
    http.On("GET", "/queen_woman.png", {.body = Png(9)});
    engine::Pointer::Tap(*canvas->Named("A"));
    EXPECT_EQ(opened, 1);  // the picture is still a button
    ASSERT_TRUE(RunUntil([&] { return SizeOf(seats[0]->sprite) == 9; }, 5));
    EXPECT_FALSE(Offers(*canvas->Named("A")));

    // Hidden before the network goes away, so that its return finds B visible and C not.
    canvas->Named("C")->SetActive(false);
    device.reach = engine::Device::Reach::None;
    loop.Run(1.5);
    device.reach = engine::Device::Reach::Mobile;
    ASSERT_TRUE(RunUntil([&] { return SizeOf(seats[1]->sprite) == 9; }, 5));
    EXPECT_TRUE(Offers(*canvas->Named("C")));  // nobody sees it now

    // Cancelling takes the sign away even on an image that is switched off.
    AvatarImage::Cancel(*seats[2]);
    EXPECT_FALSE(Offers(*canvas->Named("C")));
}
