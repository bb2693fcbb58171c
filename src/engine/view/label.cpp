/*
 * Turns a label's text or text key into a shaped block, fits its digits, direction and alignment
 * to the current language, and draws it. Reading goes through Text(), which looks a key up again
 * after a change of language; Shape() then hands that text to ShapeInLanguage() unless the block
 * it kept still fits. Three such blocks are kept: one as shown, one for the width and one for the
 * height that layouts ask for. They are compared by style and size but not by text, so whatever
 * changes the text must drop all three. The LabelField class connects the same setters to the
 * fields read from JSON and copied between labels.
 */
#include <cstring>

#include "engine/device/texts.h"
#include "engine/draw/style.h"
#include "engine/kernel/utf8.h"
#include "engine/view/excerpt.h"
#include "engine/view/graphics.h"
#include "engine/view/off_look.h"
#include "engine/view/text_input.h"

namespace engine {
namespace {

// Counts the changes of language; texts of keys are read again when they are next asked for.
int Language() {
    // Starts at 1 and only grows, so the 0 that SetKey stores in language_ differs from it and
    // forces a fresh lookup.
    static int language = 1;
    // A static initialiser runs once, so the two listeners are added at the first call and not
    // again with each label that asks.
    static const bool listens = [] {
        Texts::ready.Add([] { ++language; });
        Texts::changed.Add([] { ++language; });
        return true;
    }();
    return listens ? language : 0;
}

/// The letters of a text, by the way in which they run.
struct Letters {
    // Digits, spaces and punctuation count for neither side, so "25" leaves both at 0.
    int leftToRight = 0, rightToLeft = 0;
    // True if a left-to-right letter comes before the first right-to-left one, however many of
    // either follow.
    bool startsLeftToRight = false;
};

// Walks the text letter by letter, with Read moving the position on. With tags, everything from
// '<' to the next '>' is skipped, so that tag names don't count as Latin letters; a '<' without a
// '>' is read as an ordinary character.
Letters CountLetters(std::string_view text, bool hasTags) {
    Letters found;
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t tagEnd = hasTags && text[at] == '<' ? text.find('>', at) : text.npos;
        if (tagEnd != text.npos) {
            at = tagEnd + 1;
            continue;
        }
        const char32_t letter = utf8::Read(text, at);
        // Values from 0xC0 up are accepted before isalpha is asked, so it gets only values that
        // fit an unsigned char, as it requires.
        if (letter < 0x250 && (letter >= 0xC0 || std::isalpha(int(letter)))) {
            found.startsLeftToRight |= found.rightToLeft == 0;
            ++found.leftToRight;
        } else if (letter >= 0x620 && letter < 0x700 && utf8::Digit(letter) < 0 && (letter < 0x66A || letter > 0x66C))
            ++found.rightToLeft;
    }
    return found;
}

// Turns digits into Latin ones first, then the Persian thousands, percent and decimal signs. A
// sign takes more bytes than its replacement, but the search goes on from the same index, where
// the Latin sign can't match again.
std::string LatinNumbers(std::string_view text) {
    std::string result = utf8::LatinDigits(text);
    for (const auto& [persian, latin] : {std::pair{"٬", ","}, {"٪", "%"}, {"٫", "."}})
        for (auto at = result.find(persian); at != result.npos; at = result.find(persian, at))
            result.replace(at, std::strlen(persian), latin);
    return result;
}

enum class Place { Free, Typed, Placeholder };  // the last two are an input's

// Below an input, the label that it names as its placeholder is the Placeholder; any other counts
// as Typed.
Place PlaceOf(const Label& label) {
    const auto* input = label.GetNode().FindAbove<TextInput>();
    if (!input) return Place::Free;
    return input->placeholder.Get() == &label ? Place::Placeholder : Place::Typed;
}

// The percent sign changes only beside digits: "50%" becomes "۵۰٪", while a lone "%" stays. Digits
// are detected by comparing the Latin and the Persian form of the word, which are equal when it
// has none.
std::string PersianNumber(std::string_view word) {
    std::string number = utf8::PersianDigits(word);
    const auto percent = number.find('%');
    const bool hasDigits = utf8::LatinDigits(word) != number;
    if (percent != number.npos && hasDigits) number.replace(percent, 1, "٪");
    return number;
}

/// Words with Latin letters, such as an ID, and texts that are mostly foreign keep their digits.
std::string PersianNumbers(const std::string& text, bool hasTags) {
    // Spares most of the work for texts without anything to convert.
    if (text.find_first_of("0123456789%") == text.npos) return text;
    const Letters letters = CountLetters(text, hasTags);
    // A tie still converts, and so does a text without letters: "50%" has 0 against 0.
    if (letters.leftToRight > letters.rightToLeft) return text;
    std::string result;
    for (std::size_t at = 0; at < text.size();) {
        const bool isTag = hasTags && text[at] == '<';
        // The search starts one past the piece's first character, so a space or line break stays
        // at the head of the next piece and nothing is lost. "امتیاز 50% A12" splits into
        // "امتیاز", " 50%" and " A12"; only the middle one changes.
        std::size_t end = isTag ? text.find('>', at) : text.find_first_of(hasTags ? " \n<" : " \n", at + 1);
        end = end == text.npos ? text.size() : end + isTag;
        const std::string_view word = std::string_view(text).substr(at, end - at);
        const bool isForeign = isTag || CountLetters(word, false).leftToRight > 0;
        result += isForeign ? std::string(word) : PersianNumber(word);
        at = end;
    }
    return result;
}

/// Persian texts have Persian digits, whatever their numbers were written with; only what players type stays as it is.
///
/// In a language that runs left to right, so do its texts, with Latin digits. They stay on their side of the screen,
/// which doesn't mirror; only those of several lines, those of inputs and those that ask for it start at the left.
/// Persian names and messages are shown as ever.
std::shared_ptr<const TextBlock> ShapeInLanguage(const std::string& text, TextStyle style, double width, double height,
                                                 const Label& label) {
    constexpr int kMostOfText = 2;
    const Place place = PlaceOf(label);
    // Must be remembered here, because the next step replaces Reading by a definite side, and the
    // choice further down still depends on it.
    const bool beginsWithLanguage = style.align == Align::Reading;
    const bool isPersian = Texts::Locale() == "fa";
    if (beginsWithLanguage)
        style.align = isPersian && style.direction == Direction::LeftToRight ? Align::End : Align::Start;
    if (isPersian) {
        const bool isAsWritten =
            place == Place::Typed || style.direction != Direction::RightToLeft || label.GetNode().FindAbove<Excerpt>();
        return TextBlock::Shape(isAsWritten ? text : PersianNumbers(text, style.rich), style, width, height);
    }
    const Letters letters = CountLetters(text, style.rich);
    // Ten Persian letters with four Latin ones stay as they are, since 10 > 8; with five Latin
    // ones, 10 > 10 fails and the text is treated as one of the language.
    if (!letters.startsLeftToRight && letters.rightToLeft > letters.leftToRight * kMostOfText)
        return TextBlock::Shape(text, style, width, height);
    // An input has written its digits itself, and counts on its text's length for the caret.
    const std::string shown = place == Place::Typed ? text : LatinNumbers(text);
    const bool isInput = place != Place::Free;
    // A free text without Latin letters, such as "25", gets Latin digits but keeps its direction,
    // and with it its alignment.
    if ((letters.leftToRight == 0 && !isInput) || style.direction != Direction::RightToLeft)
        return TextBlock::Shape(shown, style, width, height);
    style.direction = Direction::LeftToRight;
    if (style.align == Align::Center || isInput || beginsWithLanguage)
        return TextBlock::Shape(shown, style, width, height);
    // Start and End trade sides when the direction flips, so they are swapped to keep the text at
    // the same side of the screen. The number of lines is known only after shaping, so a text of
    // several lines is shaped a second time.
    style.align = style.align == Align::Start ? Align::End : Align::Start;
    auto block = TextBlock::Shape(shown, style, width, height);
    if (block->Lines() == 1) return block;
    style.align = Align::Start;
    return TextBlock::Shape(shown, style, width, height);
}

}  // namespace

