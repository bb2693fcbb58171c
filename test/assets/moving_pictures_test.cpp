#include "assets/animated/moving_pictures.h"

#include <gif_lib.h>
#include <gmock/gmock.h>

#include "assets/animated/gif_picture.h"
#include "assets/images/remote_image.h"
#include "engine/app/app.h"
#include "engine/draw/moving_texture.h"
#include "engine/draw/picture_memory.h"
#include "engine/kernel/strings.h"
#include "test/assets/assets_test.h"

using namespace assets;
using testing::ElementsAre;

namespace {

/// H.264, 34 x 18, ten frames a second: three red ones and three blue ones.
const char* kVideo =
    "AAAAIGZ0eXBpc29tAAACAGlzb21pc28yYXZjMW1wNDEAAAAIZnJlZQAAAINtZGF0AAAAHWWIhAA///7mdfgU0wgaSTL8Q84/MVcp5jN2QjB5AAAA"
    "CUGaImxDf/6pYAAAAAgBnkF5Df8uIQAAAB5BiJDAR//+5+P8Cm18xHE6dhj699bXcqLc6Opbx4AAAAAPQZplSeEPJlMFPDf//qlhAAAACAGehGpD"
    "fy4hAAADXm1vb3YAAABsbXZoZAAAAAAAAAAAAAAAAAAAA+gAAAJYAAEAAAEAAAAAAAAAAAAAAAABAAAAAAAAAAAAAAAAAAAAAQAAAAAAAAAAAAAA"
    "AAAAQAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAIAAAKtdHJhawAAAFx0a2hkAAAAAwAAAAAAAAAAAAAAAQAAAAAAAAJYAAAAAAAAAAAA"
    "AAAAAAAAAAABAAAAAAAAAAAAAAAAAAAAAQAAAAAAAAAAAAAAAAAAQAAAAAAiAAAAEgAAAAAAJGVkdHMAAAAcZWxzdAAAAAAAAAABAAACWAAACAAA"
    "AQAAAAACJW1kaWEAAAAgbWRoZAAAAAAAAAAAAAAAAAAAKAAAABgAVcQAAAAAAC1oZGxyAAAAAAAAAAB2aWRlAAAAAAAAAAAAAAAAVmlkZW9IYW5k"
    "bGVyAAAAAdBtaW5mAAAAFHZtaGQAAAABAAAAAAAAAAAAAAAkZGluZgAAABxkcmVmAAAAAAAAAAEAAAAMdXJsIAAAAAEAAAGQc3RibAAAAMBzdHNk"
    "AAAAAAAAAAEAAACwYXZjMQAAAAAAAAABAAAAAAAAAAAAAAAAAAAAAAAiABIASAAAAEgAAAAAAAAAAQxMYXZjIGxpYngyNjQAAAAAAAAAAAAAAAAA"
    "AAAAAAAAABj//wAAADZhdmNDAWQACv/hABlnZAAKrNlNeIiMBEAAAAMAQAAABQPEiWWAAQAGaOvjyyLA/fj4AAAAABBwYXNwAAAAAQAAAAEAAAAU"
    "YnRydAAAAAAAAAZoAAAGaAAAABhzdHRzAAAAAAAAAAEAAAAGAAAEAAAAABRzdHNzAAAAAAAAAAEAAAABAAAAQGN0dHMAAAAAAAAABgAAAAEAAAgA"
    "AAAAAQAADAAAAAABAAAEAAAAAAEAAAgAAAAAAQAADAAAAAABAAAEAAAAABxzdHNjAAAAAAAAAAEAAAABAAAABgAAAAEAAAAsc3RzegAAAAAAAAAA"
    "AAAABgAAACEAAAANAAAADAAAACIAAAATAAAADAAAABRzdGNvAAAAAAAAAAEAAAAwAAAAPXVkdGEAAAA1bWV0YQAAAAAAAAAhaGRscgAAAAAAAAAA"
    "bWRpcmFwcGwAAAAAAAAAAAAAAAAIaWxzdA==";

/// Its tables claim so many frames of one byte each.
std::string EndlessVideo(std::uint32_t frames) {
    std::string file = engine::FromBase64(kVideo).value();
    const auto write = [&](const char* table, std::size_t offset, std::uint32_t value) {
        const std::size_t at = file.find(table) + 4 + offset;
        for (std::size_t i = 0; i < 4; ++i)
            file[at + i] = char(value >> (24 - 8 * i));
    };
    write("stsz", 4, 1);
    write("stsz", 8, frames);
    write("stts", 8, frames);
    write("stsc", 12, frames);
    return file;
}

/// Pixels are letters, with "/" between the rows: r, g, b, and "." for transparent.
struct GifFrame {
    std::string pixels;
    int left = 0;
    int disposal = DISPOSE_DO_NOT;
    int delay = 10;
    bool interlaced = false;
};

void WriteFrame(GifFileType* file, const GifFrame& frame) {
    const GraphicsControlBlock control{frame.disposal, false, frame.delay, 3};
    GifByteType extension[4];
    EGifPutExtension(file, GRAPHICS_EXT_FUNC_CODE, int(EGifGCBToExtension(&control, extension)), extension);
    auto rows = engine::Split(frame.pixels, '/');
    EGifPutImageDesc(file, frame.left, 0, int(rows[0].size()), int(rows.size()), frame.interlaced, nullptr);
    for (auto& row : rows) {
        for (char& pixel : row)
            pixel = char(std::string_view("rgb.").find(pixel));
        EGifPutLine(file, reinterpret_cast<GifPixelType*>(row.data()), int(row.size()));
    }
}

std::string Gif(int width, int height, const std::vector<GifFrame>& frames, std::optional<int> loopCount = {}) {
    std::string bytes;
    auto append = [](GifFileType* file, const GifByteType* data, int length) {
        static_cast<std::string*>(file->UserData)->append(reinterpret_cast<const char*>(data), std::size_t(length));
        return length;
    };
    GifFileType* file = EGifOpen(&bytes, append, nullptr);
    GifColorType colors[] = {{255, 0, 0}, {0, 255, 0}, {0, 0, 255}, {9, 9, 9}};
    const ColorMapObject palette{4, 2, false, colors};
    EGifSetGifVersion(file, true);
    EGifPutScreenDesc(file, width, height, 8, 1, &palette);
    if (loopCount) bytes += std::string("\x21\xFF\x0BNETSCAPE2.0\x03\x01") + char(*loopCount) + '\0' + '\0';
    for (auto& frame : frames)
        WriteFrame(file, frame);
    EGifCloseFile(file, nullptr);
    return bytes;
}

char LetterOf(std::uint32_t pixel) {
    if (pixel >> 24 == 0) return '.';
    return pixel & 0x800000 ? 'r' : pixel & 0x8000 ? 'g' : pixel & 0x80 ? 'b' : '?';
}

/// All frames until it ends, but ten at most.
std::vector<std::string> FramesOf(const std::string& gif) {
    GifPicture picture(gif);
    std::vector<std::string> frames;
    while (frames.size() < 10) {
        const auto texture = picture.Next().texture;
        if (!texture) break;
        std::string& letters = frames.emplace_back();
        for (int i = 0; i < texture->Width() * texture->Height(); ++i)
            letters += LetterOf(texture->Pixels()[i]);
    }
    return frames;
}

struct MovingPicturesTest : test::AssetsTest {
    MovingPicturesTest() {
        engine::Screen::width = 54;
        engine::Screen::height = 96;
    }
    ~MovingPicturesTest() override {
        engine::Screen::width = screenWidth;
        engine::Screen::height = screenHeight;
    }
    MovingPictures& Pictures() { return foundation::ServiceLocator::Find<MovingPictures>(); }
    static std::string Video() { return engine::FromBase64(kVideo).value(); }

