/*
 * Shapes texts with Pango into blocks that can be measured, searched by point and drawn.
 * TextBlock::Shape asks a cache, and on a miss a Shaped does its layout work in the constructor:
 * it cleans the text, picks a direction, finds the size, cuts what doesn't fit and evens out
 * centred lines. The queries then convert between source and plain text positions, and between
 * Pango's units at one fixed font size and layout units. Positions are held below `shown_`,
 * because the layout may contain fewer letters than the text, and dots that aren't part of it.
 */
#include "engine/draw/text.h"

#include <pango/pangocairo.h>

#include <list>

#include "engine/draw/fonts.h"
#include "engine/draw/rich.h"
#include "engine/draw/style.h"
#include "engine/kernel/utf8.h"

namespace engine {
namespace {

struct FreePango {
    void operator()(PangoLayout* layout) const { g_object_unref(layout); }
    void operator()(PangoLayoutIter* iter) const { pango_layout_iter_free(iter); }
};
using LayoutPtr = std::unique_ptr<PangoLayout, FreePango>;
using IterPtr = std::unique_ptr<PangoLayoutIter, FreePango>;

/// The same text, byte for byte, without what Pango would refuse.
std::string Sanitize(std::string text) {
    const char *at = text.data(), *end = at + text.size();
    // Each round moves `at` to the first broken byte and replaces just that one, then goes on from
    // there. The length stays the same, so the byte positions in the rich text's spans still hold.
    while (!g_utf8_validate(at, end - at, &at))
        text[std::size_t(at - text.data())] = '?';  // a zero counts as broken too
    for (char& c : text)
        if ((unsigned char)c < 32 && c != '\n' && c != '\t') c = ' ';
    return text;
}

bool IsRightToLeft(char32_t letter) {
    // Blocks of right-to-left scripts such as Hebrew and Arabic, with their presentation forms.
    // The upper bounds are exclusive.
    return (letter >= 0x590 && letter < 0x900) || (letter >= 0xFB1D && letter < 0xFE00) ||
           (letter >= 0xFE70 && letter < 0xFF00);
}

/// The way in which most words run. Pango goes by the first, which may be a foreign name.
Direction DirectionOf(const std::string& text) {
    int leftToRight = 0, rightToLeft = 0;
    bool isInWord = false;
    for (std::size_t at = 0; at < text.size();) {
        const char32_t letter = utf8::Read(text, at);
        if (g_unichar_isspace(letter)) isInWord = false;
        // Each word counts once, by its first letter. Digits and signs before it are passed over,
        // so "(3abc" counts as left to right.
        if (isInWord || !g_unichar_isalpha(letter)) continue;
        isInWord = true;
        ++(IsRightToLeft(letter) ? rightToLeft : leftToRight);
    }
    // A tie goes to right to left, and so does a text without letters, where both counts are 0.
    return leftToRight > rightToLeft ? Direction::LeftToRight : Direction::RightToLeft;
}

/// Pango finds and measures its fonts anew for each size, which takes longer than to shape a text. So all texts are
/// shaped in one size, and scaled.
class Shaped : public TextBlock {
public:
    Shaped(std::string_view source, const TextStyle& style, double width, double height)
        : style_(style),
          text_(style.rich ? RichText::Read(source) : RichText::Plain(source)),
          width_(width),
          height_(height) {
        // Cleaning comes first, since the direction and the layouts are worked out from valid
        // UTF-8. FindSize then sets the layout and `cut_`, on which the next two steps depend. The
        // size is measured after them, as both may change the layout.
        text_.plain = Sanitize(std::move(text_.plain));
        if (style_.direction == Direction::Auto) style_.direction = DirectionOf(text_.plain);
        static std::uint64_t last = 0;
        id_ = ++last;
        FindSize();
        if (cut_ && style_.overflow != Overflow::Visible) CutOff();
        // `cut_` stays true after CutOff, so a shortened text keeps its full line width and isn't
        // balanced.
        if (!cut_ && Wraps() && style_.align == Align::Center) BalanceLines();
        PangoRectangle logical;
        pango_layout_get_extents(layout_.get(), nullptr, &logical);
        size_ = {std::ceil(FromPango(logical.width)), FromPango(logical.height)};
        // Where the lines aren't broken, the layout knows nothing of the width
        if (width_ > 0 && !Wraps()) {
            // The free space goes to the left of the text in part, in full or not at all. For a
            // text 60 wide in a box of 100, x is 20 when centred, 40 for Start in right to left or
            // End in left to right, and 0 otherwise. It is negative for a text wider than its box.
            double free = width_ - FromPango(logical.width);
            corner_.x = style_.align == Align::Center                     ? free / 2
                        : (style_.align == Align::Start) == RightToLeft() ? free
                                                                          : 0;
        }
        // Centres the letters, not the line, in the box.
        corner_.y = fontSize_ * kBaselineShift;
    }