/// A field of a label, or of its style, in plain words.
class LabelField : public FieldInfo {
public:
    using Setter = void (*)(Label&, const Json&);
    LabelField(const char* name, Setter set, void (*copy)(const Label&, Label&))
        : FieldInfo(name, false), set_(set), copy_(copy) {}
    // Both casts are unchecked: the components handed in must be labels.
    void Set(Component& target, const Json& from) const override { set_(static_cast<Label&>(target), from); }
    void Copy(const Component& from, Component& to, const Copies&) const override {
        copy_(static_cast<const Label&>(from), static_cast<Label&>(to));
    }
    Wanted Wants() const override { return {}; }

    static Part Text() {
        return Make(
            "text",
            [](Label& label, const Json& from) {
                // A leading '@' marks a key: "@menu.play" looks up "menu.play", while other
                // strings are shown literally.
                if (from.String().starts_with('@'))
                    label.SetKey(from.String().substr(1));
                else
                    label.SetText(from.String());
            },
            [](const Label& from, Label& to) {
                // Copies the key rather than the text found for it, so that the copy also follows
                // later changes of language.
                if (from.key_.empty())
                    to.SetText(from.text_);
                else
                    to.SetKey(from.key_, from.arguments_);
            });
    }
    static Part Look() {
        return Make(
            "look", [](Label& label, const Json& from) { label.SetLook(from.String()); },
            [](const Label& from, Label& to) { to.style = from.style; });
    }
    static Part Gradient() {
        return Make(
            "gradient",
            [](Label& label, const Json& from) {
                const Color upper = Color::Parse(from[0].String()), lower = Color::Parse(from[1].String());
                label.gradient = true;
                label.corners = {lower, upper, upper, lower};
            },
            [](const Label& from, Label& to) {
                to.gradient = from.gradient;
                to.corners = from.corners;
            });
    }
    // The member is a template argument because the lambdas become plain function pointers and so
    // can't capture it.
    template <auto member> static Part Style(const char* name) {
        return Make(
            name, [](Label& label, const Json& from) { Read(from, label.style.*member, label.GetNode()); },
            [](const Label& from, Label& to) { to.style.*member = from.style.*member; });
    }

private:
    static Part Make(const char* name, Setter set, void (*copy)(const Label&, Label&)) {
        return {.field = std::make_shared<LabelField>(name, set, copy)};
    }
    Setter set_;
    void (*copy_)(const Label&, Label&);
};

