/*
 * Follows a picture from its address to the ImageAsset a view receives, and checks how containers
 * are looked up by class. A container shapes downloads like its default sprite, keeps the good
 * ones and answers with the default when there is none. Restart empties the loader's memory
 * between two requests, which shows what the container itself has kept.
 */
#include "shop/package/views/vorn_asset_provider.h"
#include "test/assets/assets_test.h"

namespace shop {
namespace {

using engine::Sprite;

class ShopAssets : public test::AssetsTest {
protected:
    /// 100 pixels wide and high, with its pivot at pixel (50, 25).
    static Sprite Default() {
        Sprite sprite = Sprite::Of(engine::Texture::Decode(Png(100)));
        sprite.pivot = {0.5, 0.25};
        // Borders and scale are set to values of their own, so the tests can see each one carried
        // over to a download.
        sprite.left = 12;
        sprite.top = 8;
        sprite.pixelsPerUnit = 2;
        return sprite;
    }
    const std::string url = "http://a.example/badge.png";
    engine::Own<BadgeAssetContainer> badges = engine::Make<BadgeAssetContainer>(Default());
};

TEST_F(ShopAssets, ADownloadIsShapedLikeTheDefaultSpriteAndKept) {
    http.On("GET", "/badge.png", {.body = Png(200)});
    const ImageAsset badge = Result(badges->GetAsset(url));
    EXPECT_EQ(badge.ID, url);
    EXPECT_EQ(SizeOf(badge.Icon), 200);
    EXPECT_EQ(badge.Icon.left, 12);
    EXPECT_EQ(badge.Icon.top, 8);
    EXPECT_EQ(badge.Icon.pixelsPerUnit, 2);
    // The pivot keeps its pixel, not its fraction: pixel (50, 25) of a picture 200 wide and high
    // is (0.25, 0.125).
    EXPECT_DOUBLE_EQ(badge.Icon.pivot.x, 0.25);
    EXPECT_DOUBLE_EQ(badge.Icon.pivot.y, 0.125);

    Restart();  // the loader forgets what it had in memory
    auto again = badges->GetAsset(url);
    // Done without running the loop, so the answer comes from the container and not from a new
    // download.
    EXPECT_TRUE(again.Done());
    EXPECT_EQ(Result(again).Icon.texture, badge.Icon.texture);
}

TEST_F(ShopAssets, AFailureGivesTheDefaultAndIsNotKept) {
    http.On("GET", "/badge.png", {.status = 404});
    const ImageAsset failed = Result(badges->GetAsset(url));
    EXPECT_EQ(failed.ID, url);
    EXPECT_EQ(SizeOf(failed.Icon), 100);
    EXPECT_EQ(TimesLogged("Could not load " + url), 1);

    // Without the restart, the second request might be answered from the loader's memory and not
    // reach the new reply.
    Restart();
    http.On("GET", "/badge.png", {.body = Png(7)});
    EXPECT_EQ(SizeOf(Result(badges->GetAsset(url)).Icon), 7);
    // The failed result carries a task for the real picture, which a later successful request for
    // the same address fulfils.
    ASSERT_TRUE(failed.Awaited);
    EXPECT_EQ(SizeOf(Result(*failed.Awaited).Icon), 7) << "whoever shows the default gets it, too";
}

TEST_F(ShopAssets, NoAddressIsSilentButAnEmptyOneWarns) {
    // Both calls give the default sprite, 100 pixels wide. The log count is a running total, so it
    // must still be 0 before the empty string is tried.
    EXPECT_EQ(SizeOf(Result(badges->GetAsset(std::nullopt)).Icon), 100);
    EXPECT_EQ(TimesLogged("URL is null or empty."), 0);
    EXPECT_EQ(SizeOf(Result(badges->GetAsset("")).Icon), 100);
    EXPECT_EQ(TimesLogged("URL is null or empty."), 1);
}

TEST_F(ShopAssets, TheFirstContainerOfAClassIsFound) {
    auto provider = engine::Make<AssetProvider>();
    provider->Add<InfoButtonAssetContainer>(Sprite::Named("information"));
    // A container of another class is no substitute: the lookup gives null until a badge container
    // is added.
    EXPECT_EQ(provider->GetAssetContainer<BadgeAssetContainer>(), nullptr);
    provider->Add<BadgeAssetContainer>(Sprite::Named("coin"));
    provider->Add<BadgeAssetContainer>(Sprite::Named("gem"));
    // Of two containers of one class the one added first answers, hence "coin" and not "gem".
    EXPECT_EQ(Result(provider->GetAssetContainer<BadgeAssetContainer>()->GetAsset({})).Icon.name, "coin");
}

TEST_F(ShopAssets, TheShopsProviderHasItsArtAndKnowsCurrenciesByTheirExactName) {
    auto provider = engine::Make<VornAssetProvider>();  // a missing picture would be logged as an error
    auto* currencies = provider->GetAssetContainer<CurrencyLocalAssetContainer>();
    EXPECT_EQ(Result(currencies->GetAsset("gem")).Icon.name, "gem");
    // The lookup is case-sensitive, and an unknown name falls back to the money bag.
    EXPECT_EQ(Result(currencies->GetAsset("Gem")).Icon.name, "money_bag");
    EXPECT_TRUE(
        Result(provider->GetAssetContainer<PurchaseButtonBackgroundAssetContainer>()->GetAsset({})).Icon.Sliced());
}

}  // namespace
}  // namespace shop
