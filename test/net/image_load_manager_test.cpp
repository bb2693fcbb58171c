#include "net/cache/image_load_manager.h"

#include "engine/draw/sprite.h"
#include "test/support/net_test.h"

using namespace net;

namespace {

struct Pictures : test::NetTest {
    engine::Own<ImageLoadManager> images = engine::Make<ImageLoadManager>();
    std::string png = engine::Texture::FromPixels(4, 2, std::vector<std::uint32_t>(8, 0xFFFF0000))->Png();
    std::vector<std::string> heard;
};

TEST_F(Pictures, EachCallerHearsOfItsOwn) {
    http.On("GET", "/good.png", {.body = png, .delay = 20});
    http.On("GET", "/bad.png", {.body = "no picture", .delay = 1});
    http.On("GET", "/gone.png", {.status = 404});
    auto good = images->TryDownloadImageFromURL("https://a.example/good.png");
    auto bad = images->TryDownloadImageFromURL("https://a.example/bad.png");
    for (const char* name : {"good.png", "bad.png", "gone.png"})
        images->SetImage(
            std::string("https://a.example/") + name,
            {images.get(),
             [&, name](ImageLoadManager::Texture t) { heard.push_back(name + std::to_string(t->Width())); }},
            {images.get(), [&, name] { heard.push_back(name); }});
    images->SetImage("", {}, {images.get(), [&] { heard.push_back("no address"); }});
    EXPECT_FALSE(Await(bad));
    EXPECT_EQ(Await(good).texture->Height(), 2);
    std::ranges::sort(heard);
    EXPECT_EQ(heard, (std::vector<std::string>{"bad.png", "gone.png", "good.png4", "no address"}));
    EXPECT_FALSE(ImageLoadManager::IsTextureInCachedFromUrl("https://a.example/good.png"));
}

}  // namespace
