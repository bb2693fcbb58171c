/*
 * Checks how remote pictures are fetched, kept, retried and put on screen, against scripted server
 * answers. The fixture's callbacks write to one list, heard, and Png(n) gives a picture whose
 * SizeOf is n, so "got 7" tells both that a picture arrived and which one. Time moves on through
 * the loop, so a test can look at an image before, during and after a download. Request counts
 * then show whether an answer came from the server or from a cache.
 */
#include "assets/images/remote_image.h"

#include "assets/images/arrival_pacer.h"
#include "assets/images/chat_remote_sprites.h"
#include "assets/images/image_downloader.h"
#include "assets/images/image_url_by_slug_provider.h"
#include "assets/images/picture_sign.h"
#include "assets/images/remote_image_loader.h"
#include "engine/view/button.h"
#include "net/cache/image_load_manager.h"
#include "test/assets/assets_test.h"

using namespace assets;
using engine::HttpResponse;

namespace {

// Good() and Bad() write to the same list, so comparing heard as a whole also catches a callback
// that came twice, in the wrong order or for an older request.
struct RemoteImageTest : test::AssetsTest {
    std::vector<std::string> heard;
    RemoteImage::Applied Good() {
        return {canvas.Get(), [this](engine::Sprite s) { heard.push_back("got " + std::to_string(SizeOf(s))); }};
    }
    RemoteImage::Failed Bad() {
        return {canvas.Get(), [this] { heard.push_back("failed"); }};
    }
    // False both when no spinner was ever added and when one is still there but switched off.
    static bool Turns(const engine::Graphic& image) {
        auto* spinner = image.GetNode().FindBelow<LoadingSpinner>();
        return spinner && spinner->GetNode().ActiveSelf();
    }
};

}  // namespace

TEST_F(RemoteImageTest, APictureComesBehindASpinnerAndStaysOnTheDevice) {
    http.On("GET", "/banner.png", {.body = Png(7), .delay = 1});
    auto& image = Graphic<engine::Image>();
    // Neither 0 nor 1, so the last check on this image proves that its own alpha came back and not
    // a fixed value.
    image.render_alpha = 0.8;
    // Spaces around the address and capitals in scheme and host must not matter: the plain
    // spelling used below has to find the same stored picture.
    RemoteImage::SetRemoteImage(image, " HTTPS://Pictures.example/banner.png ", Good(), Bad());
    // Half of the server's one second, so the download is surely still under way: the spinner
    // turns and the image itself is hidden.
    loop.Run(0.5);
    EXPECT_TRUE(Turns(image));
    EXPECT_EQ(image.render_alpha, 0);
    ASSERT_TRUE(RunUntil([&] { return !heard.empty(); }));
    EXPECT_EQ(heard, std::vector<std::string>{"got 7"});
    EXPECT_FALSE(Turns(image));
    loop.Run(0.4);
    EXPECT_DOUBLE_EQ(image.render_alpha, 0.8);

    // At once from memory, soon from the device, never again from the server
    auto& raw = Graphic<engine::RawImage>();
    // No frame runs between this call and the check of the texture, so a picture in memory has to
    // be set within the call itself.
    RemoteImage::SetRemoteImage(raw, "https://pictures.example/banner.png", Good());
    EXPECT_EQ(raw.texture, image.sprite.texture);
    Restart();
    EXPECT_TRUE(net::ImageLoadManager::IsTextureInCachedFromUrl("https://pictures.example/banner.png"));
    EXPECT_FALSE(net::ImageLoadManager::IsTextureInCachedFromUrl("https://pictures.example/other.png"));
    EXPECT_EQ(SizeOf(Result(RemoteImage::Load("https://pictures.example/banner.png"))), 7);
    // A second way to load pictures has to find the same stored copy; the request count of 1 at
    // the end covers it too.
    auto images = engine::Make<net::ImageLoadManager>();
    EXPECT_EQ(SizeOf(Result(images->TryDownloadImageFromURL("https://pictures.example/banner.png"))), 7);
    EXPECT_EQ(http.Count("GET", "/banner.png"), 1u);
}

