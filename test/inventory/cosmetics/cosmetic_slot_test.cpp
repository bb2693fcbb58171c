/*
 * Exercises the slot that shows a cosmetic, either a picture or a skeleton, on an image or a
 * skeleton graphic. A fake source decides what is ready at once and hands out loads that stay open
 * until a test completes them, so each test controls when a result arrives relative to other
 * events. Loads are addressed by the order in which they started, and the callbacks append to one
 * shared list that shows both outcome and order.
 */
#include "inventory/cosmetics/cosmetic_slot.h"

#include <gmock/gmock.h>

#include "assets/avatars/avatar_image.h"
#include "test/assets/assets_test.h"

using namespace engine;
using assets::CosmeticVisual;
using inventory::CosmeticSlot;
using testing::ElementsAre;

namespace {

CosmeticVisual PictureOf(const std::string& name) { return {.Id = name, .Sprite = Sprite::Named(name)}; }
CosmeticVisual Ghost() { return {.Id = "ghost", .SkeletonDataAsset = SkeletonData::Named("sticker_ghost")}; }

/// The test answers its loads.
struct FakeSource final : Object, assets::CosmeticSource {
    CosmeticVisual PlaceholderFor(const std::string&) const override { return placeholder; }
    CosmeticVisual Missing() const override { return PictureOf("question"); }
    // Just the id "ready" can be served at once; any other id gets an empty visual, which sends
    // the slot on to Load.
    CosmeticVisual TryGetReady(const std::string& id) const override {
        return id == "ready" ? ready : CosmeticVisual();
    }
    // Each call appends an open completion, so the first load of a test has index 0, the next
    // index 1, and a retry adds another.
    Task<CosmeticVisual> Load(std::string) override { return loads.emplace_back().Result(); }
    void AllowRetry(const std::string&) override { ++retries; }
    bool CanRetry(const std::string& id) const override { return id != "unknown"; }

    CosmeticVisual placeholder;
    CosmeticVisual ready;
    std::vector<Completion<CosmeticVisual>> loads;
    int retries = 0;
};

struct CosmeticSlotTest : test::AssetsTest {
    // Source, id and callbacks are overwritten here, so a caller's request matters just for its
    // other options, such as centerSticker. A failure is recorded with the requested id, a success
    // with the id of the visual.
    CosmeticSlot& Show(engine::Graphic& host, const std::string& id, CosmeticSlot::Request request = {}) {
        request.source = source.get();
        request.id = id;
        request.callbacks = {{source.get(), [this](const CosmeticVisual& visual) { calls.push_back(visual.Id); }},
                             {source.get(), [this, id] { calls.push_back("failed " + id); }}};
        CosmeticSlot::For(host).Show(request);
        return CosmeticSlot::For(host);
    }
    // The frame lets the waiting slot pick up the result. The index is checked, so answering a
    // load that was not started throws.
    void Answer(std::size_t load, CosmeticVisual visual) {
        source->loads.at(load).Set(visual);
        loop.Frame();
    }
    // A sign that exists but is switched off counts as absent.
    template <class Sign> bool Has(Node& node) {
        auto* sign = node.FindBelow<Sign>();
        return sign && sign->GetNode().ActiveSelf();
    }

    Own<FakeSource> source = Make<FakeSource>();
    std::vector<std::string> calls;
    Image& image = Graphic<Image>("Image");
    SkeletonGraphic& spine = Graphic<SkeletonGraphic>("Spine");
};

}  // namespace

