#include <cairo.h>
#include <gif_lib.h>
#include <webp/decode.h>

#include <atomic>
#include <csetjmp>
#include <cstdio>
#include <cstring>

#include <jpeglib.h>

#include "engine/draw/sprite.h"

// Pictures are untrusted input, so every decoder checks the size before it allocates.

namespace engine {
namespace {

using PixelList = std::vector<std::uint32_t>;
using Picture = std::shared_ptr<const Texture>;

[[noreturn]] void RefusePicture(const std::string& why) {
    throw std::runtime_error("the picture can't be read: " + why);
}

void CheckSize(std::int64_t width, std::int64_t height) {
    constexpr std::int64_t kMaxSide = 8192, kMaxPixels = 32 << 20;
    if (width < 1 || height < 1) RefusePicture("it has no size");
    if (width > kMaxSide || height > kMaxSide || width * height > kMaxPixels)
        RefusePicture("it is too large (" + std::to_string(width) + " x " + std::to_string(height) + ")");
}

std::uint32_t Premultiplied(std::uint32_t r, std::uint32_t g, std::uint32_t b, std::uint32_t a) {
    auto part = [a](std::uint32_t value) { return (value * a + 127) / 255; };
    return a << 24 | part(r) << 16 | part(g) << 8 | part(b);
}

Picture DecodePng(std::string_view bytes) {
    constexpr std::size_t kHeaderSize = 33, kWidthOffset = 16, kHeightOffset = 20;
    if (bytes.size() < kHeaderSize) RefusePicture("the PNG file is cut off");
    auto number = [&](std::size_t at) {
        std::int64_t value = 0;
        for (std::size_t i = 0; i < 4; ++i)
            value = value << 8 | (unsigned char)bytes[at + i];
        return value;
    };
    CheckSize(number(kWidthOffset), number(kHeightOffset));
    auto read = [](void* from, unsigned char* to, unsigned length) {
        auto& left = *static_cast<std::string_view*>(from);
        if (left.size() < length) return CAIRO_STATUS_READ_ERROR;
        std::memcpy(to, left.data(), length);
        left.remove_prefix(length);
        return CAIRO_STATUS_SUCCESS;
    };
    std::unique_ptr<cairo_surface_t, void (*)(cairo_surface_t*)> surface(
        cairo_image_surface_create_from_png_stream(read, &bytes), cairo_surface_destroy);
    if (auto status = cairo_surface_status(surface.get())) RefusePicture(cairo_status_to_string(status));
    int width = cairo_image_surface_get_width(surface.get()), height = cairo_image_surface_get_height(surface.get());
    bool opaque = cairo_image_surface_get_format(surface.get()) == CAIRO_FORMAT_RGB24;
    if (!opaque && cairo_image_surface_get_format(surface.get()) != CAIRO_FORMAT_ARGB32)
        RefusePicture("its colours are of an unknown kind");
    PixelList pixels(std::size_t(width) * std::size_t(height));
    const unsigned char* data = cairo_image_surface_get_data(surface.get());
    for (int y = 0; y < height; ++y)
        std::memcpy(&pixels[std::size_t(y) * std::size_t(width)],
                    data + std::ptrdiff_t(y) * cairo_image_surface_get_stride(surface.get()), std::size_t(width) * 4);
    if (opaque)
        for (auto& pixel : pixels)
            pixel |= 0xFF000000;
    return Texture::FromPixels(width, height, std::move(pixels));
}

struct JpegError : jpeg_error_mgr {
    std::jmp_buf leave;
    char text[JMSG_LENGTH_MAX];
};

/// libjpeg leaves by a long jump on a fault: nothing in here may need a destructor.
bool ReadJpeg(std::string_view bytes, JpegError& error, jpeg_decompress_struct& jpeg, PixelList& pixels, int& width,
              int& height) {
    if (setjmp(error.leave)) return false;
    jpeg_create_decompress(&jpeg);
    jpeg_mem_src(&jpeg, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
    jpeg_read_header(&jpeg, TRUE);
    width = int(jpeg.image_width);
    height = int(jpeg.image_height);
    if (pixels.empty()) return true;  // only the size was wanted
    jpeg.out_color_space = JCS_EXT_BGRA;
    jpeg_start_decompress(&jpeg);
    while (jpeg.output_scanline < jpeg.output_height) {
        auto* row = reinterpret_cast<unsigned char*>(&pixels[std::size_t(jpeg.output_scanline) * std::size_t(width)]);
        jpeg_read_scanlines(&jpeg, &row, 1);
    }
    return true;
}

Picture DecodeJpeg(std::string_view bytes) {
    PixelList pixels;
    int width = 0, height = 0;
    for (bool sized : {false, true}) {
        JpegError error;
        jpeg_decompress_struct jpeg{};
        jpeg.err = jpeg_std_error(&error);
        error.error_exit = [](j_common_ptr info) {
            auto& own = static_cast<JpegError&>(*info->err);
            own.format_message(info, own.text);
            std::longjmp(own.leave, 1);
        };
        error.output_message = [](j_common_ptr) {};
        if (sized) pixels.resize(std::size_t(width) * std::size_t(height));
        bool done = ReadJpeg(bytes, error, jpeg, pixels, width, height);
        jpeg_destroy_decompress(&jpeg);
        if (!done) RefusePicture(error.text);
        CheckSize(width, height);
    }
    return Texture::FromPixels(width, height, std::move(pixels));
}

Picture DecodeWebp(std::string_view bytes) {
    auto* data = reinterpret_cast<const unsigned char*>(bytes.data());
    int width = 0, height = 0;
    if (!WebPGetInfo(data, bytes.size(), &width, &height)) RefusePicture("the WebP file is broken");
    CheckSize(width, height);
    PixelList pixels(std::size_t(width) * std::size_t(height));
    WebPDecoderConfig config;
    WebPInitDecoderConfig(&config);
    config.output.colorspace = MODE_bgrA;
    config.output.is_external_memory = 1;
    config.output.u.RGBA = {
        .rgba = reinterpret_cast<unsigned char*>(pixels.data()), .stride = width * 4, .size = pixels.size() * 4};
    if (WebPDecode(data, bytes.size(), &config) != VP8_STATUS_OK) RefusePicture("the WebP file is broken");
    return Texture::FromPixels(width, height, std::move(pixels));
}

Picture DecodeGif(std::string_view bytes) {
    int error = 0;
    auto read = [](GifFileType* file, GifByteType* to, int length) {
        auto& left = *static_cast<std::string_view*>(file->UserData);
        auto count = std::min(left.size(), std::size_t(length));
        std::memcpy(to, left.data(), count);
        left.remove_prefix(count);
        return int(count);
    };
    auto close = [](GifFileType* file) { DGifCloseFile(file, nullptr); };
    std::unique_ptr<GifFileType, decltype(close)> file(DGifOpen(&bytes, read, &error), close);
    auto check = [&](bool fine) {
        if (!fine) RefusePicture("the GIF file is broken");
    };
    check(bool(file));
    CheckSize(file->SWidth, file->SHeight);
    auto width = std::size_t(file->SWidth), height = std::size_t(file->SHeight);
    PixelList pixels(width * height);
    int clear = NO_TRANSPARENT_COLOR;
    for (;;) {
        GifRecordType kind;
        check(DGifGetRecordType(file.get(), &kind) == GIF_OK && kind != TERMINATE_RECORD_TYPE);
        if (kind == EXTENSION_RECORD_TYPE) {
            int code = 0;
            GifByteType* block = nullptr;
            check(DGifGetExtension(file.get(), &code, &block) == GIF_OK);
            GraphicsControlBlock control;
            if (code == GRAPHICS_EXT_FUNC_CODE && block && DGifExtensionToGCB(block[0], block + 1, &control) == GIF_OK)
                clear = control.TransparentColor;
            while (block)
                check(DGifGetExtensionNext(file.get(), &block) == GIF_OK);
        } else if (kind == IMAGE_DESC_RECORD_TYPE) {
            break;
        }
    }
    check(DGifGetImageDesc(file.get()) == GIF_OK);
    const GifImageDesc& image = file->Image;
    const ColorMapObject* colors = image.ColorMap ? image.ColorMap : file->SColorMap;
    check(colors && image.Width > 0 && image.Height > 0);
    CheckSize(image.Width, image.Height);
    std::vector<GifPixelType> line(std::size_t(image.Width));
    auto read_row = [&](int row) {
        check(DGifGetLine(file.get(), line.data(), image.Width) == GIF_OK);
        auto y = std::size_t(row + image.Top);
        if (y >= height) return;
        for (std::size_t i = 0, x = std::size_t(image.Left); i < line.size() && x < width; ++i, ++x)
            if (int index = line[i]; index != clear && index < colors->ColorCount) {
                const GifColorType& color = colors->Colors[index];
                pixels[y * width + x] = Premultiplied(color.Red, color.Green, color.Blue, 255);
            }
    };
    if (image.Interlace)
        for (auto [first, step] : {std::pair{0, 8}, {4, 8}, {2, 4}, {1, 2}})
            for (int row = first; row < image.Height; row += step)
                read_row(row);
    else
        for (int row = 0; row < image.Height; ++row)
            read_row(row);
    return Texture::FromPixels(int(width), int(height), std::move(pixels));
}

}  // namespace

Texture::Texture(int width, int height, std::vector<std::uint32_t> pixels)
    : width_(width), height_(height), pixels_(std::move(pixels)) {
    static std::atomic<std::uint64_t> last = 0;  // pictures are decoded on several threads
    id_ = ++last;
}

std::shared_ptr<const Texture> Texture::FromPixels(int width, int height, std::vector<std::uint32_t> pixels) {
    CheckSize(width, height);
    if (pixels.size() != std::size_t(width) * std::size_t(height))
        throw std::logic_error("a texture got pixels for another size");
    return std::shared_ptr<const Texture>(new Texture(width, height, std::move(pixels)));
}

std::shared_ptr<const Texture> Texture::Decode(std::string_view bytes) {
    if (bytes.starts_with("\x89PNG\r\n\x1a\n")) return DecodePng(bytes);
    if (bytes.starts_with("\xFF\xD8\xFF")) return DecodeJpeg(bytes);
    if (bytes.starts_with("GIF8")) return DecodeGif(bytes);
    if (bytes.starts_with("RIFF") && bytes.substr(std::min<std::size_t>(8, bytes.size())).starts_with("WEBP"))
        return DecodeWebp(bytes);
    RefusePicture(bytes.empty() ? "it is empty" : "it is no PNG, JPEG, GIF or WebP file");
}

std::string Texture::Png() const {
    auto* surface =
        cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(const_cast<std::uint32_t*>(Pixels())),
                                            CAIRO_FORMAT_ARGB32, width_, height_, width_ * 4);
    std::string bytes;
    auto write = [](void* to, const unsigned char* data, unsigned length) {
        static_cast<std::string*>(to)->append(reinterpret_cast<const char*>(data), length);
        return CAIRO_STATUS_SUCCESS;
    };
    auto status = cairo_surface_write_to_png_stream(surface, write, &bytes);
    cairo_surface_destroy(surface);
    if (status)
        throw std::runtime_error(std::string("the picture can't be written: ") + cairo_status_to_string(status));
    return bytes;
}

}  // namespace engine