// The slow picture is asked for first and arrives last, after 2 s against 1 s. Without a check for
// the newest request it would replace the quick one. The request that was overtaken must stay
// silent too: neither of its callbacks may run, so heard ends as "got 5" alone.
TEST_F(RemoteImageTest, OnlyTheNewestWishCounts) {
    http.On("GET", "/slow.png", {.body = Png(3), .delay = 2});
    http.On("GET", "/quick.png", {.body = Png(5), .delay = 1});
    auto& image = Graphic<engine::Image>("Twice");
    RemoteImage::SetRemoteImage(image, "http://a.example/slow.png", Good(), Bad());
    RemoteImage::SetRemoteImage(image, "http://a.example/quick.png", Good(), Bad());

    auto& now = Graphic<engine::Image>("Now");
    RemoteImage::SetRemoteImage(now, "http://a.example/slow.png", Good(), Bad());
    auto& overtaken = Graphic<engine::Image>("Overtaken");
    RemoteImage::SetRemoteImage(overtaken, "http://a.example/slow.png", Good(), Bad());
    loop.Run(0.2);
    const auto coin = engine::Sprite::Named("coin");
    // Setting a sprite through RemoteImage withdraws the pending download, so neither callback is
    // heard for this image.
    RemoteImage::SetSpriteNow(now, coin);
    overtaken.sprite = coin;  // by code that knows nothing of downloads
    // One frame has to be enough to notice the foreign sprite, bring the alpha back to 1 and stop
    // the spinner, long before the download ends.
    loop.Frame();
    EXPECT_EQ(overtaken.render_alpha, 1);
    EXPECT_FALSE(Turns(overtaken));

    // Waits until the slow picture has really arrived. Otherwise the checks below could pass just
    // because it was still on its way.
    auto slow = RemoteImage::Load("http://a.example/slow.png");
    EXPECT_EQ(SizeOf(Result(slow)), 3);
    Settle();
    EXPECT_EQ(heard, std::vector<std::string>{"got 5"});
    EXPECT_EQ(SizeOf(image.sprite), 5);
    EXPECT_EQ(now.sprite, coin);
    EXPECT_EQ(overtaken.sprite, coin);

    Graphic<engine::Image>("Closed").GetNode().Destroy();
    // Destroys the node that image belongs to, so image must not be used after this line.
    canvas->Named("Twice")->Destroy();  // a screen that closes while its picture loads
    loop.Run(0.1);
}

// Each bad answer gets three tries, whether the server reports an error, stays silent or sends a
// body that is no picture. A failure leaves the image as it was: its old sprite, alpha 1 and no
// spinner.
TEST_F(RemoteImageTest, WhatCantBeHadFails) {
    struct Case {
        const char* name;
        test::FakeHttp::Script answer;
        std::size_t tries;
    };
    const std::string png = Png(40);
    // The answer of "silent" would take 100 s, yet its three tries must be over within the 90 that
    // RunUntil allows below, so each has to be given up early. "cut" still begins like a real PNG,
    // so looking at the first bytes is not enough to refuse it.
    for (auto& [name, answer, tries] :
         std::vector<Case>{{"missing", {.status = 404}, 3},
                           {"refused", {.fault = HttpResponse::Fault::Refused}, 3},
                           {"silent", {.body = png, .delay = 100}, 3},
                           {"empty", {.body = ""}, 3},
                           {"text", {.body = "<html>Please sign in to this network</html>"}, 3},
                           {"cut", {.body = png.substr(0, png.size() / 2)}, 3},
                           {"no_zip", {.body = "PK\x03\x04 is how a zip begins"}, 3}}) {
        SCOPED_TRACE(name);
        heard.clear();
        // Each case has an address of its own, because a failure is remembered by address and
        // would otherwise stop the next case from asking.
        const std::string path = std::string("/") + name + ".png", url = "http://b.example" + path;
        http.On("GET", path, answer);
        auto& image = Graphic<engine::Image>(name);
        const auto before = image.sprite = engine::Sprite::Named("coin");
        RemoteImage::SetRemoteImage(image, url, Good(), Bad());
        ASSERT_TRUE(RunUntil([&] { return !heard.empty(); }, 90));
        EXPECT_EQ(heard, std::vector<std::string>{"failed"});
        EXPECT_EQ(image.sprite, before);
        EXPECT_EQ(image.render_alpha, 1);
        EXPECT_FALSE(Turns(image));
        EXPECT_EQ(http.Count("GET", path), tries);

        // Nobody asks again for half a minute; then it may be there
        EXPECT_FALSE(Result(RemoteImage::Load(url)));
        EXPECT_EQ(http.Count("GET", path), tries);
        // The good answer is in place before the wait, so the pause alone decides when it is
        // fetched; 31 s is just past its end.
        http.On("GET", path, {.body = png});
        loop.Run(31);
        EXPECT_EQ(SizeOf(Result(RemoteImage::Load(url))), 40);
    }
}

