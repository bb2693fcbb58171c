#include <zlib.h>

#include <cstdio>
#include <fstream>

#include <jpeglib.h>

#include "engine/device/store.h"
#include "engine/draw/picture_memory.h"
#include "engine/draw/prepared_pictures.h"
#include "engine/draw/sprite.h"
#include "engine/kernel/background_work.h"
#include "engine/kernel/decode_budget.h"
#include "engine/kernel/resources.h"
#include "test/support/game_test.h"
#include "test/support/slow_decoding.h"

using namespace engine;

namespace {

std::string Bytes(std::string_view hex) {
    std::string bytes;
    for (std::size_t i = 0; i + 1 < hex.size(); i += 2)
        bytes += char(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16));
    return bytes;
}

/// A small picture of each kind, full of orange (the JPEG runs from red to blue).
const std::map<std::string, std::string>& Files() {
    static const std::map<std::string, std::string> files = {
        {"png", Texture::FromPixels(6, 4, std::vector<std::uint32_t>(24, 0xFFFF8000))->Png()},
        {"png with a hole",
         [] {
             std::vector<std::uint32_t> pixels(24, 0xFFFF8000);
             pixels.back() = 0;
             return Texture::FromPixels(6, 4, std::move(pixels))->Png();
         }()},
        {"gif", Bytes("47494638396106000400f00000ff800000000021f90400000000002c0000000006000400000204848fa957003b")},
        {"webp", Bytes("524946461c000000574542505650384c100000002f05c000100750c0fe47ff0211d1ff00")},
        {"jpeg",
         Bytes(
             "ffd8ffe000104a46494600010100000100010000ffdb0043000d090a0b0a080d0b0a0b0e0e0d0f13201513121213271c1e17202e2931302e292d2c333a4a3e333646372c2d"
             "405741464c4e525352323e5a615a50604a51524fffdb0043010e0e0e131113261515264f352d354f4f4f4f4f4f4f4f4f4f4f4f4f4f4f4f4f4f4f4f4f4f4f4f4f4f4f4f4f4f"
             "4f4f4f4f4f4f4f4f4f4f4f4f4f4f4f4f4f4f4f4fffc00011080008000803012200021101031101ffc4001500010100000000000000000000000000000006ffc400161001010100"
             "000000000000000000000000001461ffc4001501010100000000000000000000000000000406ffc40017110003010000000000000000000000000000041552ffda000c0301000211"
             "0311003f0091b34056c653232b35a3ffd9")}};
    return files;
}

/// A grey picture of 8 x 8 pixels, with a scan for each of its first coefficients.
std::string ProgressiveJpeg(int scans) {
    constexpr unsigned kSide = 8;
    jpeg_compress_struct jpeg{};
    jpeg_error_mgr error;
    jpeg.err = jpeg_std_error(&error);
    jpeg_create_compress(&jpeg);
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    jpeg_mem_dest(&jpeg, &bytes, &size);
    jpeg.image_width = kSide;
    jpeg.image_height = kSide;
    jpeg.input_components = 1;
    jpeg.in_color_space = JCS_GRAYSCALE;
    jpeg_set_defaults(&jpeg);
    std::vector<jpeg_scan_info> script{{.comps_in_scan = 1}};
    for (int i = 1; i < scans; ++i)
        script.push_back({.comps_in_scan = 1, .Ss = i, .Se = i});
    jpeg.scan_info = script.data();
    jpeg.num_scans = scans;
    jpeg_start_compress(&jpeg, TRUE);
    std::vector<unsigned char> row(kSide, 128);
    for (unsigned char* rows = row.data(); jpeg.next_scanline < kSide;)
        jpeg_write_scanlines(&jpeg, &rows, 1);
    jpeg_finish_compress(&jpeg);
    std::string file(reinterpret_cast<char*>(bytes), size);
    jpeg_destroy_compress(&jpeg);
    std::free(bytes);
    return file;
}

/// One pixel of 16 bits, which isn't read by our own decoder, up to its data.
std::string DeepPngHeader() { return Bytes("89504e470d0a1a0a0000000d49484452000000010000000110060000004f8518ca"); }

