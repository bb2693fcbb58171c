#pragma once

typedef struct _PangoContext PangoContext;

namespace engine {

/// The game's own fonts, from the files in fonts/: no font of the system gets in, so a text looks the same everywhere.
struct Fonts {
    static PangoContext* Context(bool right_to_left);
    static constexpr const char* family = "Vazirmatn,Noto Color Emoji,DejaVu Sans";
};

}  // namespace engine