// A failure doesn't end the request. The image goes on trying by itself while it is active, so a
// single SetRemoteImage call can report "failed" first and "got 7" later, and callers must bear
// both.
TEST_F(RemoteImageTest, APictureThatFailedComesWhenItsServerIsMended) {
    http.On("GET", "/banner.png", {.status = 503});
    auto& image = Graphic<engine::Image>();
    image.sprite = engine::Sprite::Named("coin");
    RemoteImage::SetRemoteImage(image, "http://a.example/banner.png", Good(), Bad());
    ASSERT_TRUE(RunUntil([&] { return !heard.empty(); }, 30));
    http.On("GET", "/banner.png", {.body = Png(7)});
    // Hidden before the loop runs on. In the 60 s that follow the server is well again, but
    // nothing may be reported until the node is active.
    image.GetNode().SetActive(false);
    loop.Run(60);
    EXPECT_EQ(heard, std::vector<std::string>{"failed"}) << "nobody sees it";
    image.GetNode().SetActive(true);
    RunUntil([&] { return heard.size() > 1; }, 5);
    EXPECT_EQ(heard, (std::vector<std::string>{"failed", "got 7"}));
    EXPECT_EQ(SizeOf(image.sprite), 7);
    EXPECT_FALSE(image.GetNode().FindBelow<RetryIcon>()) << "a tap belongs to what the picture lies on";
}

TEST_F(RemoteImageTest, APictureThatComesLateCoversNothingDrawnMeanwhile) {
    http.On("GET", "/banner.png", {.status = 503});
    auto& image = Graphic<engine::Image>();
    RemoteImage::SetRemoteImage(image, "http://a.example/banner.png", Good(), Bad());
    ASSERT_TRUE(RunUntil([&] { return !heard.empty(); }, 30));
    // Counted after the first failure, so the wait below ends just when the image's own later try
    // has sent its request.
    const auto calls = http.Count("GET", "/banner.png");
    http.On("GET", "/banner.png", {.body = Png(7), .delay = 5});
    ASSERT_TRUE(RunUntil([&] { return http.Count("GET", "/banner.png") > calls; }, 60));
    const auto coin = engine::Sprite::Named("coin");
    // The new sprite is set while the answer, 5 s long, is on its way. The picture that then
    // arrives must find the image changed and leave it alone.
    image.sprite = coin;
    loop.Run(5);
    EXPECT_EQ(SizeOf(Result(RemoteImage::Load("http://a.example/banner.png"))), 7);
    Settle();
    EXPECT_EQ(image.sprite, coin);
}

// Chat pictures don't keep the half minute's pause after a failure: the second Load asks the
// server at once. The picture is then held in memory, so another Load and TryGetReady add no
// request, and the count rises by exactly one.
TEST_F(RemoteImageTest, AChatPictureThatFailedIsTriedAgainAtOnce) {
    foundation::ServiceLocator::Register(engine::Make<net::ImageLoadManager>());
    const std::string url = "http://a.example/chat.png";
    http.On("GET", "/chat.png", {.status = 404});
    EXPECT_FALSE(Result(ChatRemoteSprites::Load(url)));
    const auto failedAttempts = http.Count("GET", "/chat.png");

    http.On("GET", "/chat.png", {.body = Png(6)});
    EXPECT_EQ(SizeOf(Result(ChatRemoteSprites::Load(url))), 6);
    EXPECT_EQ(SizeOf(Result(ChatRemoteSprites::Load(url))), 6);
    EXPECT_EQ(SizeOf(ChatRemoteSprites::TryGetReady(url)), 6);
    EXPECT_EQ(http.Count("GET", "/chat.png"), failedAttempts + 1);
}

// An ordinary image goes to alpha 0 while it waits. One whose node has a Mask must stay at 1,
// though the spinner turns as usual.
TEST_F(RemoteImageTest, AMaskStaysInSightWhileItsPictureLoads) {
    http.On("GET", "/frame.png", {.body = Png(7), .delay = 1});
    auto& image = Graphic<engine::Image>();
    image.GetNode().Add<engine::Mask>();
    RemoteImage::SetSprite(image, {}, RemoteImage::Load("http://a.example/frame.png"), Good());
    loop.Run(0.5);
    EXPECT_TRUE(Turns(image));
    EXPECT_EQ(image.render_alpha, 1);
    EXPECT_TRUE(RunUntil([&] { return SizeOf(image.sprite) == 7; }));
}