/// Its data goes on behind the pixel.
std::string EndlessPng() {
    constexpr int kUncompressed = 0;
    const std::string pixels(500'000, 0);
    std::string data(compressBound(pixels.size()), 0);
    uLongf size = data.size();
    compress2(reinterpret_cast<Bytef*>(data.data()), &size, reinterpret_cast<const Bytef*>(pixels.data()),
              pixels.size(), kUncompressed);
    data.resize(size);
    const std::string chunk = "IDAT" + data;
    const auto sum = std::uint32_t(crc32(0, reinterpret_cast<const Bytef*>(chunk.data()), uInt(chunk.size())));
    return DeepPngHeader() + Bytes(fmt::format("{:08x}", size)) + chunk + Bytes(fmt::format("{:08x}", sum)) +
           Bytes("0000000049454e44ae426082");
}

struct Textures : test::GameTest {};

TEST_F(Textures, DecodeEveryKind) {
    for (auto& [kind, bytes] : Files()) {
        auto texture = Texture::Decode(bytes);
        EXPECT_EQ(texture->Width(), kind == "jpeg" ? 8 : 6) << kind;
        EXPECT_EQ(texture->Height(), kind == "jpeg" ? 8 : 4) << kind;
        std::uint32_t pixel = texture->Pixels()[0], wanted = kind == "webp" ? 0x7F7F3F00 : 0xFFFF8000;
        if (kind == "jpeg")
            EXPECT_TRUE(pixel >> 24 == 255 && (pixel >> 16 & 255) > 180 && (pixel & 255) < 60) << std::hex << pixel;
        else
            EXPECT_EQ(pixel, wanted) << kind;
    }
}

TEST_F(Textures, KeepTheirPixelsInAFile) {
    constexpr int kWidth = 61, kHeight = 90;  // each third asks for another way of packing its rows
    std::vector<std::uint32_t> pixels;
    std::minstd_rand random(3);
    for (std::uint32_t y = 0; y < kHeight; ++y)
        for (std::uint32_t x = 0; x < kWidth; ++x) {
            const std::uint32_t red = y < 30   ? 4 * x
                                      : y < 60 ? 2 * y
                                               : x + y,
                                green = y < 60 ? 200 : 2 * x + random() % 3, blue = y < 30 ? random() % 256 : 255 - y;
            pixels.push_back((x + y) % 50 == 0 ? 0 : 0xFF000000 | red << 16 | green << 8 | blue);
        }
    const auto texture = Texture::Decode(Texture::FromPixels(kWidth, kHeight, pixels)->Png());
    EXPECT_TRUE(std::equal(pixels.begin(), pixels.end(), texture->Pixels()));
}

TEST_F(Textures, SurviveBrokenFiles) {
    auto attempt = [](const std::string& bytes) {
        try {
            auto texture = Texture::Decode(bytes);
            return texture->Width() <= 8192 && texture->Height() <= 8192;
        } catch (const std::runtime_error&) {
            return true;
        }
    };
    for (auto& [kind, bytes] : Files()) {
        for (std::size_t length = 0; length < bytes.size(); length += 3)
            EXPECT_TRUE(attempt(bytes.substr(0, length))) << kind << " cut at " << length;
        for (std::size_t at = 3; at < bytes.size(); ++at)
            for (char value : {'\0', '\x7F', '\xFF'}) {
                std::string broken = bytes;
                broken[at] = value;
                EXPECT_TRUE(attempt(broken)) << kind << " with another byte " << at;
            }
    }
    EXPECT_THROW(Texture::Decode(""), std::runtime_error);
    EXPECT_THROW(Texture::Decode("<svg/>"), std::runtime_error);
    std::string huge = Files().at("png");
    huge.replace(16, 8, std::string("\0\0\x7F\xFF\0\0\x7F\xFF", 8));
    EXPECT_THROW(Texture::Decode(huge), std::runtime_error) << "refused before any memory is taken";
    std::string hidden = Files().at("png");
    hidden.insert(8, hidden.substr(8, 25));  // what stands at the usual place is not the size that counts
    hidden.replace(12, 4, "teXt");
    EXPECT_THROW(Texture::Decode(hidden), std::runtime_error);
}

TEST_F(Textures, WhatAPngOnlyTellsIsNotRead) {
    const std::string header = DeepPngHeader();
    const std::string rest =
        Bytes("0000001149444154789c63f8ffbf818181e1ff7f0014f7047d10ec590b0000000049454e44ae426082");
    const std::string text = Bytes("00000003") + "tEXtnot its checksum";
    EXPECT_EQ(Texture::Decode(header + text.substr(0, 15) + rest)->Pixels()[0], 0xFFFF8000);
    EXPECT_EQ(Texture::Decode(header + rest + "what a phone left behind the picture")->Pixels()[0], 0xFFFF8000);
    try {
        Texture::Decode(header + Bytes("7fffffff") + "tEXt" + rest);
        ADD_FAILURE() << "a text of 2 GB";
    } catch (const std::runtime_error& e) {
        EXPECT_THAT(e.what(), testing::HasSubstr("cut off")) << "found before any memory is taken";
    }
}

TEST_F(Textures, AJpegMayNotGoOverItsPixelsWithoutEnd) {
    std::string file = ProgressiveJpeg(40);
    EXPECT_EQ(Texture::Decode(file)->Width(), 8) << "in a small picture they cost nothing";
    file.replace(file.find("\xFF\xC2") + 5, 4, "\x0F\xA0\x1F\x40");  // 8000 x 4000
    EXPECT_THROW(Texture::Decode(file), std::runtime_error);
}

TEST_F(Textures, APngThatGoesOnBehindItsPixelsRunsOutOfTime) {
    const std::string endless = EndlessPng();
    EXPECT_NO_THROW(Texture::Decode(endless));
    const test::SlowDecoding slow;
    EXPECT_THROW(Texture::Decode(endless), OverBudget);
    EXPECT_NO_THROW(Texture::Decode(Files().at("png")));
}

TEST_F(Textures, PicturesFromOutsideShareTheirMemory) {
    constexpr int kSide = 3000;  // 34 MB
    Texture::SetLargestScreen(1080, 1920);
    const auto large = Texture::FromPixels(kSide, kSide, std::vector<std::uint32_t>(kSide * kSide, 0xFFFF8000));
    const auto small = Texture::FromPixels(300, 300, std::vector<std::uint32_t>(300 * 300, 0xFFFF8000));
    std::vector<std::shared_ptr<const Texture>> kept;
    std::size_t bytes = 0;
    for (int i = 0; i < 100; ++i) {
        kept.push_back(FitToMemory(large));
        bytes += kept.back()->Bytes();
        EXPECT_EQ(kept.back()->Width(), kSide);
    }
    EXPECT_LT(bytes, 385u << 20);
    EXPECT_LT(FitToMemory(small)->Bytes(), small->Bytes());
    kept.clear();
    EXPECT_EQ(FitToMemory(small)->Bytes(), small->Bytes());
}

TEST_F(Textures, ArtThatNothingShowsIsForgottenAfterMuchOtherArt) {
    const Sprite shown = Sprite::Named("coin");
    PreparePictures({"gem"});
    ASSERT_TRUE(BackgroundWork::WaitForAll(10));
    const std::weak_ptr<const Texture> unused = Sprite::Named("gem").texture;
    EXPECT_EQ(Sprite::Named("gem").name, "gem");
    EXPECT_FALSE(unused.expired());
    for (auto& file : Resources::List("art"))
        if (file.find("card") != file.npos || file.find("starter") != file.npos)
            Sprite::Named(std::filesystem::path(file).lexically_relative("art").replace_extension().string());
    EXPECT_TRUE(unused.expired());
    EXPECT_EQ(Sprite::Named("coin").texture, shown.texture);
}

TEST_F(Textures, ArtInPreparationIsNotDecodedAgain) {
    const auto nextId = [] { return Texture::FromPixels(1, 1, {0})->Id(); };
    const std::string art = fmt::format("new_{}", nextId());  // the game's own may be known from other tests
    std::filesystem::create_directories(Folders::Cache() / "art");
    std::ofstream(Folders::Cache() / "art" / (art + ".png")) << Files().at("png");
    Resources::AddRoot(Folders::Cache());
    ASSERT_TRUE(BackgroundWork::WaitForAll(10));  // they may have left pictures in preparation, too

    const std::uint64_t before = nextId();
    for (int i = 0; i < 5; ++i)
        PreparePictures({art, art});
    ASSERT_TRUE(BackgroundWork::WaitForAll(10));
    EXPECT_EQ(Sprite::Named(art).name, art);
    EXPECT_EQ(nextId() - before, 2u) << "one picture, and the one that counts";
}

TEST_F(Textures, MissingArtIsLoggedOnceAndShowsSomething) {
    const std::string missing =
        fmt::format("no_such_picture_{}", Texture::FromPixels(1, 1, {0})->Id());  // new each time
    EXPECT_TRUE(Sprite::Named(missing));
    EXPECT_TRUE(Sprite::Named(missing));
    EXPECT_EQ(TakeErrors().size(), 1u);
    EXPECT_EQ(Sprite::Named("coin").Size().x, 256);
}

}  // namespace