const TypeOf<Label> Label::type{"Engine.Label",
                                {Base<Graphic>(),
                                 LabelField::Text(),
                                 LabelField::Look(),
                                 LabelField::Gradient(),
                                 Field("anchor", &Label::anchor),
                                 LabelField::Style<&TextStyle::size>("size"),
                                 LabelField::Style<&TextStyle::weight>("weight"),
                                 LabelField::Style<&TextStyle::align>("align"),
                                 LabelField::Style<&TextStyle::direction>("direction"),
                                 LabelField::Style<&TextStyle::rich>("rich"),
                                 LabelField::Style<&TextStyle::wrap>("wrap"),
                                 LabelField::Style<&TextStyle::maxLines>("lines"),
                                 LabelField::Style<&TextStyle::overflow>("overflow"),
                                 LabelField::Style<&TextStyle::minSize>("min_size"),
                                 LabelField::Style<&TextStyle::lineSpacing>("line_spacing"),
                                 LabelField::Style<&TextStyle::letterSpacing>("letter_spacing"),
                                 LabelField::Style<&TextStyle::outline>("outline"),
                                 LabelField::Style<&TextStyle::outlineColor>("outline_color"),
                                 LabelField::Style<&TextStyle::shadow>("shadow"),
                                 LabelField::Style<&TextStyle::shadowColor>("shadow_color")}};

// Const, yet it refreshes the kept text and drops the blocks when the language has moved on. Read
// text_ through here, as it may be out of date for a key.
const std::string& Label::Text() const {
    if (!key_.empty() && language_ != Language()) {
        language_ = Language();
        text_ = Texts::Get(key_, arguments_);
        shown_.block = line_.block = column_.block = nullptr;
    }
    return text_;
}