    Vec2 Size() const override { return size_; }
    int Lines() const override { return pango_layout_get_line_count(layout_.get()); }
    double FontSize() const override { return fontSize_; }
    bool Cut() const override { return cut_; }
    std::string Plain() const override { return text_.plain; }
    std::uint64_t Id() const override { return id_; }

    std::string LinkAt(Vec2 point) const override {
        int index = 0;
        // Pango returns false for a point outside the text but still gives the nearest index,
        // which must not count as a hit on a link.
        if (!pango_layout_xy_to_index(layout_.get(), ToPango(point.x - corner_.x), ToPango(point.y - corner_.y), &index,
                                      nullptr))
            return {};
        std::string found;
        // The search doesn't stop at the first hit, so where links overlap, the later span wins.
        for (auto& span : text_.spans)
            if (span.kind == RichText::Span::Kind::Link && std::size_t(index) >= span.from &&
                std::size_t(index) < span.to)
                found = span.link;
        return found;
    }

    std::size_t IndexAt(Vec2 point) const override {
        int index = 0, trailing = 0;
        // The result is ignored on purpose: a point beside the text gives the nearest place in it,
        // as one expects when setting a caret.
        pango_layout_xy_to_index(layout_.get(), ToPango(point.x - corner_.x), ToPango(point.y - corner_.y), &index,
                                 &trailing);
        auto place = std::min(std::size_t(index), shown_);
        // `trailing` is 0 in the front half of a sign, otherwise the number of characters in it.
        // Stepping over them puts the caret behind the whole sign, even when it consists of
        // several characters.
        while (trailing-- > 0 && place < shown_)
            utf8::Read(text_.plain, place);
        return text_.ToSource(place);
    }

    Caret CaretAt(std::size_t index) const override {
        PangoRectangle strong;
        pango_layout_get_cursor_pos(layout_.get(), int(std::min(text_.ToPlain(index), shown_)), &strong, nullptr);
        return {corner_.x + FromPango(strong.x), corner_.y + FromPango(strong.y), FromPango(strong.height)};
    }

    std::vector<Area> Selection(std::size_t from, std::size_t to) const override {
        // The two ends may come in either order, as when selecting backwards. Both are positions
        // in the source and are held within what is shown.
        return RangeAreas(std::min(text_.ToPlain(std::min(from, to)), shown_),
                          std::min(text_.ToPlain(std::max(from, to)), shown_));
    }

    const std::vector<Glyph>& Glyphs() const override {
        if (!glyphs_.empty()) return glyphs_;
        std::vector<std::pair<int, Glyph>> found;
        bool picture = false;
        const PangoFont* font = nullptr;
        IterPtr iter(pango_layout_get_iter(layout_.get()));
        do {
            // The font is described again only when it changes, as that costs more than the
            // comparison. At the end of a line there is no run, and the last answer stays.
            if (auto* run = pango_layout_iter_get_run_readonly(iter.get()); run && run->item->analysis.font != font) {
                font = run->item->analysis.font;
                auto* description = pango_font_describe(run->item->analysis.font);
                picture = std::string_view(pango_font_description_get_family(description)).ends_with("Emoji");
                pango_font_description_free(description);
            }
            PangoRectangle box;
            pango_layout_iter_get_char_extents(iter.get(), &box);
            int index = pango_layout_iter_get_index(iter.get());
            // Also takes a rectangle that runs to the left: x 50 with width -10 becomes the area
            // from 40 to 50.
            Area area{corner_.x + FromPango(std::min(box.x, box.x + box.width)), corner_.y + FromPango(box.y),
                      FromPango(std::abs(box.width)), FromPango(box.height)};
            // The dots of a cut text lie at `shown_` or behind it and are left out.
            if (std::size_t(index) < shown_) found.push_back({index, {area, picture}});
        } while (pango_layout_iter_next_char(iter.get()));
        // Pango goes through a line from left to right as seen. Sorting by byte position gives the
        // order of reading, also for right-to-left words.
        std::sort(found.begin(), found.end(), [](auto& a, auto& b) { return a.first < b.first; });
        for (auto& [index, glyph] : found)
            glyphs_.push_back(glyph);
        return glyphs_;
    }

