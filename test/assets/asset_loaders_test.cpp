/*
 * Checks how assets are looked up in the build, on a scripted server and in both together. Local
 * lookups go by kind and id over a list of entries, while the online service first needs a table
 * of links. Several tests build their own local loader from parsed entries, and the others use the
 * installed ones by name. Pictures from the server are told apart by their width, since the same
 * id may exist on both sides.
 */
#include "assets/avatars/avatar_image.h"
#include "assets/loaders/asset_manager_service.h"
#include "assets/loaders/local_asset_loader.h"
#include "assets/loaders/online_asset_service.h"
#include "foundation/settings/restriction_service.h"
#include "test/assets/assets_test.h"

using namespace assets;
using engine::Json;
using foundation::ServiceLocator;

namespace {

struct AssetLoadersTest : test::AssetsTest {
    void SetLinks(const char* links) {
        ServiceLocator::Find<OnlineAssetService>().SetLinks({{"assets", Json::Parse(links)}});
    }
};

}  // namespace

TEST_F(AssetLoadersTest, EveryAssetOfTheBuildLoads) {
    for (auto& entry : DynamicAsset::All()) {
        const BaseAsset asset = GetLoader("local").GetAssetOfType(entry.kind, entry.uniqueID);
        ASSERT_TRUE(asset) << entry.uniqueID;
        // Entries without a skeleton have no starting animation to check.
        if (!asset.SkeletonDataAsset) continue;
        EXPECT_EQ(asset.SkeletonDataAsset->Problem(), "") << entry.uniqueID;
        EXPECT_TRUE(asset.SkeletonDataAsset->Has(asset.StartingAnimation)) << entry.uniqueID;
    }
    // Loader names are case sensitive, and an unknown one throws instead of giving an empty
    // result.
    EXPECT_THROW(GetLoader("Local"), std::out_of_range);
}

TEST_F(AssetLoadersTest, AnIdIsFoundByItsKindOrElseInTheFirstList) {
    // The kind passed to Parse is a default that an entry can override: "back" comes from the shop
    // list but says it is a Card. The id "x" is in both lists on purpose.
    auto entries = DynamicAsset::Parse(
        Json::Parse(R"({"Default": {"sprite": "avatar_1"}, "x": {"sprite": "avatar_2"}})"), AssetKind::Avatar);
    std::ranges::copy(
        DynamicAsset::Parse(
            Json::Parse(R"({"x": {"sprite": "coin"}, "back": {"kind": "Card", "side": "Back", "sprite": "gem"}})"),
            AssetKind::ShopItem),
        std::back_inserter(entries));
    auto local = engine::Make<LocalAssetLoader>(entries);

    // Without a kind the first entry in list order wins, so the avatar hides the shop item of the
    // same id.
    EXPECT_EQ(local->GetAsset("x").Sprite.name, "avatar_2");
    EXPECT_EQ(local->GetAssetOfType(AssetKind::ShopItem, "x").Sprite.name, "coin");
    EXPECT_FALSE(local->GetAssetOfType(AssetKind::Spine, "x"));
    EXPECT_FALSE(local->GetAssetOfType(AssetKind::ShopItem, "back"));
    EXPECT_EQ(local->GetAssetOfType(AssetKind::Card, "back").Card.Side, CardSide::Back);
    // Asking for sprites goes by content and not by declared kind: two avatars, a shop item and a
    // card make four.
    EXPECT_EQ(local->GetAllAssetsOfType(AssetKind::Sprite).size(), 4u);
    EXPECT_EQ(local->GetDefaultAvatar(Gender::Woman).AssetId, "Default");  // this build has no other
    // Nothing has to be fetched, so even the task for an unknown id is finished at once.
    EXPECT_TRUE(local->GetAssetAsync("nothing").Done());
}

TEST_F(AssetLoadersTest, AHandIsPreviewedByItsLikeOrElseByItsFirstGesture) {
    const auto hands = DynamicAsset::Parse(Json::Parse(R"({"a": {"gestures": {"Vote": "ray", "Like": "up"}},
        "b": {"gestures": {"Challenge": "come", "Dislike": "down"}}, "c": {}})"),
                                           AssetKind::Hand);
    std::vector<std::string> previews;
    for (auto& hand : hands)
        previews.push_back(hand.Convert().Hand.GetPreviewAnimationName());
    // "a" gives "up" although Vote stands before Like, "b" has no Like and gives its first
    // gesture, and "c" has no gestures and gives an empty name.
    EXPECT_EQ(previews, (std::vector<std::string>{"up", "come", ""}));
}