    engine::Sprite Download(const std::string& bytes) {
        const std::string path = "/" + std::to_string(http.calls.size());
        http.On("GET", path, {.body = bytes});
        return Result(RemoteImage::Load("http://a.example" + path));
    }
    engine::Image& Show(const std::string& bytes) {
        auto& image = Graphic<engine::Image>();
        image.sprite = Download(bytes);
        return image;
    }
    /// The colours that the middle of the screen goes through.
    std::string Watch(double seconds) {
        std::string seen;
        const double end = loop.real.now + seconds;
        while (loop.real.now < end) {
            const auto screen = engine::App::Picture();
            const char color = LetterOf(screen->Pixels()[screen->Width() * (screen->Height() + 1) / 2]);
            if (!seen.ends_with(color)) seen += color;
            test::RunFor(1.0 / 60);
        }
        return seen;
    }

    const int screenWidth = engine::Screen::width;
    const int screenHeight = engine::Screen::height;
};

}  // namespace

TEST(GifPicture, ComposesItsFrames) {
    EXPECT_THAT(FramesOf(Gif(3, 1, {{"rrr"}, {".g."}})), ElementsAre("rrr", "rgr"));
    EXPECT_THAT(FramesOf(Gif(3, 1, {{"rrr"}, {"g", 1, DISPOSE_BACKGROUND}, {"b"}})), ElementsAre("rrr", "rgr", "b.r"));
    EXPECT_THAT(FramesOf(Gif(3, 1, {{"rrr"}, {"gg", 1, DISPOSE_PREVIOUS}, {"b"}})), ElementsAre("rrr", "rgg", "brr"));
    EXPECT_THAT(FramesOf(Gif(3, 1, {{"gbb/rrr", 2, DISPOSE_BACKGROUND}, {"b", 9, DISPOSE_BACKGROUND}, {"r"}})),
                ElementsAre("..g", "...", "r.."));
    EXPECT_THAT(FramesOf(Gif(1, 5, {{.pixels = "r/g/b/./.", .interlaced = true}})), ElementsAre("r.b.g"));
}