    Area Ink() const override {
        PangoRectangle ink, logical;
        pango_layout_get_extents(layout_.get(), &ink, &logical);
        if (ink.width == 0 || ink.height == 0) return {};
        // Draw strokes the outline at twice its width, so the outline's full width lies outside
        // the letters. The 1 leaves room for soft edges.
        double around = style_.outline + 1;
        Area area = Area{corner_.x + FromPango(ink.x), corner_.y + FromPango(ink.y), FromPango(ink.width),
                         FromPango(ink.height)}
                        .Grown(around);
        area.h += style_.shadow;
        if (std::any_of(text_.spans.begin(), text_.spans.end(),
                        [](auto& span) { return span.kind == RichText::Span::Kind::Mark; })) {
            // Marks reach beyond the letters: Draw widens each by 12% of its line's height. The
            // height of all lines is at least that of one, so this margin is enough.
            Area lines =
                Area{corner_.x + FromPango(logical.x), corner_.y, FromPango(logical.width), FromPango(logical.height)}
                    .Grown(FromPango(logical.height) * 0.12);
            double x = std::min(area.x, lines.x), y = std::min(area.y, lines.y);
            area = {x, y, std::max(area.Right(), lines.Right()) - x, std::max(area.Top(), lines.Top()) - y};
        }
        return area;
    }

    // Marks are painted before the shift by `corner_`, because RangeAreas has already added it.
    // The shift and the scale for the letters aren't undone here, so a caller who goes on drawing
    // with the context has to save and restore it. Layer::Letters skips marks, shadow and outline;
    // Layer::Under ends before the letters.
    void Draw(cairo_t* cairo, Layer layer) const override {
        for (auto& span : text_.spans) {
            if (span.kind != RichText::Span::Kind::Mark || layer == Layer::Letters) continue;
            SetColor(cairo, span.color);
            for (const Area& part : RangeAreas(span.from, span.to)) {
                double inset = part.h * 0.12;  // lines are high: neighbours need not touch
                RoundedPath(cairo, {part.x - inset, part.y + inset, part.w + 2 * inset, part.h - 2 * inset}, inset);
                cairo_fill(cairo);
            }
        }
        cairo_translate(cairo, corner_.x, corner_.y);
        cairo_set_line_join(cairo, CAIRO_LINE_JOIN_ROUND);
        // Half of the stroke falls inside the letters, which are painted over it later: an outline
        // of 3 needs a line of 6.
        cairo_set_line_width(cairo, style_.outline * 2);
        if (layer != Layer::Letters && style_.shadow != 0) {
            cairo_save(cairo);
            cairo_translate(cairo, 0, style_.shadow);
            SetColor(cairo, style_.shadowColor);
            cairo_push_group_with_content(cairo, CAIRO_CONTENT_ALPHA);  // so that letters and outline don't add up
            cairo_set_source_rgb(cairo, 0, 0, 0);
            DrawPath(cairo, style_.outline > 0 ? Path::FilledAndOutlined : Path::Filled);
            // This also brings back the source from before the group. So the mask is painted in
            // the shadow's colour, and the black counts just for its opacity.
            auto* mask = cairo_pop_group(cairo);
            cairo_mask(cairo, mask);
            cairo_pattern_destroy(mask);
            cairo_restore(cairo);
        }
        if (layer != Layer::Letters && style_.outline > 0) {
            SetColor(cairo, style_.outlineColor);
            DrawPath(cairo, Path::Outlined);
        }
        if (layer == Layer::Under) return;
        SetColor(cairo, style_.color);
        cairo_move_to(cairo, 0, 0);
        cairo_scale(cairo, Scale(), Scale());
        pango_cairo_show_layout(cairo, layout_.get());
    }

private:
    // All layouts are made at Fonts::size. At half of that size the scale is 0.5, and PANGO_SCALE
    // units in the layout are 0.5 units on the screen. `fontSize_` must therefore be set before a
    // layout is made or measured.
    double Scale() const { return fontSize_ / Fonts::size; }
    double FromPango(int value) const { return value * Scale() / PANGO_SCALE; }
    // The limits keep the value within an int; converting a larger one would be undefined.
    int ToPango(double value) const { return int(std::clamp(std::round(value / Scale() * PANGO_SCALE), -1e9, 1e9)); }

