/*
 * Turns a PNG with 8-bit red, green, blue and alpha into premultiplied pixels, and can strip a PNG
 * down to the chunks that its picture needs. DecodePlainPng joins the compressed chunks, unpacks
 * them straight into the memory of the result, undoes the filter of one row after another and
 * writes the pixels over bytes it has already read. The rows have to go from top to bottom, as
 * each may be stored relative to the finished one above it.
 */
#include "engine/draw/png_decoder.h"

#include <libdeflate.h>

#include <cstring>
#include <memory>
#include <stdexcept>
#include <string>

namespace engine {
namespace {

constexpr std::size_t kSignature = 8, kChunkHeader = 8, kChecksum = 4, kPixel = sizeof(Pixel);

// The highest byte comes first: 0, 0, 1, 2 gives 258. Without the cast to unsigned char, a byte
// from 128 up could turn negative and set all the higher bits.
std::uint32_t NumberAt(std::string_view file, std::size_t at) {
    std::uint32_t number = 0;
    for (std::size_t i = 0; i < 4; ++i)
        number = number << 8 | (unsigned char)file[at + i];
    return number;
}

/// The compressed pixels, which may lie in several chunks.
std::string CompressedPixels(std::string_view file) {
    std::string all;
    for (std::size_t at = kSignature; at + kChunkHeader <= file.size();) {
        const std::size_t size = NumberAt(file, at);
        const std::string_view kind = file.substr(at + 4, 4);
        at += kChunkHeader;
        if (kind == "IDAT") all += file.substr(at, size);
        at += size + kChecksum;
    }
    return all;
}

// Each row is stored as its difference from what its neighbours foretell.

using Bytes = std::uint8_t __attribute__((vector_size(kPixel)));
using Numbers = std::int16_t __attribute__((vector_size(2 * kPixel)));

// Numbers of 16 bits hold the sums, up to 510, and the negative differences that would wrap around
// in bytes.
struct Neighbours {
    Numbers left, above, aboveLeft;
};
template <class Foretell> void AddForetold(std::uint8_t* row, const std::uint8_t* above, int width, Foretell foretell) {
    Neighbours near{};
    for (int x = 0; x < width; ++x, row += kPixel, above += kPixel) {
        Bytes pixel, upper;
        std::memcpy(&pixel, row, kPixel);
        std::memcpy(&upper, above, kPixel);
        near.above = __builtin_convertvector(upper, Numbers);
        // At this point near.left is still the finished pixel to the left, or zero at the start of
        // the row. The sum counts modulo 256: 200 stored and 100 foretold give 44.
        near.left = (__builtin_convertvector(pixel, Numbers) + foretell(near)) & 255;
        near.aboveLeft = near.above;
        pixel = __builtin_convertvector(near.left, Bytes);
        std::memcpy(row, &pixel, kPixel);
    }
}

Numbers Magnitude(const Numbers& number) { return __builtin_elementwise_max(number, -number); }

/// The neighbour that comes nearest to left + above - aboveLeft.
Numbers Nearest(const Neighbours& near) {
    // The estimate's distance from left is above - aboveLeft, as left cancels out. With left 10,
    // above 20 and aboveLeft 12 it is 18, which lies 8, 2 and 6 away from them, so above is taken.
    const Numbers fromLeft = near.above - near.aboveLeft, fromAbove = near.left - near.aboveLeft,
                  toLeft = Magnitude(fromLeft), toAbove = Magnitude(fromAbove),
                  toCorner = Magnitude(fromLeft + fromAbove);
    // On a tie left goes before above and above before the corner; the PNG standard fixes this
    // order.
    const Numbers aboveOrCorner = toAbove <= toCorner ? near.above : near.aboveLeft;
    return ((toLeft <= toAbove) & (toLeft <= toCorner)) ? near.left : aboveOrCorner;
}

bool Restore(int filter, std::uint8_t* row, const std::uint8_t* above, int width) {
    switch (filter) {
    case 0: return true;
    case 1: AddForetold(row, above, width, [](auto& near) { return near.left; }); return true;
    case 2:
        for (std::size_t i = 0; i < std::size_t(width) * kPixel; ++i)
            row[i] = std::uint8_t(row[i] + above[i]);
        return true;
    case 3: AddForetold(row, above, width, [](auto& near) { return (near.left + near.above) >> 1; }); return true;
    case 4: AddForetold(row, above, width, Nearest); return true;
    default: return false;
    }
}

}  // namespace

std::string PngWithoutExtras(std::string_view file) {
    constexpr std::string_view kNeeded[] = {"IHDR", "PLTE", "tRNS", "IDAT", "IEND"};
    std::string needed(file.substr(0, kSignature));
    for (std::size_t at = kSignature; at + kChunkHeader <= file.size();) {
        const std::size_t size = kChunkHeader + NumberAt(file, at) + kChecksum;
        // The loop's condition keeps `at` within the file, so this subtraction can't wrap around.
        if (size > file.size() - at) throw std::runtime_error("the picture can't be read: the PNG file is cut off");
        const std::string_view kind = file.substr(at + 4, 4);
        if (std::ranges::count(kNeeded, kind)) needed += file.substr(at, size);
        if (kind == "IEND") break;  // some phones leave bytes of an earlier picture behind it
        at += size;
    }
    return needed;
}

std::optional<std::vector<Pixel>> DecodePlainPng(std::string_view file, int width, int height) {
    constexpr std::size_t kFormat = 24;  // its place in the file: the depth, the kind of colours, and three methods
    constexpr std::string_view kPlain{"\x08\x06\0\0\0", 5};
    if (file.substr(kFormat, kPlain.size()) != kPlain) return std::nullopt;

    // The filtered rows, each with a byte before it, fill the memory in which the pixels then take their place.
    const std::size_t count = std::size_t(width) * std::size_t(height), rowSize = std::size_t(width) * kPixel,
                      filteredSize = (rowSize + 1) * std::size_t(height);
    // Rounded up to whole pixels: 2 by 3 pixels need (8 + 1) * 3 = 27 bytes, thus 7 pixels, of
    // which the last is dropped at the end.
    std::vector<Pixel> pixels((filteredSize + kPixel - 1) / kPixel);
    auto* filtered = reinterpret_cast<std::uint8_t*>(pixels.data());
    const std::string compressed = CompressedPixels(file);
    const std::unique_ptr<libdeflate_decompressor, void (*)(libdeflate_decompressor*)> decompressor(
        libdeflate_alloc_decompressor(), libdeflate_free_decompressor);
    // Without a place to report the unpacked size, libdeflate succeeds only if the data fills
    // exactly filteredSize bytes.
    if (!decompressor || libdeflate_zlib_decompress(decompressor.get(), compressed.data(), compressed.size(), filtered,
                                                    filteredSize, nullptr) != LIBDEFLATE_SUCCESS)
        return std::nullopt;

    std::vector<std::uint8_t> row(rowSize), above(rowSize);
    for (std::size_t y = 0; y < std::size_t(height); ++y) {
        const std::uint8_t* from = filtered + y * (rowSize + 1);
        const int filter = *from;
        // Copied out because the pixels of this row overwrite its own bytes. They end at (y + 1) *
        // rowSize, which is never past the start of the next filtered row.
        std::memcpy(row.data(), from + 1, rowSize);
        if (!Restore(filter, row.data(), above.data(), width)) return std::nullopt;
        MultiplyAlpha(&pixels[y * std::size_t(width)], row.data(), width);
        // The next row needs these bytes as they were before the multiplication with alpha, so
        // they are kept apart from the pixels.
        std::swap(row, above);
    }
    pixels.resize(count);
    return pixels;
}

}  // namespace engine
