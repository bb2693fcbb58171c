/*
 * Launches the game against the practice server and checks that the cosmetics it lists can really
 * be used: drawn in a picture, played as sound or moved. The tests first come home, then let the
 * loop run while the downloads arrive in the background, and only then ask the services for what
 * is ready. TryGetReady doesn't wait, so these pauses matter.
 */
#include "assets/emotes/emote_asset_service.h"
#include "assets/kinds/avatar_asset_service.h"
#include "assets/kinds/hand_asset_service.h"
#include "assets/loaders/asset_manager_service.h"
#include "assets/sound_packs/sound_pack_service.h"
#include "engine/draw/moving_texture.h"
#include "inventory/cosmetics/cosmetic_views.h"
#include "match/core/assets/sounds.h"
#include "test/support/start_test.h"

using namespace assets;
using foundation::ServiceLocator;
using inventory::StickerView;

struct ServerCosmetics : test::StartTest {};

TEST_F(ServerCosmetics, OwnedOnesComeFirstAndThenAllThatTheServerLists) {
    Launch();
    ASSERT_TRUE(ComesHome());
    // One second is enough for the owned sticker but comes before the rest of the catalogue, which
    // is how the order shows. The ten seconds below are for the others.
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
        // An empty catalogue would pass the loop without checking anything.
        EXPECT_FALSE(ids.empty());
        for (auto& id : ids) {
            const CosmeticVisual visual = source.TryGetReady(id);
            // The assertion leaves only this lambda, so the sets after it are still shown and
            // checked.
            ASSERT_TRUE(visual) << id;
            EXPECT_EQ(visual.IsSpine() ? visual.SkeletonDataAsset->Problem() : "", "") << id;

            engine::Node& node = sheet.AddChild(id);
            node.rect.SetSize({220, 380});
            // Four to a row, centred on x = 0. The sixth item has shown = 5, so it stands in
            // column 1 at -125 and in row 1 at 280. The count goes on over all three sets, so they
            // share one grid.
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
    // The animation's name arrives with the asset itself, here through the loader that is
    // registered by this name.
    EXPECT_EQ(Result(GetLoader("local_then_online").GetAssetAsync("sticker_spine_owl")).ManifestAnimation, "sway");
}

TEST_F(ServerCosmetics, ItsEmotesHaveSoundsAndItsGifMoves) {
    Launch();
    ASSERT_TRUE(ComesHome());
    test::RunFor(10);
    auto& emotes = ServiceLocator::Find<EmoteAssetService>();
    EXPECT_FALSE(emotes.CatalogIds().empty());
    for (auto& id : emotes.CatalogIds()) {
        // Both views of an emote must be ready before it is loaded in full, with its skeleton and
        // its sound.
        ASSERT_TRUE(emotes.Sendable().TryGetReady(id) && emotes.Coupons().TryGetReady(id)) << id;
        const Emote emote = Result(emotes.Load(id));
        EXPECT_EQ(emote->Skeleton->Problem(), "") << id;
        EXPECT_GT(engine::Sound::Length(emote->HitSound), 0) << id;
    }
    EXPECT_TRUE(engine::FrameSourceOf(StickerView::TryGetReady("dancer").Sprite.texture));
}

TEST_F(ServerCosmetics, ItsNarratorSpeaksEveryVoiceLineOfAMatch) {
    using Id = match::SoundTypeAssetUniqueIdentifier;
    Launch();
    ASSERT_TRUE(ComesHome());
    auto& packs = ServiceLocator::Find<SoundPackService>();
    EXPECT_GT(engine::Sound::Length(Result(packs.LoadPreview("robot"))), 1);
    // The preview above needs no selection. The pack is selected before the manager is made, and
    // the manager then has five seconds to bring in its clips.
    packs.Select("robot");
    auto sounds = engine::Make<match::SFXViewManager>();
    test::RunFor(5);
    for (Id id : engine::EnumAll<Id>()) {
        const auto sound = match::SoundAsset::Of(id);
        ASSERT_FALSE(sound.audioClips.empty()) << engine::EnumName(id);
        // Must hold both ways: voice lines come from the selected pack, and other sounds must not.
        EXPECT_EQ(sound.audioClips[0].find("/SoundPacks/robot/") != std::string::npos, sound.voiceLine)
            << engine::EnumName(id);
    }
    // Releasing the manager takes the pack's clips away again, so the voice line is back at the
    // built-in narrator.
    sounds = {};
    EXPECT_EQ(match::SoundAsset::Of(Id::AskDoctor).audioClips, std::vector<std::string>{"narrator/fa/AskDoctor"});
}