    /// The areas of a part of the plain text, line by line.
    std::vector<Area> RangeAreas(std::size_t from, std::size_t to) const {
        std::vector<Area> areas;
        int first = int(from), last = int(std::min(to, shown_));
        if (first >= last) return areas;

        IterPtr iter(pango_layout_get_iter(layout_.get()));
        do {
            PangoLayoutLine* line = pango_layout_iter_get_line_readonly(iter.get());
            int lineEnd = line->start_index + line->length, top = 0, bottom = 0, *ranges = nullptr, count = 0;
            // In this kind of loop `continue` goes to the condition, so the iterator still moves
            // to the next line.
            if (first >= lineEnd || last <= line->start_index) continue;

            pango_layout_iter_get_line_yrange(iter.get(), &top, &bottom);
            // Where a line mixes directions, one stretch of text can lie in several places and
            // gives several areas. The ranges come as pairs of left and right edges.
            pango_layout_line_get_x_ranges(line, std::max(first, line->start_index), std::min(last, lineEnd), &ranges,
                                           &count);

            for (int i = 0; i < count; ++i)
                areas.push_back({corner_.x + FromPango(ranges[2 * i]), corner_.y + FromPango(top),
                                 FromPango(ranges[2 * i + 1] - ranges[2 * i]), FromPango(bottom - top)});
            g_free(ranges);
        } while (pango_layout_iter_next_line(iter.get()));
        return areas;
    }

    bool Wraps() const { return style_.wrap && width_ > 0; }
    bool RightToLeft() const { return style_.direction == Direction::RightToLeft; }

    enum class Path { Filled, Outlined, FilledAndOutlined };
    void DrawPath(cairo_t* cairo, Path path) const {
        cairo_save(cairo);
        cairo_move_to(cairo, 0, 0);
        cairo_scale(cairo, Scale(), Scale());
        pango_cairo_layout_path(cairo, layout_.get());
        // Undoes the scale but keeps the path, which isn't part of cairo's saved state. So the
        // line width below counts in layout units and not at the layout's scale.
        cairo_restore(cairo);
        if (path != Path::Filled) cairo_stroke_preserve(cairo);
        if (path != Path::Outlined) cairo_fill_preserve(cairo);
        cairo_new_path(cairo);
    }

    /// A layout of the text's first bytes and an ending, with line breaks only between words.
    LayoutPtr MakeLayout(std::size_t length, std::string_view ending) const {
        LayoutPtr layout(pango_layout_new(Fonts::Context(RightToLeft())));
        // Otherwise Pango would choose the direction by the first letter and undo the choice of
        // DirectionOf.
        pango_layout_set_auto_dir(layout.get(), false);
        if (style_.align == Align::Center)
            pango_layout_set_alignment(layout.get(), PANGO_ALIGN_CENTER);
        else {
            // With the automatic direction off, Pango doesn't swap the sides itself. Start is left
            // for left to right and right for right to left, End the reverse.
            bool left = (style_.align == Align::Start) != RightToLeft();
            pango_layout_set_alignment(layout.get(), left ? PANGO_ALIGN_LEFT : PANGO_ALIGN_RIGHT);
        }
        auto* font = Fonts::Describe(style_.weight);
        pango_layout_set_font_description(layout.get(), font);
        pango_font_description_free(font);
        if (style_.lineSpacing != 1) pango_layout_set_line_spacing(layout.get(), float(style_.lineSpacing));
        if (Wraps()) {
            // A smaller font appears here as a wider line: at half of Fonts::size, a width of 100
            // becomes 200 * PANGO_SCALE.
            pango_layout_set_width(layout.get(), ToPango(width_));
            pango_layout_set_wrap(layout.get(), PANGO_WRAP_WORD);
        }
        auto* attributes = pango_attr_list_new();
        pango_attr_list_insert(attributes, pango_attr_insert_hyphens_new(false));  // a broken word stays as typed
        auto add = [&](PangoAttribute* attribute, std::size_t from, std::size_t to) {
            attribute->start_index = guint(from);
            attribute->end_index = guint(to);
            pango_attr_list_insert(attributes, attribute);
        };
        if (style_.letterSpacing != 0) add(pango_attr_letter_spacing_new(ToPango(style_.letterSpacing)), 0, G_MAXUINT);
        for (auto& span : text_.spans)
            AddSpan(span, [&](PangoAttribute* attribute) {
                // A span that reaches the cut goes on to the end, so that the dots look like the
                // letters before them. With a length of 10, a span from 4 to 25 covers everything
                // from 4.
                add(attribute, span.from, span.to < length ? span.to : G_MAXUINT);
            });
        pango_layout_set_attributes(layout.get(), attributes);
        pango_attr_list_unref(attributes);
        if (ending.empty())
            pango_layout_set_text(layout.get(), text_.plain.data(), int(length));
        else {
            std::string text = text_.plain.substr(0, length).append(ending);
            pango_layout_set_text(layout.get(), text.data(), int(text.size()));
        }
        return layout;
    }