// The key goes before the comparison: even if the new text equals the one shown, the label must
// stop following the language.
void Label::SetText(std::string text) {
    key_.clear();
    if (text == text_) return;
    text_ = std::move(text);
    shown_.block = line_.block = column_.block = nullptr;
}

// Replaces the whole style, so style fields set earlier are lost. The look's colour moves to the
// label's own colour and leaves white behind; otherwise Block would multiply it in twice.
void Label::SetLook(const std::string& look) {
    style = HouseText(look);
    color = std::exchange(style.color, kWhite);
}

void Label::SetKey(std::string key, std::vector<std::string> arguments) {
    key_ = std::move(key);
    arguments_ = std::move(arguments);
    language_ = 0;
}

// Labels are asked for their size in every frame, so what was shaped last is kept at hand.
const std::shared_ptr<const TextBlock>& Label::Shape(Shaped& kept, const TextStyle& wanted, double width,
                                                     double height) const {
    // Comes before the check below, because it may drop kept.block.
    const std::string& text = Text();
    if (!kept.block || kept.width != width || kept.height != height || kept.style != wanted)
        kept = {wanted, width, height, ShapeInLanguage(text, wanted, width, height, *this)};
    return kept.block;
}

std::shared_ptr<const TextBlock> Label::Block() const {
    // The colour belongs to the letters alone: painted over the whole text it would also tint emoji and coloured parts.
    TextStyle wanted = style;
    const Color letters = ShownColor(*this);
    // Opacity is left to the tint in Draw; here it would count twice. With a gradient the letters
    // are white, so that the corner colours show unaltered.
    wanted.color = gradient ? kWhite : style.color * letters.WithAlpha(1);
    if (style.outline > 0 && IsOnGreyButton(*this))
        wanted.outlineColor = wanted.shadowColor = HouseText("button.grey").shadowColor.WithAlpha(1);
    const Vec2 size = GetNode().rect.Size();
    return Shape(shown_, wanted, size.x, size.y);
}

// Measured without bounds and rounded up, so that a node of this width isn't a fraction too narrow
// for its text.
double Label::PreferredWidth() const { return std::ceil(Shape(line_, style, 0, 0)->Size().x); }
double Label::PreferredHeight(double width) const {
    return std::ceil(Shape(column_, style, style.wrap ? width : 0, 0)->Size().y);
}

// An empty text wants no width, and says so: nothing at all would mean the size that its node happens to have.
Vec2 Label::Preferred() {
    // The height is for the node's present width, so after a change of width it is right only when
    // asked again.
    return {std::max(1., PreferredWidth()), std::max(1., PreferredHeight(GetNode().rect.Size().x))};
}

// The upper left corner of the block, with y upwards. In a node 100 high, a block of 40 leaves 60;
// Middle puts half of it, 30, above the text. A block that is too high makes this negative and
// rises over the top.
Vec2 Label::BlockCorner() const {
    const Area area = GetNode().rect.Local();
    const double above = anchor == TextAnchor::Top ? 0 : anchor == TextAnchor::Middle ? 0.5 : 1;
    return {area.x, area.Top() - (area.h - Block()->Size().y) * above};  // across, the block is as wide as the node
}

std::string Label::LinkAt(Vec2 local) const {
    const Vec2 corner = BlockCorner();
    // Flips y, which grows upwards in the node but downwards in the block.
    return Block()->LinkAt({local.x - corner.x, corner.y - local.y});
}

Area Label::Reach() {
    Area area = GetNode().rect.Local();
    if (style.overflow == Overflow::Visible) {
        const Vec2 size = Block()->Size();
        // The larger excess counts for all sides, since alignment and anchor decide where the text
        // runs out: 130 by 24 in a node of 100 by 20 grows the area by 30.
        area = area.Grown(std::max({0., size.x - area.w, size.y - area.h}));
    }
    return area.Grown(style.size);
}

void Label::Draw(Painter& painter) {
    if (Text().empty()) return;
    painter.Text(*Block(), BlockCorner(),
                 {.tint = kWhite.WithAlpha(color.a), .corners = corners, .gradient = gradient});
}

}  // namespace engine