TEST_F(CosmeticSlotTest, WhatIsReadyShowsAtOnceAndWhatIsLoadedFadesIn) {
    source->ready = PictureOf("coin");
    source->placeholder = PictureOf("clock");
    Show(image, "ready");
    // No frame has run yet, so a ready visual must be reported inside Show itself. It also starts
    // no load, which is why gem is load 0.
    EXPECT_THAT(calls, ElementsAre("coin"));
    EXPECT_FALSE(Has<assets::LoadingSpinner>(image.GetNode()));

    Show(image, "gem");
    EXPECT_EQ(image.sprite.name, "clock");
    EXPECT_TRUE(Has<assets::LoadingSpinner>(image.GetNode()));
    Answer(0, PictureOf("gem"));
    EXPECT_EQ(image.sprite.name, "gem");
    // One frame after the answer the new picture is in place but still mostly transparent; Settle
    // lets the fade finish.
    EXPECT_LT(image.render_alpha, 0.5);
    EXPECT_FALSE(Has<assets::LoadingSpinner>(image.GetNode()));
    Settle();
    EXPECT_EQ(image.render_alpha, 1);

    // An empty id fails at once, without a load to answer.
    Show(image, "");
    EXPECT_THAT(calls, ElementsAre("coin", "gem", "failed "));
}

TEST_F(CosmeticSlotTest, AViewThatWasNeverActiveLoadsToo) {
    Node& hidden = canvas->AddChild("Hidden");
    // The parent is switched off before the host is added, so the host has not been active when
    // its load is answered.
    hidden.SetActive(false);
    auto& host = hidden.AddChild("Host").Add<Image>();
    Show(host, "gem");
    Answer(0, Ghost());
    hidden.SetActive(true);
    Settle();
    EXPECT_TRUE(hidden.FindBelow<SkeletonGraphic>()->OnScreen());
}

TEST_F(CosmeticSlotTest, ALateResultIsDropped) {
    source->placeholder = PictureOf("clock");
    const std::vector<std::pair<const char*, std::function<void()>>> meanwhile{
        {"a newer request", [&] { Show(image, "other"); }},
        {"a cancel", [&] { CosmeticSlot::For(image).Cancel(); }},
        {"other code's picture", [&] { image.sprite = Sprite::Named("coin"); }},
        {"an avatar", [&] { assets::AvatarImage::SetAvatarIcon(image, "1"); }}};
    for (auto& [name, happen] : meanwhile) {
        // Taken before Show, the count is the index of the load that Show is about to start. The
        // newer request adds a second load after it, which is left open.
        const std::size_t load = source->loads.size();
        Show(image, "gem");
        happen();
        Answer(load, PictureOf("gem"));
        EXPECT_NE(image.sprite.name, "gem") << name;
    }

    Show(spine, "gem");
    spine.SetData(SkeletonData::Named("hand"));
    Answer(source->loads.size() - 1, Ghost());
    EXPECT_EQ(spine.Data()->name, "hand");
    // A dropped result reports neither success nor failure, and neither does a cancel.
    EXPECT_TRUE(calls.empty());
}

TEST_F(CosmeticSlotTest, AFailureIsRetriedByATapOrWhenTheNetworkReturns) {
    Show(image, "unknown");
    // An empty visual counts as a failure and brings up the source's missing picture. CanRetry
    // refuses this id, so there is no retry icon and reconnecting does nothing.
    Answer(0, {});
    EXPECT_EQ(image.sprite.name, "question");
    EXPECT_FALSE(Has<assets::RetryIcon>(image.GetNode()));
    Reconnect();
    EXPECT_EQ(source->retries, 0);

    spine.GetNode().SetActive(false);
    Show(image, "gem");
    // A load that throws ends like an empty one, with a failed callback, but also logs one error.
    source->loads.at(1).Fail(std::make_exception_ptr(std::runtime_error("no disk")));
    Settle();
    EXPECT_EQ(TakeErrors().size(), 1u);
    Pointer::Tap(image.GetNode());
    EXPECT_EQ(source->retries, 1);
    Answer(2, {});

    image.GetNode().SetActive(false);
    Reconnect();
    EXPECT_EQ(source->retries, 1);  // nobody sees it
    image.GetNode().SetActive(true);
    Reconnect();
    Answer(3, PictureOf("gem"));
    // Once the picture has arrived, another reconnect must not load again, so the count stays at
    // 2.
    Reconnect();
    EXPECT_EQ(source->retries, 2);
    EXPECT_FALSE(Has<assets::RetryIcon>(image.GetNode()));
    EXPECT_THAT(calls, ElementsAre("failed unknown", "failed gem", "failed gem", "gem"));
}