    /// Lets a word that is wider than its line go on in the next one. Pango's own way of doing so,
    /// PANGO_WRAP_WORD_CHAR, ends the program on some texts, such as a skin tone after a keycap sign.
    void BreakLongWords(PangoLayout* layout) const {
        if (!Wraps()) return;
        const int width = pango_layout_get_width(layout);
        PangoRectangle logical;
        pango_layout_get_extents(layout, nullptr, &logical);
        if (logical.width <= width) return;

        bool found = false;
        auto* attributes = pango_attr_list_copy(pango_layout_get_attributes(layout));
        IterPtr iter(pango_layout_get_iter(layout));
        do {
            pango_layout_iter_get_line_extents(iter.get(), nullptr, &logical);
            if (logical.width <= width) continue;
            PangoLayoutLine* line = pango_layout_iter_get_line_readonly(iter.get());
            found |= AddBreaks(layout, line->start_index, line->length, attributes);
        } while (pango_layout_iter_next_line(iter.get()));
        // Setting the attributes makes Pango break the lines anew, so the iterator over the old
        // lines has to go first.
        iter.reset();
        if (found) pango_layout_set_attributes(layout, attributes);
        pango_attr_list_unref(attributes);
    }

    /// Finds where a long word breaks when it is laid out alone, letter by letter. Marks each part as a word of its
    /// own.
    static bool AddBreaks(PangoLayout* layout, int start, int length, PangoAttrList* attributes) {
        LayoutPtr word(pango_layout_copy(layout));
        auto* own = pango_attr_list_copy(pango_layout_get_attributes(layout));
        // Moves the attributes forward by `start` bytes, since the text of the copy begins there.
        pango_attr_list_update(own, 0, start, 0);
        pango_layout_set_attributes(word.get(), own);
        pango_attr_list_unref(own);
        pango_layout_set_wrap(word.get(), PANGO_WRAP_CHAR);
        pango_layout_set_text(word.get(), pango_layout_get_text(layout) + start, length);

        IterPtr part(pango_layout_get_iter(word.get()));
        // Steps on before the first look: the first part already starts a line and needs no mark.
        // Adding `start` turns positions back into those of the whole text: a part at 12 in a line
        // that begins at 40 is marked from 52.
        while (pango_layout_iter_next_line(part.get())) {
            PangoLayoutLine* line = pango_layout_iter_get_line_readonly(part.get());
            auto* attribute = pango_attr_word_new();
            attribute->start_index = guint(start + line->start_index);
            attribute->end_index = attribute->start_index + guint(line->length);
            pango_attr_list_insert(attributes, attribute);
        }
        return pango_layout_get_line_count(word.get()) > 1;
    }

