/*
 * Gathers the game's font files into a fontconfig configuration, hangs a Pango font map on it, and
 * keeps two contexts, one for each base direction. All of this is built once, at the first call of
 * Loaded, and never freed. Load makes that call on another thread; Context and FontHas wait if it
 * hasn't finished. When the main font is absent, the system's configuration takes the place of the
 * game's own.
 */
#include "engine/draw/fonts.h"

#include <fontconfig/fontconfig.h>
#include <pango/pangocairo.h>
#include <pango/pangofc-fontmap.h>

#include <thread>

#include "engine/device/report.h"
#include "engine/draw/text.h"
#include "engine/kernel/resources.h"

namespace engine {
namespace {

// Colour emoji are bitmaps of one size, which must be scaled, and go by the name "emoji" too; no font here has slanted
// letters.
constexpr const char* kRules = R"(<?xml version="1.0"?><!DOCTYPE fontconfig SYSTEM "fonts.dtd"><fontconfig>
  <match target="pattern"><test name="family"><string>emoji</string></test>
    <edit name="family" mode="assign" binding="strong"><string>Noto Color Emoji</string></edit></match>
  <match target="font"><test name="outline"><bool>false</bool></test>
    <edit name="pixelsizefixupfactor" mode="assign"><divide><name target="pattern">pixelsize</name><name target="font">pixelsize</name></divide></edit>
    <edit name="matrix" mode="assign"><times><name>matrix</name>
      <matrix><name>pixelsizefixupfactor</name><double>0</double><double>0</double><name>pixelsizefixupfactor</name></matrix></times></edit>
    <edit name="size" mode="assign"><divide><name>size</name><name>pixelsizefixupfactor</name></divide></edit></match>
  <match target="font"><test name="slant"><const>roman</const></test><test target="pattern" name="slant" compare="not_eq"><const>roman</const></test>
    <test name="outline"><bool>true</bool></test>
    <edit name="matrix" mode="assign"><times><name>matrix</name>
      <matrix><double>1</double><double>0.2</double><double>0</double><double>1</double></matrix></times></edit>
    <edit name="slant" mode="assign"><const>oblique</const></edit></match></fontconfig>)";

struct LoadedFonts {
    FcConfig* config = nullptr;
    PangoFontMap* map = nullptr;
    PangoContext* contexts[2];

    LoadedFonts() {
        config = FcConfigCreate();
        bool base = false;
        for (auto& file : Resources::List("fonts")) {
            if (!FcConfigAppFontAddFile(config, reinterpret_cast<const FcChar8*>(Resources::Find(file).c_str())))
                Report("The font '" + file + "' can't be read");
            else
                base |= file.find("Vazirmatn") != std::string::npos;
        }
        // The base font counts only if its file could be read. Without it, the fonts added so far
        // go with their configuration, and kRules is not applied to the system's.
        if (!base) {
            Report(
                "The game's font Vazirmatn is missing: tools/art lays it into fonts/. Texts use a font of the system until then");
            FcConfigDestroy(config);
            config = FcInitLoadConfigAndFonts();
        } else if (!FcConfigParseAndLoadFromMemory(config, reinterpret_cast<const FcChar8*>(kRules), FcTrue)) {
            Report("The font rules are refused: emoji will have a wrong size");
        }
        map = pango_cairo_font_map_new_for_font_type(CAIRO_FONT_TYPE_FT);
        pango_fc_font_map_set_config(PANGO_FC_FONT_MAP(map), config);
        auto* options = cairo_font_options_create();
        // Hinting would fit the shapes and advances to the pixels of one size. Without it, and
        // without rounded positions, a layout keeps its proportions when it is scaled.
        cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
        cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
        cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
        for (bool rightToLeft : {false, true}) {
            PangoContext* context = contexts[rightToLeft] = pango_font_map_create_context(map);
            pango_context_set_base_dir(context, rightToLeft ? PANGO_DIRECTION_RTL : PANGO_DIRECTION_LTR);
            pango_context_set_language(context, pango_language_from_string("fa"));
            pango_context_set_round_glyph_positions(context, FALSE);
            pango_cairo_context_set_font_options(context, options);
            pango_cairo_context_set_resolution(context, 72);  // a point is a layout unit
        }
        cairo_font_options_destroy(options);
        for (int weight : {500, 600, 700, 800, 900})
            Measure(weight);
    }

    /// Pango finds and measures the fonts of a weight at its first use, which takes milliseconds.
    void Measure(int weight) {
        // Describe must not call Loaded: this runs within the constructor, and the static there
        // would wait for itself.
        auto* description = Fonts::Describe(weight);
        auto* language = pango_context_get_language(contexts[true]);
        // The metrics themselves are dropped; what counts is that the font map has met the fonts.
        // Both contexts share it, so one of them is enough.
        pango_font_metrics_unref(pango_context_get_metrics(contexts[true], description, language));
        pango_font_description_free(description);
    }
};

LoadedFonts& Loaded() {
    // C++ lets one thread build a local static while others wait, so no lock is needed here.
    static auto* loaded = new LoadedFonts;  // stays until the end: texts may outlive any order of destruction
    return *loaded;
}

}  // namespace

void Fonts::Load() {
    // Static, so a further call starts no second thread, and the end of the program joins this
    // one.
    static std::jthread reader([] { Loaded(); });
}

PangoFontDescription* Fonts::Describe(int weight) {
    auto* font = pango_font_description_new();
    // Keeps the pointer without copying, which a literal allows. Letters missing from the first
    // family are looked for in the next.
    pango_font_description_set_family_static(font, "Vazirmatn,Noto Color Emoji,DejaVu Sans");
    pango_font_description_set_weight(font, PangoWeight(weight));
    // Absolute sizes ignore the context's resolution: 32 * 1024 Pango units are 32 device units.
    pango_font_description_set_absolute_size(font, size * PANGO_SCALE);
    return font;
}

PangoContext* Fonts::Context(bool rightToLeft) { return Loaded().contexts[rightToLeft]; }

bool FontHas(char32_t character) {
    for (auto kind : {FcSetApplication, FcSetSystem}) {
        FcFontSet* fonts = FcConfigGetFonts(Loaded().config, kind);
        // A set can be null. The character set belongs to the font's pattern and isn't freed.
        for (int i = 0; fonts && i < fonts->nfont; ++i)
            if (FcCharSet* has = nullptr; FcPatternGetCharSet(fonts->fonts[i], FC_CHARSET, 0, &has) == FcResultMatch &&
                                          FcCharSetHasChar(has, character))
                return true;
    }
    return false;
}

}  // namespace engine
