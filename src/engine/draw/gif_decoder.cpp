/*
 * Decodes a GIF held in memory, frame by frame, onto a canvas that lasts from one frame to the
 * next. Its reading stays one header ahead: FindNextFrame stops right before the pixels of the
 * frame to come, so AtLastFrame knows whether there is one. DrawNext clears up after the shown
 * frame, draws over the canvas and searches on. The library reads through `unread_`, and since the
 * decoder moves that view itself, it can step over damaged pixel data.
 */
#include "engine/draw/gif_decoder.h"

#include <gif_lib.h>

#include <span>

#include "engine/kernel/decode_budget.h"

namespace engine {
namespace {

struct RowPass {
    int first;
    int step;
};
constexpr RowPass kPlainRows[] = {{0, 1}};
// With 8 rows, the passes bring row 0, then 4, then 2 and 6, then 1, 3, 5 and 7.
constexpr RowPass kInterlacedRows[] = {{0, 8}, {4, 8}, {2, 4}, {1, 2}};

int ReadBytes(GifFileType* file, GifByteType* to, int length) {
    auto& unread = *static_cast<std::string_view*>(file->UserData);
    const std::size_t count = unread.copy(reinterpret_cast<char*>(to), std::size_t(length));
    unread.remove_prefix(count);
    return int(count);
}

void CloseFile(GifFileType* file) { DGifCloseFile(file, nullptr); }

/// A sub-block's content, without its length byte.
std::string_view ContentOf(const GifByteType* block) {
    return block ? std::string_view(reinterpret_cast<const char*>(block + 1), block[0]) : "";
}

// A frame's own palette goes before the file's. Null if there is neither, and FindNextFrame passes
// over such a frame.
const ColorMapObject* PaletteOf(const GifFileType& file) {
    return file.Image.ColorMap ? file.Image.ColorMap : file.SColorMap;
}

bool IsUsableSize(std::int64_t width, std::int64_t height) {
    return width > 0 && height > 0 && width * height <= GifDecoder::MaxGifPixels;
}

std::uint32_t OpaquePixel(const GifColorType& color) {
    return 0xFF000000 | std::uint32_t(color.Red << 16 | color.Green << 8 | color.Blue);
}

}  // namespace

GifDecoder::GifDecoder(std::string bytes) : bytes_(std::move(bytes)), file_(nullptr, CloseFile) { Rewind(); }

void GifDecoder::Rewind() {
    // Must come first, as opening reads the header through it. The library keeps its address, so
    // the decoder must stay where it is.
    unread_ = bytes_;
    int error = 0;
    file_.reset(DGifOpen(&unread_, ReadBytes, &error));
    if (!file_) throw std::runtime_error("the GIF file is broken");
    if (std::int64_t(file_->SWidth) * file_->SHeight > MaxGifPixels)
        DecodeBudget::Exceed(fmt::format("the GIF is too large ({} x {})", file_->SWidth, file_->SHeight));
    if (!IsUsableSize(file_->SWidth, file_->SHeight)) throw std::runtime_error("the GIF is empty");
    constexpr std::size_t kCopies = 3;  // the canvas, a saved one, and the frame that is handed out
    DecodeBudget::Take(std::size_t(file_->SWidth) * std::size_t(file_->SHeight) * kCopies * sizeof(std::uint32_t));
    next_ = FindNextFrame();
    if (!next_) throw std::runtime_error("the GIF has no frame");
    canvas_.assign(std::size_t(file_->SWidth) * std::size_t(file_->SHeight), 0);
    // With no disposal set, the first frame leaves the empty canvas alone.
    shown_ = {};
}

std::optional<GifDecoder::Control> GifDecoder::FindNextFrame() {
    Control control;
    GifRecordType record;
    while (DGifGetRecordType(file_.get(), &record) == GIF_OK && record != TERMINATE_RECORD_TYPE) {
        if (record == EXTENSION_RECORD_TYPE) {
            if (!ReadExtension(control)) break;
            continue;
        }
        if (DGifGetImageHeader(file_.get()) != GIF_OK) break;
        if (PaletteOf(*file_) && IsUsableSize(file_->Image.Width, file_->Image.Height)) return control;
        SkipSubBlocks();
        control = {};
    }
    return std::nullopt;
}

bool GifDecoder::ReadExtension(Control& control) {
    int label = 0;
    GifByteType* block = nullptr;
    if (DGifGetExtension(file_.get(), &label, &block) != GIF_OK) return false;
    GraphicsControlBlock values;
    if (label == GRAPHICS_EXT_FUNC_CODE && block && DGifExtensionToGCB(block[0], block + 1, &values) == GIF_OK)
        control = {values.DelayTime, values.TransparentColor, values.DisposalMode};

    const bool isLoop =
        label == APPLICATION_EXT_FUNC_CODE && (ContentOf(block) == "NETSCAPE2.0" || ContentOf(block) == "ANIMEXTS1.0");
    // Read to the end for each label, or the next record would start in the middle of this one.
    while (block) {
        if (DGifGetExtensionNext(file_.get(), &block) != GIF_OK) return false;
        // The count has its low byte first: 0 and 1 give 256.
        if (isLoop && ContentOf(block).size() >= 3 && block[1] == 1) loopCount_ = block[2] | block[3] << 8;
    }
    return true;
}

void GifDecoder::SkipSubBlocks() {
    while (!unread_.empty()) {
        const std::size_t length = std::uint8_t(unread_.front());
        unread_.remove_prefix(std::min(length + 1, unread_.size()));
        if (length == 0) return;
    }
}

std::shared_ptr<const Texture> GifDecoder::DrawNext() {
    if (AtLastFrame()) Rewind();
    DisposeOfShownFrame();
    shown_ = *next_;
    // Saved after the disposal of the frame before, and ahead of this one's pixels, or the wrong
    // picture would come back.
    if (shown_.disposal == DISPOSE_PREVIOUS) saved_ = canvas_;

    // However far the pixels could be read, the next frame begins after all of their sub-blocks.
    const std::string_view pixelData = unread_;
    DrawPixels();
    unread_ = pixelData;
    SkipSubBlocks();
    // Overwrites the file's image description, so what disposal and delay need of the drawn frame
    // is kept in `shown_` and `shownRegion_`.
    next_ = FindNextFrame();
    return Texture::FromPixels(file_->SWidth, file_->SHeight, canvas_);
}

void GifDecoder::DisposeOfShownFrame() {
    if (shown_.disposal == DISPOSE_PREVIOUS) canvas_.swap(saved_);
    if (shown_.disposal != DISPOSE_BACKGROUND) return;
    for (int y = shownRegion_.top; y < shownRegion_.bottom; ++y) {
        const auto row = canvas_.begin() + y * file_->SWidth;
        std::fill(row + shownRegion_.left, row + shownRegion_.right, 0);
    }
}

void GifDecoder::DrawPixels() {
    const GifImageDesc& image = file_->Image;
    const ColorMapObject& palette = *PaletteOf(*file_);
    // Clipped to the canvas: at 100 pixels of width, a frame of 20 from 90 on gives 90 to 100, and
    // one from 120 on gives an empty region.
    shownRegion_ = {.left = std::min(image.Left, file_->SWidth),
                    .top = std::min(image.Top, file_->SHeight),
                    .right = std::min(image.Left + image.Width, file_->SWidth),
                    .bottom = std::min(image.Top + image.Height, file_->SHeight)};

    std::vector<GifPixelType> line(std::size_t(image.Width));
    const auto passes = image.Interlace ? std::span<const RowPass>(kInterlacedRows) : kPlainRows;
    for (auto [first, step] : passes)
        for (int y = image.Top + first; y < image.Top + image.Height; y += step) {
            if (DGifGetLine(file_.get(), line.data(), image.Width) != GIF_OK) return;
            // The row had to be read all the same, as the pixels come in one stream, and a later
            // pass may return to visible rows.
            if (y >= shownRegion_.bottom) continue;
            for (int x = shownRegion_.left; x < shownRegion_.right; ++x) {
                const int index = line[std::size_t(x - image.Left)];
                // Such pixels leave what earlier frames drew. Without a transparent colour the
                // value is -1, which no index equals.
                if (index == shown_.transparent || index >= palette.ColorCount) continue;
                canvas_[std::size_t(y * file_->SWidth + x)] = OpaquePixel(palette.Colors[index]);
            }
        }
}

/// Files with next to no delay expect a tenth of a second.
int GifDecoder::DelayMilliseconds() const { return shown_.delay < 2 ? 100 : shown_.delay * 10; }

}  // namespace engine