    template <class Add> void AddSpan(const RichText::Span& span, const Add& add) const {
        auto part = [](double share) { return guint16(std::lround(std::clamp(share, 0., 1.) * 65535)); };
        const Color& color = span.color;
        switch (span.kind) {
        case RichText::Span::Kind::Color:
            add(pango_attr_foreground_new(part(color.r), part(color.g), part(color.b)));
            // The text's own opacity counts too, so coloured words fade with the rest. Pango takes
            // an alpha of 0 as not given and would draw the letters opaque, hence at least 1.
            add(pango_attr_foreground_alpha_new(std::max<guint16>(part(color.a * style_.color.a), 1)));
            break;
        case RichText::Span::Kind::Size:
            // Keeps the proportion to the text when that was shrunk: a span of 30 in a style of 40
            // becomes 15 when the text is fitted at 20.
            add(pango_attr_size_new_absolute(ToPango(span.size * fontSize_ / style_.size)));
            break;
        case RichText::Span::Kind::Scale: add(pango_attr_size_new_absolute(ToPango(span.size * fontSize_))); break;
        case RichText::Span::Kind::Bold:
            // Two steps heavier, but at least 700 and at most 900: 400 becomes 700, 600 becomes
            // 800.
            add(pango_attr_weight_new(PangoWeight(std::clamp(style_.weight + 200, 700, 900))));
            break;
        case RichText::Span::Kind::Italic: add(pango_attr_style_new(PANGO_STYLE_ITALIC)); break;
        case RichText::Span::Kind::Underline: add(pango_attr_underline_new(PANGO_UNDERLINE_SINGLE)); break;
        case RichText::Span::Kind::Strike: add(pango_attr_strikethrough_new(TRUE)); break;
        case RichText::Span::Kind::Mark:
        // These need nothing from Pango: Draw paints the marks, and LinkAt looks up the links.
        case RichText::Span::Kind::Link: break;
        }
    }

    /// How many lines may show; a first one always does. Lines are high, so the last one may lack a little.
    int LinesThatFit(PangoLayout* layout) const {
        int most = style_.maxLines > 0 ? style_.maxLines : G_MAXINT, count = 0;
        if (height_ <= 0) return std::min(most, pango_layout_get_line_count(layout));
        IterPtr iter(pango_layout_get_iter(layout));
        do {
            int bottom = 0;
            pango_layout_iter_get_line_yrange(iter.get(), nullptr, &bottom);
            // With a font of 20 and a height of 50, a line may end as low as 56.
            if (count > 0 && FromPango(bottom) > height_ + fontSize_ * kSlack) break;
        } while (++count < most && pango_layout_iter_next_line(iter.get()));
        return count;
    }
    bool Fits(PangoLayout* layout) const {
        PangoRectangle logical;
        pango_layout_get_extents(layout, nullptr, &logical);
        // Half a unit of excess is allowed for rounding. The trial in FindSize is stricter.
        return (width_ <= 0 || FromPango(logical.width) <= width_ + 0.5) &&
               LinesThatFit(layout) >= pango_layout_get_line_count(layout);
    }

    /// Where the text ends at the latest that can be seen: another player's may go on for thousands of letters.
    std::size_t LastVisible() const {
        constexpr double kNarrowest = 0.05;  // of the font's size: a letter and the marks on it
        const std::size_t all = text_.plain.size();
        // Without a width, with visible overflow or with spans that set their own sizes, there is
        // no limit to reckon with.
        if (width_ <= 0 || style_.overflow == Overflow::Visible || style_.rich) return all;
        // Reckons with the smallest font that may be used, as most letters fit at that size.
        const double size = std::max(style_.minSize > 0 ? std::min(style_.minSize, style_.size) : style_.size, 1.);
        double lines = double(all);
        if (style_.maxLines > 0) lines = std::min(lines, double(style_.maxLines));
        if (height_ > 0) lines = std::min(lines, height_ / size + 1);
        if (!style_.wrap) lines = std::min(lines, double(std::ranges::count(text_.plain, '\n') + 1));
        const double letters = lines * (width_ / (size * kNarrowest) + 1);
        std::size_t end = 0;
        for (double count = 0; end < all && count < letters; ++count)
            utf8::Read(text_.plain, end);
        return end;
    }

