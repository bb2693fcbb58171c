#include "assets/kinds/avatar_asset_service.h"
#include "assets/kinds/hand_asset_service.h"
#include "assets/loaders/asset_manager_service.h"
#include "inventory/cosmetics/cosmetic_views.h"
#include "test/support/start_test.h"

using namespace assets;
using foundation::ServiceLocator;
using inventory::StickerView;

struct ServerCosmetics : test::StartTest {};

TEST_F(ServerCosmetics, OwnedOnesComeFirstAndThenAllThatTheServerLists) {
    Launch();
    ASSERT_TRUE(ComesHome());
    test::RunFor(1);
    EXPECT_TRUE(StickerView::TryGetReady("party"));
    EXPECT_FALSE(StickerView::TryGetReady("owl"));  // not owned

    test::RunFor(10);
    auto& avatars = ServiceLocator::Find<AvatarAssetService>();
    auto& stickers = ServiceLocator::Find<StickerAssetService>();
    auto& hands = ServiceLocator::Find<HandAssetService>();
    engine::Node& sheet = Root().AddChild("Sheet").Add<engine::Canvas>().GetNode();
    sheet.Find<engine::Canvas>()->order = 1000;
    engine::Templates::Build("Background", sheet);
    int shown = 0;
    auto show = [&](CosmeticSource& source, const std::vector<std::string>& ids) {
        EXPECT_FALSE(ids.empty());
        for (auto& id : ids) {
            const CosmeticVisual visual = source.TryGetReady(id);
            ASSERT_TRUE(visual) << id;
            EXPECT_EQ(visual.IsSpine() ? visual.SkeletonDataAsset->Problem() : "", "") << id;

            engine::Node& node = sheet.AddChild(id);
            node.rect.SetSize({220, 380});
            node.rect.position = {(shown % 4 - 1.5) * 250, 700 - shown / 4 * 420.0};
            ++shown;
            auto& image = node.Add<engine::Image>();
            image.keep_aspect = true;
            inventory::CosmeticSlot::For(image).Show({.source = &source, .id = id});
        }
    };
    show(avatars.FullBodies(), avatars.CatalogIds());
    show(stickers, stickers.CatalogIds());
    show(hands, hands.CatalogIds());
    Picture("server_cosmetics");
    EXPECT_EQ(Result(GetLoader("local_then_online").GetAssetAsync("sticker_spine_owl")).ManifestAnimation, "sway");
}
