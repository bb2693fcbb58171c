#pragma once

typedef struct _PangoContext PangoContext;
typedef struct _PangoFontDescription PangoFontDescription;

namespace engine {

/// The game's own fonts, from the files in fonts/: no font of the system gets in, so a text looks the same everywhere.
struct Fonts {
    /// Reads them on another thread, so that the first text finds them ready.
    static void Load();
    static PangoContext* Context(bool rightToLeft);
    /// The caller frees it.
    static PangoFontDescription* Describe(int weight);
    static constexpr double size = 32;  // of all descriptions
};

}  // namespace engine