    /// The wanted size, or a smaller one down to the least if that makes the text fit without breaking a word.
    void FindSize() {
        // The size must stay above zero, since ToPango divides by the scale.
        fontSize_ = std::max(style_.size, kSmallestSize);
        shown_ = LastVisible();
        const bool isWhole = shown_ == text_.plain.size();
        bool shrinks = style_.minSize > 0 && style_.minSize < style_.size && (width_ > 0 || height_ > 0);
        // Trying a size also sets `fontSize_`, because MakeLayout and the measuring read it. The
        // search below therefore has to set the chosen size once more at its end.
        auto fits = [&](double size) {
            fontSize_ = size;
            LayoutPtr layout = MakeLayout(shown_, {});
            PangoRectangle logical;
            pango_layout_get_extents(layout.get(), nullptr, &logical);
            if (width_ > 0 && FromPango(logical.width) > width_) return false;  // the slightest excess breaks a word
            return Fits(layout.get()) && (height_ <= 0 || FromPango(logical.height) <= height_ + size * kSlack);
        };
        if (shrinks && !fits(fontSize_)) {
            double low = style_.minSize, high = style_.size;
            // `high` is a size that didn't fit; `low` is one that did, or the least size, which is
            // taken even if the text doesn't fit there either. From 16 to 40 the search takes six
            // layouts to come within 0.5.
            while (high - low > 0.5) {
                const double middle = (low + high) / 2;
                if (fits(middle))
                    low = middle;
                else
                    high = middle;
            }
            fontSize_ = low;
        }
        // The trials left long words whole, so that a smaller size is preferred to breaking one.
        // Only the final layout breaks them.
        layout_ = MakeLayout(shown_, {});
        BreakLongWords(layout_.get());
        cut_ = !isWhole || !Fits(layout_.get());
    }

    bool HasEvenLines() const {
        constexpr double kEven = 0.7;  // the shortest line beside the longest
        int shortest = G_MAXINT, longest = 0;
        IterPtr iter(pango_layout_get_iter(layout_.get()));
        do {
            PangoRectangle logical;
            pango_layout_iter_get_line_extents(iter.get(), nullptr, &logical);
            shortest = std::min(shortest, logical.width);
            longest = std::max(longest, logical.width);
        } while (pango_layout_iter_next_line(iter.get()));
        // Lines of 100 and 75 count as even, lines of 100 and 60 don't.
        return shortest >= longest * kEven;
    }

    /// Narrows the text as far as it keeps its number of lines, so that no word stands alone on the last one.
    void BalanceLines() {
        constexpr int kMostLines = 5;  // longer texts are read as paragraphs
        constexpr int kSteps = 3;      // each lays the text out again
        const int lines = pango_layout_get_line_count(layout_.get());
        if (lines < 2 || lines > kMostLines || HasEvenLines()) return;
        // `high` is a width known to keep the number of lines. For two lines in 400, the search
        // tries 300 first, and if that fits, 250.
        double low = width_ / lines, high = width_;
        for (int step = 0; step < kSteps; ++step) {
            const double middle = (low + high) / 2;
            pango_layout_set_width(layout_.get(), ToPango(middle));
            PangoRectangle logical;
            pango_layout_get_extents(layout_.get(), nullptr, &logical);
            // The number of lines alone isn't enough: a long word may stick out of a narrow layout
            // without adding a line.
            const bool fits = pango_layout_get_line_count(layout_.get()) == lines && FromPango(logical.width) <= middle;
            (fits ? high : low) = middle;
        }
        // The last width tried may have failed, so the best one is set again. The narrower layout
        // then moves to the middle of the box: 300 of 400 starts at 50.
        pango_layout_set_width(layout_.get(), ToPango(high));
        corner_.x = (width_ - high) / 2;
    }

    /// Shows as much of the text as fits, with "…" after it unless it is just truncated.
    void CutOff() {
        PangoLayoutLine* last = pango_layout_get_line_readonly(layout_.get(), LinesThatFit(layout_.get()) - 1);
        // The search stays within the last line that may show. The first entry stands for dropping
        // that line's text altogether. All ends are collected before the first cut, which replaces
        // the layout that `last` belongs to.
        std::vector<std::size_t> ends{std::size_t(last->start_index)};  // after each letter of the last line
        // Each step moves on by at least one byte, so the loop comes to an end.
        for (auto end = std::size_t(last->start_index + last->length); ends.back() < end;)
            ends.push_back(std::max(utf8::After(text_.plain, ends.back()), ends.back() + 1));
        int lines = LinesThatFit(layout_.get());
        auto cutAt = [&](std::size_t end) {
            // Drops spaces and line breaks before the cut, so that the dots follow a letter
            // directly and don't land on a line of their own.
            while (end > 0 && EndsInGap(std::string_view(text_.plain).substr(0, end)))
                end = utf8::Before(text_.plain, end);
            shown_ = end;
            layout_ = MakeLayout(end, style_.overflow == Overflow::Ellipsis ? Ellipsis(end) : "");
            BreakLongWords(layout_.get());
            return pango_layout_get_line_count(layout_.get()) <= lines && Fits(layout_.get());
        };
        std::size_t low = 0, high = ends.size();
        // `low` holds the longest end known to fit, or the line's start, which is taken without a
        // test.
        while (high - low > 1) {
            const std::size_t middle = (low + high) / 2;
            if (cutAt(ends[middle]))
                low = middle;
            else
                high = middle;
        }
        // The last trial may have been one that didn't fit, so the chosen cut is made again.
        cutAt(ends[low]);
    }
    static bool EndsInGap(std::string_view text) {
        return text.ends_with(' ') || text.ends_with('\n') || text.ends_with("\u200C");
    }