TEST_F(AssetLoadersTest, AnEntryThatAToolMadeIsFoundByItsId) {
    DynamicAsset named{.kind = AssetKind::Sticker};
    // Setting the sprite also supplies the id, here "coin". The copy is made afterwards and gets a
    // random id of its own, which leaves the first entry's id as it was.
    named.SetValues(engine::Sprite::Named("coin"));
    DynamicAsset random = named;
    random.GenerateARandomID(12);
    auto local = engine::Make<LocalAssetLoader>(std::vector{named, random});

    EXPECT_THAT(random.uniqueID, testing::MatchesRegex("[A-Za-z0-9]{12}"));
    for (auto& id : {std::string("coin"), random.uniqueID})
        EXPECT_EQ(local->GetAssetOfType(AssetKind::Sticker, id).Sprite.name, "coin") << id;
}

TEST_F(AssetLoadersTest, TheServerHasWhatTheBuildLacks) {
    http.On("GET", "/cat.png", {.body = Png(3)});
    http.On("GET", "/coin.png", {.body = Png(4)});
    // Ids are trimmed, so the first three entries mean the same sticker. The later link replaces
    // old.png, the blank one doesn't replace cat.png, and the bare 5 is skipped.
    SetLinks(
        R"([{"id": " sticker_cat ", "url": "http://a.example/old.png"}, {"id": "sticker_cat", "url": "http://a.example/cat.png"},
                 {"id": "sticker_cat", "url": " "}, {"id": "coin", "url": "http://a.example/coin.png"}, 5])");
    AssetLoader& both = GetLoader("local_then_online");
    // A download can't be answered on the spot: the online loader throws, while the combined one
    // returns an empty asset until the file is there.
    EXPECT_THROW(GetLoader("online").GetAsset("sticker_cat"), std::logic_error);
    EXPECT_FALSE(both.GetAsset("sticker_cat"));
    // The build goes first, so its own coin is used and the server isn't called.
    EXPECT_EQ(Result(both.GetAssetAsync("coin")).Sprite, engine::Sprite::Named("coin"));
    EXPECT_TRUE(http.calls.empty());

    EXPECT_EQ(Result(both.GetAssetAsync("sticker_cat")).Kind, AssetKind::Sticker);
    EXPECT_EQ(SizeOf(both.GetAsset("sticker_cat").Sprite), 3);
    // Asked directly, the online loader brings the server's coin, known by its 4 pixels.
    EXPECT_EQ(SizeOf(Result(GetLoader("online").GetAssetAsync("coin")).Sprite), 4);
    // An id that both sides have is listed once, and what came from the server stands after the
    // entries of the build.
    EXPECT_EQ(std::ranges::count(both.GetAllAssetsOfType(AssetKind::Sprite), "coin", &BaseAsset::AssetId), 1);
    EXPECT_EQ(both.GetAllAssetsOfType(AssetKind::Sticker).back().AssetId, "sticker_cat");

    // Without a catalogue the stored copy serves.
    Restart();
    EXPECT_EQ(SizeOf(Result(GetLoader("online").GetAssetAsync("sticker_cat")).Sprite), 3);
    // One call each for the cat and the coin, both from before the restart.
    EXPECT_EQ(http.calls.size(), 2u);
}

TEST_F(AssetLoadersTest, AnAvatarThatIsNotOfferedShowsAsItsReplacement) {
    struct OnlyTwo final : engine::Object, foundation::AvatarRestrictionService {
        bool IsAvatarRestricted(const std::string& id) override { return id != "2"; }
        // An empty id stays empty, so "no avatar" isn't turned into avatar 2.
        std::string GetDisplayAvatarId(const std::string& id) override { return id.empty() ? id : "2"; }
    };
    ServiceLocator::Register(engine::Make<OnlyTwo>());
    auto& avatars = ServiceLocator::Find<AvatarAssetService>();
    // "king" is known through the catalogue alone, so the loop below covers a built-in avatar and
    // a remote one.
    avatars.SetRemoteEntries(Json::Parse(R"({"avatars": [{"id": "king", "icon": "http://a.example/king_man.png"}]})"));
    for (auto id : {"1", "king"}) {
        EXPECT_EQ(AvatarImage::GetReadyOrDefault(id).name, "avatar_2");
        EXPECT_EQ(avatars.FullBodies().TryGetReady(id).Id, "2");
        EXPECT_EQ(GetLoader("local").GetAssetOfType(AssetKind::Avatar, id).AssetId, "2");
    }
    // The default avatar isn't exchanged, although the rule above restricts its id too.
    EXPECT_EQ(ServiceLocator::Find<LocalAssetLoader>().GetDefaultAvatar().AssetId, "Default");
}
