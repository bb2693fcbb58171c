#include <cairo.h>
#include <webp/decode.h>

#include <atomic>
#include <csetjmp>
#include <cstdio>
#include <cstring>

#include <jpeglib.h>

#include "engine/draw/gif_decoder.h"
#include "engine/draw/pixels.h"
#include "engine/draw/png_decoder.h"
#include "engine/draw/sprite.h"
#include "engine/kernel/decode_budget.h"

// Pictures are untrusted input, so every decoder checks the size before it allocates.

namespace engine {
namespace {

using PixelList = std::vector<std::uint32_t>;
using Picture = std::shared_ptr<const Texture>;

std::atomic<bool> isSmall = false;  // no more than some 0.6 pixels for a layout unit

Pixel Average(Pixel a, Pixel b, Pixel c, Pixel d) {
    constexpr Pixel kEvenBytes = 0x00FF00FF, kHalf = 0x00020002;
    const Pixel low = (a & kEvenBytes) + (b & kEvenBytes) + (c & kEvenBytes) + (d & kEvenBytes) + kHalf;
    const Pixel high =
        (a >> 8 & kEvenBytes) + (b >> 8 & kEvenBytes) + (c >> 8 & kEvenBytes) + (d >> 8 & kEvenBytes) + kHalf;
    return (low >> 2 & kEvenBytes) | (high >> 2 & kEvenBytes) << 8;
}

[[noreturn]] void RefusePicture(const std::string& why) {
    throw std::runtime_error("the picture can't be read: " + why);
}

void CheckSize(std::int64_t width, std::int64_t height) {
    constexpr std::int64_t kMaxSide = 8192, kMaxPixels = 32 << 20;
    if (width < 1 || height < 1) RefusePicture("it has no size");
    if (width > kMaxSide || height > kMaxSide || width * height > kMaxPixels)
        DecodeBudget::Exceed(fmt::format("the picture is too large ({} x {})", width, height));
}

/// Before so many copies of the pixels are allocated.
void ReservePixels(std::int64_t width, std::int64_t height, int copies) {
    CheckSize(width, height);
    DecodeBudget::Take(std::size_t(width * height) * std::size_t(copies) * sizeof(Pixel));
}

Picture DecodePng(std::string_view bytes) {
    constexpr std::size_t kHeaderSize = 33, kHeaderName = 12, kWidthOffset = 16, kHeightOffset = 20;
    if (bytes.size() < kHeaderSize) RefusePicture("the PNG file is cut off");
    if (!bytes.substr(kHeaderName).starts_with("IHDR")) RefusePicture("the PNG file doesn't begin with its size");
    auto number = [&](std::size_t at) {
        std::int64_t value = 0;
        for (std::size_t i = 0; i < 4; ++i)
            value = value << 8 | (unsigned char)bytes[at + i];
        return value;
    };
    const std::int64_t statedWidth = number(kWidthOffset), statedHeight = number(kHeightOffset);
    ReservePixels(statedWidth, statedHeight, 1);
    if (auto pixels = DecodePlainPng(bytes, int(statedWidth), int(statedHeight)))
        return Texture::FromPixels(int(statedWidth), int(statedHeight), std::move(*pixels));
    ReservePixels(statedWidth, statedHeight, 1);
    const std::string needed = PngWithoutExtras(bytes);
    std::string_view unread = needed;
    auto read = [](void* from, unsigned char* to, unsigned length) {
        auto& left = *static_cast<std::string_view*>(from);
        if (left.size() < length || !DecodeBudget::HasTime()) return CAIRO_STATUS_READ_ERROR;
        std::memcpy(to, left.data(), length);
        left.remove_prefix(length);
        return CAIRO_STATUS_SUCCESS;
    };
    std::unique_ptr<cairo_surface_t, void (*)(cairo_surface_t*)> surface(
        cairo_image_surface_create_from_png_stream(read, &unread), cairo_surface_destroy);
    DecodeBudget::CheckTime();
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
    bool isOverBudget = false;
    jpeg_progress_mgr progress;
};

/// A progressive file goes over the whole picture in some ten scans, but may hold thousands.
void LimitJpegScans(j_common_ptr jpeg) {
    constexpr std::int64_t kMaxScannedPixels = 512 << 20;
    constexpr int kUsualScans = 16;
    auto& picture = *reinterpret_cast<j_decompress_ptr>(jpeg);
    const auto pixels = std::int64_t(picture.image_width) * picture.image_height;
    if (picture.input_scan_number <= kUsualScans || picture.input_scan_number * pixels <= kMaxScannedPixels) return;
    auto& error = static_cast<JpegError&>(*jpeg->err);
    std::strcpy(error.text, "the JPEG file goes over its pixels too often");
    error.isOverBudget = true;
    std::longjmp(error.leave, 1);
}

/// What libjpeg allocates to gather the scans of a picture.
std::size_t ScanBytes(jpeg_decompress_struct& jpeg) {
    std::size_t bytes = 0;
    if (!jpeg_has_multiple_scans(&jpeg)) return 0;
    for (int i = 0; i < jpeg.num_components; ++i) {
        const auto& part = jpeg.comp_info[i];
        bytes += std::size_t(part.width_in_blocks) * part.height_in_blocks * sizeof(JBLOCK);
    }
    return bytes;
}

/// libjpeg leaves by a long jump on a fault: nothing in here may need a destructor.
bool ReadJpeg(std::string_view bytes, JpegError& error, jpeg_decompress_struct& jpeg, PixelList& pixels, int& width,
              int& height, std::size_t& scanBytes) {
    if (setjmp(error.leave)) return false;
    jpeg_create_decompress(&jpeg);
    jpeg.progress = &error.progress;
    jpeg_mem_src(&jpeg, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
    jpeg_read_header(&jpeg, TRUE);
    width = int(jpeg.image_width);
    height = int(jpeg.image_height);
    scanBytes = ScanBytes(jpeg);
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
    std::size_t scanBytes = 0;
    for (bool sized : {false, true}) {
        JpegError error;
        jpeg_decompress_struct jpeg{};
        jpeg.err = jpeg_std_error(&error);
        error.error_exit = [](j_common_ptr info) {
            auto& own = static_cast<JpegError&>(*info->err);
            own.format_message(info, own.text);
            std::longjmp(own.leave, 1);
        };
        error.progress = {.progress_monitor = LimitJpegScans};
        error.output_message = [](j_common_ptr) {};
        if (sized) {
            ReservePixels(width, height, 1);
            DecodeBudget::Take(scanBytes);
            pixels.resize(std::size_t(width) * std::size_t(height));
        }
        bool done = ReadJpeg(bytes, error, jpeg, pixels, width, height, scanBytes);
        jpeg_destroy_decompress(&jpeg);
        if (error.isOverBudget) DecodeBudget::Exceed(error.text);
        if (!done) RefusePicture(error.text);
    }
    return Texture::FromPixels(width, height, std::move(pixels));
}

Picture DecodeWebp(std::string_view bytes) {
    auto* data = reinterpret_cast<const unsigned char*>(bytes.data());
    int width = 0, height = 0;
    if (!WebPGetInfo(data, bytes.size(), &width, &height)) RefusePicture("the WebP file is broken");
    ReservePixels(width, height, 2);  // the decoder may keep one of its own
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

}  // namespace

Texture::Texture(int width, int height, int columns, std::vector<std::uint32_t> pixels)
    : width_(width), height_(height), columns_(columns), pixels_(std::move(pixels)) {
    static std::atomic<std::uint64_t> last = 0;  // pictures are decoded on several threads
    id_ = ++last;
}

std::shared_ptr<const Texture> Texture::FromPixels(int width, int height, std::vector<std::uint32_t> pixels) {
    CheckSize(width, height);
    if (pixels.size() != std::size_t(width) * std::size_t(height))
        throw std::logic_error("a texture got pixels for another size");
    return std::shared_ptr<const Texture>(new Texture(width, height, width, std::move(pixels)));
}

std::shared_ptr<const Texture> Texture::Decode(std::string_view bytes) {
    const DecodeBudget budget;
    if (bytes.starts_with("\x89PNG\r\n\x1a\n")) return DecodePng(bytes);
    if (bytes.starts_with("\xFF\xD8\xFF")) return DecodeJpeg(bytes);
    if (bytes.starts_with("GIF8")) return GifDecoder(std::string(bytes)).DrawNext();
    if (bytes.starts_with("RIFF") && bytes.substr(std::min<std::size_t>(8, bytes.size())).starts_with("WEBP"))
        return DecodeWebp(bytes);
    RefusePicture(bytes.empty() ? "it is empty" : "it is no PNG, JPEG, GIF or WebP file");
}

void Texture::SetLargestScreen(double width, double height) {
    constexpr double kReferenceWidth = 1080, kReferenceHeight = 1920, kMostForHalf = 0.6;
    isSmall = std::min(width / kReferenceWidth, height / kReferenceHeight) <= kMostForHalf;
}

bool Texture::IsScreenSmall() { return isSmall; }

Picture Texture::FitToScreen() const {
    constexpr int kLeastSide = 32, kLeastPixels = 96 * 96;
    if (!isSmall || columns_ != width_ || std::min(width_, height_) < kLeastSide || width_ * height_ < kLeastPixels)
        return shared_from_this();
    return Halve();
}

const Texture& Texture::Halved() const {
    std::call_once(isHalved_, [this] { half_ = Halve(); });
    return *half_;
}

Picture Texture::Halve() const {
    // A last odd row or column counts twice.
    const int columns = (columns_ + 1) / 2, rows = (Rows() + 1) / 2, pairs = columns_ / 2;
    PixelList pixels(std::size_t(columns) * std::size_t(rows));
    for (int y = 0; y < rows; ++y) {
        const Pixel* upper = Pixels() + std::ptrdiff_t(2 * y) * columns_;
        const Pixel* lower = 2 * y + 1 < Rows() ? upper + columns_ : upper;
        Pixel* row = pixels.data() + std::ptrdiff_t(y) * columns;
        for (int x = 0; x < pairs; ++x)
            row[x] = Average(upper[2 * x], upper[2 * x + 1], lower[2 * x], lower[2 * x + 1]);
        if (pairs < columns)
            row[pairs] = Average(upper[2 * pairs], upper[2 * pairs], lower[2 * pairs], lower[2 * pairs]);
    }
    return Picture(new Texture(width_, height_, columns, std::move(pixels)));
}

std::string Texture::Png() const {
    auto* surface =
        cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(const_cast<std::uint32_t*>(Pixels())),
                                            CAIRO_FORMAT_ARGB32, Columns(), Rows(), Columns() * 4);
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