    /// The dots go where the reader's eye is at the end of the cut text, also in a name of the other direction.
    std::string_view Ellipsis(std::size_t end) const {
        while (end > 0) {
            std::size_t before = utf8::Before(text_.plain, end);
            std::size_t at = before;
            char32_t letter = utf8::Read(text_.plain, at);
            // Dots have no direction of their own. The invisible mark after them ties them to the
            // last letter's direction; digits and signs before the cut are skipped in the search
            // for that letter.
            if (g_unichar_isalpha(letter)) return IsRightToLeft(letter) ? "…\u200F" : "…\u200E";
            end = before;
        }
        return "…";
    }

    static constexpr double kSmallestSize = 0.1;
    static constexpr double kBaselineShift = 0.045;  // of the font size
    static constexpr double kSlack = 0.3;            // of the font's size: empty space in a line's height
    TextStyle style_;
    RichText text_;
    double width_, height_, fontSize_ = 0;
    Vec2 corner_;            // of the layout in the text's box
    std::size_t shown_ = 0;  // bytes of the plain text
    bool cut_ = false;
    Vec2 size_;
    std::uint64_t id_ = 0;
    mutable std::vector<Glyph> glyphs_;  // computed on first use
    LayoutPtr layout_;
};

/// An LRU cache of shaped texts, keyed by text, style and bounds.
class TextCache {
public:
    std::shared_ptr<const TextBlock> Get(std::string_view text, const TextStyle& s, double width, double height) {
        // The key is a member so that its memory is used again, and a hit needs no new string.
        key_.clear();
        auto add = [&](auto... values) { (key_.append(reinterpret_cast<const char*>(&values), sizeof values), ...); };
        auto addColor = [&](const Color& c) { add(float(c.r), float(c.g), float(c.b), float(c.a)); };
        // Whatever changes the look of a text has to be in the key, or two styles would share one
        // block. These values have fixed sizes and the text comes last, so two different sets
        // can't run together into the same bytes.
        add(width, height, s.size, s.weight, s.align, s.direction, s.rich, s.wrap, s.maxLines, s.overflow, s.minSize,
            s.lineSpacing, s.letterSpacing, s.outline, s.shadow);
        addColor(s.color);
        addColor(s.outlineColor);
        addColor(s.shadowColor);
        key_.append(text);
        if (auto found = known_.find(key_); found != known_.end()) {
            // Moves the entry to the front without copying it; the iterator and the key in the map
            // stay valid.
            order_.splice(order_.begin(), order_, found->second);
            return found->second->block;
        }
        auto block = std::make_shared<Shaped>(text, s, width, height);
        order_.push_front({key_, block});
        // The map's key is a view of the string in the list's entry, which stays in place as long
        // as the entry lives. `key_` itself is overwritten by the next call.
        known_.emplace(order_.front().key, order_.begin());
        constexpr std::size_t kCapacity = 2000;
        if (order_.size() > kCapacity) {
            // The map goes first, as its key points into the entry that is removed next. A block
            // still in use elsewhere lives on through its shared pointer.
            known_.erase(order_.back().key);
            order_.pop_back();
        }
        return block;
    }

private:
    struct Entry {
        std::string key;
        std::shared_ptr<const TextBlock> block;
    };
    std::list<Entry> order_;
    std::unordered_map<std::string_view, std::list<Entry>::iterator> known_;
    std::string key_;
};

}  // namespace

std::shared_ptr<const TextBlock> TextBlock::Shape(std::string_view text, const TextStyle& style, double width,
                                                  double height) {
    // Not deleted at the end of the program, so that other static objects can still use it while
    // they are destroyed.
    static auto* cache = new TextCache;
    return cache->Get(text, style, width, height);
}

}  // namespace engine
