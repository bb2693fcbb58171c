#pragma once
#include "engine/draw/color.h"
#include "engine/kernel/geometry.h"

typedef struct _cairo cairo_t;

namespace engine {

/// Start is the right-hand side of a right-to-left text. A label whose text may be translated takes Reading to begin
/// where the language shown does, also on a single line.
enum class Align { Start, Center, End, Reading };
enum class TextAnchor { Top, Middle, Bottom };
enum class Overflow { Ellipsis, Visible, Truncate };
/// Of the paragraphs; words of the other direction keep theirs. `Auto` goes by most of the text's words.
enum class Direction { RightToLeft, LeftToRight, Auto };

struct TextStyle {
    double size = 37;
    int weight = 600;  // 500, 600, 700, 800 or 900
    Color color;
    Align align = Align::Center;
    Direction direction = Direction::RightToLeft;
    bool rich = false;  // reads tags; never for a player's own text
    bool wrap = true;
    int maxLines = 0;  // 0: as many as fit
    Overflow overflow = Overflow::Ellipsis;
    double minSize = 0;  // above 0: shrinks from `size` to this until the text fits
    double lineSpacing = 1;
    double letterSpacing = 0;
    double outline = 0;  // width around the letters
    Color outlineColor{0, 0, 0, 1};
    double shadow = 0;  // how far down
    Color shadowColor{0, 0, 0, 0.45};
    bool operator==(const TextStyle&) const = default;
};

/// Rich tags: <color=#RRGGBB> or <color=red>, <size=40> or <size=120%>, <b>, <i>, <u>, <s>, <mark=#RRGGBBAA>,
/// <link="id">, <noparse>, <br>. Tags nest; one without an end holds for all the rest; an unknown or broken one is
/// shown as it stands.

/// A shaped text: knows its size, its lines, and where each character lies. Positions count from the upper left corner
/// of the text's box, x to the right and y down; indices are bytes of the source text.
class TextBlock {
public:
    /// Width and height bound the text; 0 leaves that side free. Results are cached, so asking twice costs nothing.
    static std::shared_ptr<const TextBlock> Shape(std::string_view text, const TextStyle& style, double width = 0,
                                                  double height = 0);
    /// The size that a text would take at a wrap width (0: on one line).
    static Vec2 Measure(std::string_view text, const TextStyle& style, double width = 0) {
        return Shape(text, style, width)->Size();
    }

    virtual ~TextBlock() = default;
    virtual Vec2 Size() const = 0;
    virtual int Lines() const = 0;
    virtual double FontSize() const = 0;               // after shrinking
    virtual bool Cut() const = 0;                      // did not fit
    virtual std::string LinkAt(Vec2 point) const = 0;  // the id of the link there, or ""
    virtual std::size_t IndexAt(Vec2 point) const = 0;
    struct Caret {
        double x, top, height;
    };
    virtual Caret CaretAt(std::size_t index) const = 0;
    virtual std::vector<Area> Selection(std::size_t from, std::size_t to) const = 0;  // y down, as above
    /// The characters that are shown, in reading order.
    /// `picture` marks an emoji, which keeps its colours.
    struct Glyph : Area {
        bool picture = false;
    };
    virtual const std::vector<Glyph>& Glyphs() const = 0;
    virtual std::string Plain() const = 0;  // without its tags

    /// For the painter: what may be drawn on (y down), and the drawing itself; `Under` is the shadow and the outline.
    enum class Layer { All, Under, Letters };
    virtual Area Ink() const = 0;
    virtual void Draw(cairo_t* cairo, Layer layer) const = 0;
    virtual std::uint64_t Id() const = 0;  // unique
};

/// Whether the game's fonts can draw the character.
bool FontHas(char32_t character);

}  // namespace engine