TEST_F(CosmeticSlotTest, ASkeletonInAnImageIsFittedIntoAChild) {
    source->ready = Ghost();
    image.color = Color::Hex(0x808080);
    auto& slot = Show(image, "ready");
    auto& child = *image.GetNode().At("CosmeticSpine").Find<SkeletonGraphic>();
    // The image is switched off while the child draws in its place, so the child has to take over
    // its colour.
    EXPECT_FALSE(image.SwitchedOn());
    EXPECT_EQ(child.color, image.color);
    EXPECT_EQ(child.Playing(), "animation");

    // Resizing alone must refit the skeleton, without another Show. In a 400 by 100 box the height
    // is the limit, so the scaled pose is exactly 100 high and stays centred.
    image.GetNode().rect.SetSize({400, 100});
    Settle();
    const Area pose = child.AnimationBounds("animation");
    EXPECT_NEAR(pose.h * child.GetNode().rect.scale.y, 100, 0.01);
    EXPECT_NEAR((child.GetNode().rect.ToWorld() * pose.Center() - image.GetNode().rect.WorldPosition()).Length(), 0,
                0.01);

    slot.Cancel();
    EXPECT_TRUE(image.SwitchedOn());
    // The child is switched off, not removed, when the image takes over again.
    EXPECT_FALSE(child.GetNode().ActiveSelf());
}

TEST_F(CosmeticSlotTest, APictureInASkeletonGraphicTakesThePlaceholdersBox) {
    source->ready = PictureOf("coin");
    Show(spine, "ready");
    Node& picture = spine.GetNode().At("CosmeticPicture");
    // Without a placeholder skeleton to measure, the picture is 200 by 200.
    EXPECT_EQ(picture.rect.Size(), (Vec2{200, 200}));

    spine.SetData(Ghost().SkeletonDataAsset, "animation");
    // The bounds have to be read before Show, which clears the graphic's skeleton once the picture
    // replaces it.
    const Area box = spine.DrawnBounds();
    source->placeholder = Ghost();
    Show(spine, "ready");
    EXPECT_EQ(picture.rect.Size(), box.Size());
    EXPECT_EQ(picture.rect.LocalPosition(), box.Center());
    EXPECT_EQ(spine.Data(), nullptr);
}

TEST_F(CosmeticSlotTest, ASkeletonGraphicIsHandedBackAsItWas) {
    const Material gold{Color::Hex(0xFFD866)};
    source->ready = Ghost();
    source->ready.CatalogMaterial = gold;
    // With the pivot in the corner, centring has to move the offset to bring the drawing to {100,
    // 100}. The unusual offset and alpha make it visible below whether Cancel restores the old
    // values or mere defaults.
    spine.GetNode().rect.pivot = {0, 0};
    spine.offset = {3, 4};
    spine.render_alpha = 0.5;

    auto& slot = Show(spine, "ready", {.centerSticker = true});
    EXPECT_NEAR((spine.DrawnBounds().Center() - Vec2{100, 100}).Length(), 0, 0.01);
    EXPECT_EQ(spine.material, gold);
    // This id is not ready, so the skeleton already on show is frozen while the load is open.
    Show(spine, "slow");
    EXPECT_TRUE(spine.frozen);
    slot.Cancel();
    EXPECT_FALSE(spine.frozen);
    EXPECT_EQ(spine.material, std::nullopt);
    EXPECT_EQ(spine.offset, (Vec2{3, 4}));
    EXPECT_EQ(spine.render_alpha, 0.5);

    const Material own{Color::Hex(0x0000FF)};
    // A material set on the graphic itself takes precedence over the catalog's gold one.
    spine.material = own;
    Show(spine, "ready");
    EXPECT_EQ(spine.material, own);
}
