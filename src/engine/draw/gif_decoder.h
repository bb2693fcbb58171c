#pragma once
#include "engine/draw/sprite.h"

struct GifFileType;

namespace engine {

/// Draws the frames of a GIF one after another, so that only one is in memory. Of a damaged frame it draws what can be
/// read. Works on any thread.
class GifDecoder {
public:
    static constexpr std::int64_t MaxGifPixels = 2048 * 2048;

    static bool IsGif(std::string_view bytes) { return bytes.starts_with("GIF87a") || bytes.starts_with("GIF89a"); }
    /// Throws for a file that has no frame, or more than `MaxGifPixels`.
    explicit GifDecoder(std::string bytes);
    GifDecoder(const GifDecoder&) = delete;

    /// After the last frame it starts again with the first.
    std::shared_ptr<const Texture> DrawNext();
    /// These two speak of the frame that was drawn last.
    bool AtLastFrame() const { return !next_; }
    int DelayMilliseconds() const;
    /// How often the file asks to be repeated; 0 is for ever. Nothing when it doesn't say.
    std::optional<int> LoopCount() const { return loopCount_; }

private:
    struct Control {
        int delay = 0;  // in hundredths of a second
        int transparent = -1;
        int disposal = 0;
    };
    struct Region {
        int left = 0;
        int top = 0;
        int right = 0;
        int bottom = 0;
    };

    void Rewind();
    /// Reads up to the pixels of the next frame that can be drawn, and gives its control values.
    std::optional<Control> FindNextFrame();
    bool ReadExtension(Control& control);
    void DisposeOfShownFrame();
    void DrawPixels();
    void SkipSubBlocks();

    std::string bytes_;
    std::string_view unread_;
    std::unique_ptr<GifFileType, void (*)(GifFileType*)> file_;
    std::optional<int> loopCount_;
    std::optional<Control> next_;
    Control shown_;
    Region shownRegion_;
    std::vector<std::uint32_t> canvas_;
    std::vector<std::uint32_t> saved_;  // the canvas before a frame that asks to restore it
};

}  // namespace engine