TEST_F(RemoteImageTest, ASourceThatThrowsGivesNoPicture) {
    struct Broken final : engine::Object, RemoteSpriteSource {
        engine::Sprite TryGetReady(const std::string&) override { return {}; }
        // Not a coroutine, so the exception leaves the call itself and no task is ever returned.
        // LoadOr has to catch it there as well as while waiting.
        engine::Task<engine::Sprite> Load(const std::string&) override { throw std::runtime_error("broken"); }
    };
    foundation::ServiceLocator::Clear();
    foundation::ServiceLocator::Init();
    foundation::ServiceLocator::Register(engine::Make<Broken>());
    EXPECT_EQ(Result(RemoteImage::LoadOr("http://a.example/1.png", engine::Sprite::Named("coin"))).name, "coin");
    // The caller gets the fallback sprite, but the exception must still be reported, once.
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(RemoteImageTest, ABadgeFitsItsPictureAndTakesNoTaps) {
    auto& node = Graphic<engine::Image>().GetNode();
    int taps = 0;
    node.Add<engine::Button>().clicked.Add(&node, [&] { ++taps; });
    RetryBadge::Of(node).Show();
    // The expected sides fit 35 % of the shorter edge, held between 24 and 64: 100 gives 35, 40
    // would give 14 and is raised to 24, and 400 would give 140 and is cut to 64.
    for (auto [width, height, side] : {std::tuple(200.0, 100.0, 35.0), {40, 40, 24}, {400, 400, 64}}) {
        node.rect.SetSize({width, height});
        Settle(0.1);
        EXPECT_NEAR(node.At("RetryBadge/Arrows").rect.Size().x, side, 0.01);
    }
    // The badge lies over the button, so the tap counts only if the badge lets it through.
    engine::Pointer::Tap(node);
    EXPECT_EQ(taps, 1);
}

TEST_F(RemoteImageTest, ABurstOfPicturesIsSpreadOverFrames) {
    engine::Completion<engine::Sprite> arrival;
    std::vector<engine::Image*> images;
    for (int i = 0; i < 3 * ArrivalPacer::PicturesPerFrame; ++i) {
        images.push_back(&Graphic<engine::Image>());
        // All images wait for one result, so they become ready in the same moment and the pacer
        // has to share them out over frames.
        RemoteImage::SetSpriteWhenLoaded(*images.back(), arrival.Result());
    }
    const auto drawn = [&] {
        return std::ranges::count(images, engine::Sprite::Named("coin"), &engine::Image::sprite);
    };
    arrival.Set(engine::Sprite::Named("coin"));
    loop.Frame();
    EXPECT_EQ(drawn(), ArrivalPacer::PicturesPerFrame);
    // The last image is still in the queue after one frame. When its turn comes it must keep the
    // gem, which is why one coin is missing from the final count.
    RemoteImage::SetSpriteNow(*images.back(), engine::Sprite::Named("gem"));  // while it waits for its turn
    Settle();
    EXPECT_EQ(drawn(), std::ssize(images) - 1);
}

// An address needs http or https and a host. Anything else becomes an empty text, fails within one
// frame and sends no request.
TEST_F(RemoteImageTest, AddressesThatAreNone) {
    for (auto url : {"", "  ", "pictures.example/a.png", "http://", "ftp://a.example/a.png", "file:///etc/passwd",
                     "data:image/png;base64,AAAA", "//a.example/a.png"}) {
        SCOPED_TRACE(url);
        EXPECT_EQ(RemoteImageLoader::Normalize(url), "");
        heard.clear();
        RemoteImage::SetRemoteImage(Graphic<engine::Image>(), url, Good(), Bad());
        loop.Frame();
        EXPECT_EQ(heard, std::vector<std::string>{"failed"});
    }
    EXPECT_TRUE(http.calls.empty());
    // The host is put in small letters, an empty path becomes "/", the query stays and the
    // fragment goes.
    EXPECT_EQ(RemoteImageLoader::Normalize("http://A.example?x=1#top"), "http://a.example/?x=1");
    // Each byte of the UTF-8 text is escaped, so one Persian letter gives two escapes and the
    // space gives %20.
    EXPECT_EQ(RemoteImageLoader::Normalize("http://a.example/عکس 1.png"),
              "http://a.example/%D8%B9%DA%A9%D8%B3%201.png");
    EXPECT_EQ(RemoteImageLoader::Fingerprint(""), "cbf29ce484222325");
    EXPECT_EQ(RemoteImageLoader::Fingerprint("a"), "af63dc4c8601ec8c");

    std::string why;
    Result(ImageDownloader::Load("", {canvas.Get(), [&](std::string error) { why = error; }}));
    EXPECT_EQ(why, "URL is null or empty.");
    // The last usable address of a slug wins. Pairs with a blank slug or address are skipped, so
    // the third one doesn't wipe out "rose".
    ImageUrlBySlugProvider::AddRange({{"rose", "http://a.example/0.png"},
                                      {"rose", "http://a.example/1.png"},
                                      {"rose", " "},
                                      {" ", "http://a.example/2.png"}});
    EXPECT_EQ(ImageUrlBySlugProvider::GetImageUrlsBySlug(),
              (std::map<std::string, std::string>{{"rose", "http://a.example/1.png"}}));
    // The list is reached through static calls and would otherwise last into other tests.
    ImageUrlBySlugProvider::Clear();
}
