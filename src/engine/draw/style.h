#pragma once
#include "engine/draw/text.h"

typedef struct _cairo cairo_t;

namespace engine {

/// One box of the house style, as look/styles.json describes it. Lengths are layout units.
struct BoxStyle {
    double radius = 0;                // at most half the shorter side; buttons round less when they are low
    std::vector<Color> fill{kWhite};  // from top to bottom
    double edge = 0;                  // width of the line round it
    Color edgeColor;
    double shine = 0;  // strength of the light along the upper edge
    double gloss = 0;  // strength of the bright field in the upper half
    double lip = 0;    // height of the thick lower rim
    Color lipColor;
    double shadowDown = 0, shadowBlur = 0;
    Color shadowColor = kClear;
    bool stars = false;  // a night sky: the fill with stars, and nothing else

    double Margin() const;      // how far it may reach over its area
    double LeastWidth() const;  // any wider one has more of the same in its middle
    bool Flat() const { return radius == 0 && edge == 0 && lip == 0 && shadowColor.a == 0 && fill.size() == 1; }
    void Draw(cairo_t* cairo, double width, double height) const;
};

/// By name; an unknown one is logged once and gives the card or the body text.
const BoxStyle& HouseBox(const std::string& name);
const TextStyle& HouseText(const std::string& name);

/// Shapes for drawings of one's own.
void RoundedPath(cairo_t* cairo, const Area& area, double radius);  // y down
/// A soft shadow of what `shape` draws, in the given colour, `blur` wide. The drawing may reach over `area` by the
/// blur.
void SoftShadow(cairo_t* cairo, const Area& area, double blur, const Color& color,
                const std::function<void(cairo_t*)>& shape);
void SetGradient(cairo_t* cairo, double top, double bottom, const std::vector<Color>& colors);
void SetColor(cairo_t* cairo, const Color& color);

}  // namespace engine