TEST(GifPicture, RepeatsAsItsFileAsksAndStartsClean) {
    const std::vector<GifFrame> frames{{"r."}, {".g"}};
    EXPECT_THAT(FramesOf(Gif(2, 1, frames)), ElementsAre("r.", "rg"));
    EXPECT_THAT(FramesOf(Gif(2, 1, frames, 2)), ElementsAre("r.", "rg", "r.", "rg", "r.", "rg"));
    EXPECT_EQ(FramesOf(Gif(2, 1, frames, 0)).size(), 10u);
    EXPECT_EQ(GifPicture(Gif(1, 1, {{.pixels = "r", .delay = 1}})).Next().seconds, 0.1);
    EXPECT_EQ(GifPicture(Gif(1, 1, {{.pixels = "r", .delay = 2}})).Next().seconds, 0.02);
}

TEST(GifPicture, GoesOnAfterADamagedFrame) {
    std::string gif = Gif(3, 1, {{"rrr"}, {"ggg"}, {"b"}});
    const std::size_t secondDescriptor = gif.find(',', gif.find(',') + 1);
    gif[secondDescriptor + 12] = '\xFF';  // its first codes
    EXPECT_THAT(FramesOf(gif), ElementsAre("rrr", "rrr", "brr"));
}

TEST_F(MovingPicturesTest, AGifMovesInTimeAndOnlyWhileItIsOnTheScreen) {
    auto& image = Show(Gif(1, 1, {{.pixels = "r", .delay = 50}, {.pixels = "g", .delay = 100}, {"b"}}));
    EXPECT_EQ(Watch(0.45), "r");
    EXPECT_EQ(Watch(0.15), "rg");
    EXPECT_EQ(Watch(0.85), "g");
    EXPECT_EQ(Watch(2), "gb");  // it doesn't ask to be repeated

    const std::vector<GifFrame> slow{{.pixels = "r", .delay = 100}, {.pixels = "g", .delay = 100}, {"b"}};
    image.sprite = Download(Gif(1, 1, slow));
    Watch(0.1);
    image.GetNode().rect.position = {5000, 0};
    Watch(5);
    image.GetNode().rect.position = {};
    EXPECT_EQ(Watch(2), "gb");
}

TEST_F(MovingPicturesTest, APictureIsFreedWithItsLastSprite) {
    auto& image = Graphic<engine::Image>();
    image.sprite = *MovingPictures::TryCreate("loop", Gif(1, 1, {{"r"}, {"g"}}, 0));
    EXPECT_EQ(Watch(0.35), "rgrg");
    const std::weak_ptr frame = engine::FrameSourceOf(image.sprite.texture)->FrameToDraw();
    const std::weak_ptr texture = image.sprite.texture;
    image.sprite = {};
    Watch(1);
    EXPECT_TRUE(texture.expired());
    EXPECT_TRUE(frame.expired());
}

TEST_F(MovingPicturesTest, AGifStandsStillWhileMemoryIsShort) {
    const std::string row(300, 'r');
    const std::string gif = Gif(300, 300, {{row}, {row}});
    const auto moves = [&] { return engine::FrameSourceOf(MovingPictures::TryCreate("a", gif)->texture) != nullptr; };
    std::vector<std::shared_ptr<void>> taken;
    while (auto memory = engine::TryTakeMemory(1 << 20))
        taken.push_back(memory);
    EXPECT_FALSE(moves());
    taken.clear();
    EXPECT_TRUE(moves());
}

TEST_F(MovingPicturesTest, AVideoLoops) {
    auto& image = Show(Video());
    EXPECT_EQ(image.sprite.Size(), (engine::Vec2{34, 18}));
    EXPECT_EQ(Watch(1.2), "rbrb");
}

TEST_F(MovingPicturesTest, TwoVideosPlayAtATimeAndIdleOnesAreClosed) {
    std::vector<engine::Image*> images;
    for (int i = 0; i < 4; ++i)
        images.push_back(&Show(Video()));
    EXPECT_EQ(Watch(1), "r");  // the one in front came last, and waits
    EXPECT_EQ(Pictures().PlayingVideos(), 2);

    images[0]->GetNode().SetActive(false);
    images[1]->GetNode().SetActive(false);
    EXPECT_THAT(Watch(1.5), testing::StartsWith("rb"));
    EXPECT_EQ(Pictures().OpenVideos(), 3);
    Watch(5);
    EXPECT_EQ(Pictures().OpenVideos(), 2);
}

TEST_F(MovingPicturesTest, WhatCanNotBeShownGivesNoSprite) {
    EXPECT_FALSE(engine::FrameSourceOf(Download(Gif(1, 1, {{"r"}}, 0)).texture));  // one frame is a still picture
    EXPECT_FALSE(Download(Gif(2049, 2048, {{"r"}})));
    EXPECT_FALSE(Download(Gif(1, 1, {})));
    EXPECT_FALSE(Download(Video().substr(0, 200)));
    EXPECT_FALSE(Download(EndlessVideo(1'000'000)));
    EXPECT_FALSE(Download(EndlessVideo(500'000'000)));
    EXPECT_GT(TimesLogged("is a GIF that can't be shown"), 0);
    EXPECT_GT(TimesLogged("is a video that can't be shown"), 0);
}
