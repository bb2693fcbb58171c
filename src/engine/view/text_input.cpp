/*
 * Filters typed, pasted and composed characters into the text of a field, shows it in a label and
 * draws the caret and the selection over it. Typing and pasting go through OnText, where
 * FilterInput drops or converts what the content doesn't take; Replace then changes the text,
 * moves the caret and raises `changed`. Caret and selection are byte indices into `text_`, but the
 * label may show dots, other digits or text still being composed, so ToDisplayIndex and
 * FromDisplayIndex translate on the way to and from its block. With the focus, the label slides to
 * keep the caret in sight, and the caret's node, being below it, moves along.
 */
#include "engine/view/text_input.h"

#include "engine/device/device.h"
#include "engine/device/texts.h"
#include "engine/kernel/utf8.h"
#include "engine/view/scroll_view.h"

namespace engine {

const TypeOf<TextInput> TextInput::type{
    "Engine.TextInput",
    {Base<Selectable>(), Field("label", &TextInput::label), Optional("placeholder", &TextInput::placeholder),
     Optional("focus", &TextInput::focus), Field("content", &TextInput::content), Field("limit", &TextInput::limit),
     Field("multiline", &TextInput::multiline), Field("read_only", &TextInput::read_only),
     Field("keeps_focus", &TextInput::keeps_focus), Field("caret_blink", &TextInput::caret_blink),
     Field("caret_color", &TextInput::caret_color), Field("caret_width", &TextInput::caret_width),
     Field("text", &TextInput::text_)}};
const TypeOf<TextCaret> TextCaret::type{"Engine.TextCaret", {}};

// ---- what may be typed

constexpr char32_t kHalfSpace = 0x200C, kNoBreakSpace = 0xA0;

/// Set the direction of a text, or nothing at all. They come along with what is copied from other apps.
static bool IsInvisibleMark(char32_t c) {
    // The list leaves out kHalfSpace, which stands inside Persian words and has to survive.
    return c == 0x200B || c == 0x200E || c == 0x200F || (c >= 0x202A && c <= 0x202E) || (c >= 0x2060 && c <= 0x2069) ||
           c == 0xFEFF;
}

/// The letters of an Arabic keyboard look like the Persian ones, but are never found by them.
static char32_t ToPersianLetter(char32_t c) { return c == U'ي' ? U'ی' : c == U'ك' ? U'ک' : c; }

std::string TextInput::FilterInput(std::string_view typed, std::string_view before, std::string_view after) const {
    // `rest` is all that will stand before the next character and grows with what is taken, so the
    // rules also hold within one paste: "1.2.3" in an empty Decimal field becomes "1.23".
    std::string rest = std::string(before), taken;
    auto has = [&](char c) { return rest.find(c) != rest.npos || after.find(c) != after.npos; };
    auto take = [&](char32_t c) {
        utf8::Append(taken, c);
        utf8::Append(rest, c);
    };
    for (std::size_t at = 0; at < typed.size();) {
        char32_t c = utf8::Read(typed, at);
        // Dropped so that a pasted "\r\n" counts as one line break.
        if (c == '\r') continue;
        // Has to come before the test for control characters, which would drop both. A tab, or a
        // line break in a single line, becomes a space in Standard and vanishes in the other
        // kinds.
        if (c == '\n' || c == '\t') {
            if (c == '\n' && multiline)
                take(c);
            else if (content == Content::Standard)
                take(' ');
            continue;
        }
        if (c < ' ' || c == 0x7F || IsInvisibleMark(c)) continue;
        // A password stays letter for letter as typed, as it would no longer match otherwise.
        if (content != Content::Password) c = ToPersianLetter(c);
        int digit = utf8::Digit(c);
        // Setting bit 32 turns 'A' to 'Z' into 'a' to 'z', so one range covers both cases.
        bool letter = (c | 32) >= 'a' && (c | 32) <= 'z';
        char32_t plain = digit >= 0 ? char32_t('0' + digit) : c;
        switch (content) {
        case Content::Standard:
        case Content::Password: take(c); break;
        case Content::Decimal:
            // What isn't taken here falls through to the narrower kinds: a decimal may also have
            // the sign of an integer, and both take the digits of a pin.
            if ((c == '.' || c == U'\u066B') && !has('.')) {
                take('.');
                break;
            }
            [[fallthrough]];
        case Content::Integer:
            // Only at the very start, and not in front of a sign that is already there. The longer
            // minus is stored as '-'.
            if ((c == '-' || c == U'\u2212') && rest.empty() && !after.starts_with('-')) {
                take('-');
                break;
            }
            [[fallthrough]];
        case Content::Pin:
            if (digit >= 0) take(plain);
            break;
        case Content::Alphanumeric:
            if (digit >= 0 || letter) take(plain);
            break;
        case Content::Id:
            if (c != ' ' && c != kNoBreakSpace && c != kHalfSpace) take(plain);
            break;
        case Content::Email:
            if (digit >= 0 || letter ||
                (c < 128 && std::string_view("!#$%&'*+-/=?^_`{|}~.").find(char(c)) != std::string_view::npos) ||
                (c == '@' && !has('@')))
                take(plain);
            break;
        case Content::Name:  // letters of any script, single spaces between them
            // A space needs a character other than a space before it and no space behind it, so "
            // Ann  Lee" becomes "Ann Lee". One at the end is taken, or no second word could be
            // typed.
            if (c == ' ' ? !rest.empty() && rest.back() != ' ' && !after.starts_with(' ')
                         : letter || c == '\'' || c == '-' || (c > 0xBF && digit < 0))
                take(c);
            break;
        }
    }
    if (limit <= 0) return taken;
    // The selection is in neither `before` nor `after`, so what is about to be replaced counts as
    // free room. With a limit of 10, 6 units before and 3 after, one unit of the typed text is
    // kept. The maximum covers a text that is already over the limit.
    return std::string(utf8::Cut(taken, std::max(0, limit - utf8::Units(before) - utf8::Units(after))));
}

// Works on a read-only input too, as it doesn't go through Replace. Listeners are called last,
// when text, caret and label agree, and only if the filtered text differs from the old one.
void TextInput::Set(std::string text, bool notify) {
    text = FilterInput(text, "", "");
    bool other = text != text_;
    text_ = std::move(text);
    composing_.clear();
    caret = selection = text_.size();
    UpdateLabel();
    if (other && notify) changed.Raise(text_);
}

// Expects `from` not to be behind `to`. An empty range with nothing to insert returns early, so
// that `changed` isn't raised for it.
void TextInput::Replace(std::size_t from, std::size_t to, std::string_view with) {
    from = std::min(from, text_.size());
    to = std::min(to, text_.size());
    if (read_only || (from == to && with.empty())) return;
    text_.replace(from, to - from, with);
    // The label still has the old text here; UpdateLabel brings the caret into view again with the
    // new one.
    MoveCaret(from + with.size(), false);
    UpdateLabel();
    changed.Raise(text_);
}

void TextInput::OnText(std::string_view typed) {
    composing_.clear();
    // Caret and selection may be in either order, depending on which way the text was marked.
    auto [from, to] = std::minmax(std::min(caret, text_.size()), std::min(selection, text_.size()));
    std::string accepted =
        FilterInput(typed, std::string_view(text_).substr(0, from), std::string_view(text_).substr(to));
    // If nothing is accepted the marked text stays, but the label still has to lose what was being
    // composed.
    if (!accepted.empty())
        Replace(from, to, accepted);
    else
        UpdateLabel();
}

void TextInput::OnComposing(std::string_view text) {
    if (read_only) return;
    composing_ = text;
    UpdateLabel();
}

// ---- keys and the caret

/// Whether a text begins at its right end; its language may turn the direction of its style.
static bool BeginsAtRight(const Label& label) {
    const auto block = label.Block();
    // Line breaks at the end are left out, because the caret behind them stands at the start of a
    // new line. For an empty text both places are the same, which counts as beginning at the
    // right.
    const std::size_t end = label.Text().find_last_not_of('\n') + 1;
    return block->CaretAt(0).x >= block->CaretAt(end).x;
}

void TextInput::OnKey(Key key, bool shift) {
    caret = std::min(caret, text_.size());
    selection = std::min(selection, text_.size());
    auto [from, to] = std::minmax(caret, selection);
    // In a text that begins at the right, the left arrow moves on through the bytes and the right
    // arrow goes back.
    bool marked = from != to, leftIsOn = !label || BeginsAtRight(*label);
    auto step = [&](bool on) {
        // Without shift, an arrow first collapses the selection to its end in that direction
        // instead of moving by a character.
        if (marked && !shift)
            MoveCaret(on ? to : from, false);
        else
            MoveCaret(on ? utf8::After(text_, caret) : utf8::Before(text_, caret), shift);
    };
    switch (key) {
    case Key::Backspace: Replace(marked ? from : utf8::Before(text_, caret), to, ""); break;
    case Key::Delete: Replace(from, marked ? to : utf8::After(text_, caret), ""); break;
    case Key::Left: step(leftIsOn); break;
    case Key::Right: step(!leftIsOn); break;
    case Key::Up: MoveCaret(LineFrom(caret, -1), shift); break;
    case Key::Down: MoveCaret(LineFrom(caret, 1), shift); break;
    // At 0 the search would start at `caret - 1`, which wraps around to the largest index and
    // would find the last line break of the whole text.
    case Key::Home: MoveCaret(caret == 0 ? 0 : text_.rfind('\n', caret - 1) + 1, shift); break;  // npos + 1 is 0
    case Key::End: MoveCaret(std::min(text_.find('\n', caret), text_.size()), shift); break;
    case Key::SelectAll:
        // The fixed end goes to the start; MoveCaret then leaves it there because it is told to
        // select.
        selection = 0;
        MoveCaret(text_.size(), true);
        break;
    case Key::Copy:
    case Key::Cut:
        // Hidden text never gets to the clipboard from here, and so can't be cut either.
        if (!marked || Hidden()) break;
        Device::Get().SetClipboard(Selected());
        if (key == Key::Cut) Replace(from, to, "");
        break;
    case Key::Paste: OnText(Device::Get().Clipboard()); break;
    case Key::Enter:
        if (multiline) {
            OnText("\n");
            break;
        }
        submitted.Raise(text_);
        if (!keeps_focus) Unfocus();
        break;
    case Key::Escape: Unfocus(); break;
    case Key::Tab: break;
    }
}

std::string TextInput::Selected() const {
    auto [from, to] = std::minmax(std::min(caret, text_.size()), std::min(selection, text_.size()));
    return text_.substr(from, to - from);
}

// `selection` is the fixed end: with `select` it stays where it is and the range grows or shrinks
// at the caret. Setting the time restarts the blinking with the caret visible.
void TextInput::MoveCaret(std::size_t to, bool select) {
    caret = std::min(to, text_.size());
    if (!select) selection = caret;
    touchedAt_ = Loop::Get().real.now;
    KeepCaretInView();
}

std::size_t TextInput::LineFrom(std::size_t at, int lines) const {
    if (!label) return at;
    auto block = label->Block();
    auto here = block->CaretAt(ToDisplayIndex(at));
    // Aims at the middle of the other line, taking it to be as high as this one. With a top of 40
    // and a height of 20, one line down is 70 and one up is 30. Above the first line the caret
    // goes to the start of the text, below the last to its end.
    double y = here.top + here.height * (0.5 + lines);
    if (y < 0) return 0;
    if (y > block->Size().y) return text_.size();
    return FromDisplayIndex(block->IndexAt({here.x, y}));
}

std::size_t TextInput::IndexAt(Touch& t) const {
    if (!label) return text_.size();
    auto block = label->Block();
    Vec2 point = t.In(label->GetNode()), corner = label->BlockCorner();
    // The block measures down from its top left corner, the node upwards.
    point = {point.x - corner.x, corner.y - point.y};
    // The letter under the finger, or the place after it when that is nearer.
    std::size_t letter = FromDisplayIndex(block->IndexAt(point)), next = utf8::After(text_, letter);
    auto a = block->CaretAt(ToDisplayIndex(letter)), b = block->CaretAt(ToDisplayIndex(next));
    // The next place counts only on the same line; after the last letter of a line it may already
    // be on the one below.
    return a.top == b.top && std::abs(b.x - point.x) < std::abs(a.x - point.x) ? next : letter;
}

// ---- touches and the focus

void TextInput::Focus() {
    if (Interactable()) Keyboard::Focus(this);
}
// Only the holder gives the focus up, so disabling one input doesn't take it from another.
void TextInput::Unfocus() {
    if (Focused()) Keyboard::Focus(nullptr);
}
bool TextInput::Focused() const { return Keyboard::Focused() == this; }

void TextInput::OnFocus(bool has) {
    if (!has) {
        // What was still being composed is kept as if typed. It is copied because OnText clears
        // `composing_`, which its argument would otherwise point into.
        if (!composing_.empty()) OnText(std::string(composing_));
        selection = caret;
    }
    if (has) caret = selection = text_.size();
    if (focus) focus->SetActive(has);
    touchedAt_ = Loop::Get().real.now;
    UpdateLabel();
    if (!has) ended.Raise(text_);
}

void TextInput::OnPress(Touch& t) {
    Selectable::OnPress(t);
    // Remembered for the click and the drag that may follow, as the focus can change in between.
    pressedFocused_ = Focused();
    if (pressedFocused_) MoveCaret(IndexAt(t), false);
}

void TextInput::OnClick(Touch& t) {
    // With the focus, the press has already placed the caret; doing it again would drop a
    // selection made by dragging.
    if (pressedFocused_ || !Interactable()) return;
    Focus();
    // After Focus, since OnFocus puts the caret at the end of the text.
    MoveCaret(IndexAt(t), false);
}

// Without the focus a drag belongs to the list around the input.
void TextInput::OnDragBegin(Touch& t) { PassDragOn(t, GetNode(), pressedFocused_, pressedFocused_ && multiline); }
void TextInput::OnDrag(Touch& t) {
    // The press left `selection` under the finger, so the range runs from there to where the
    // finger is now.
    if (Focused() && pressedFocused_) MoveCaret(IndexAt(t), true);
}

void TextInput::OnEnable() {
    if (label) {
        label->style.rich = false;
        // The input can be enabled repeatedly but needs only one caret. Its node fills that of the
        // label, which CornerOf relies on.
        if (!label->GetNode().FindBelow<TextCaret>()) {
            Node& node = label->GetNode().AddChild("Caret");
            node.rect.Stretch();
            node.Add<TextCaret>();
        }
    }
    if (focus) focus->SetActive(false);
    UpdateLabel();
}

void TextInput::OnDisable() {
    Selectable::OnDisable();
    Unfocus();
}

// ---- the label

std::string TextInput::DisplayText(std::string_view part) const {
    if (Hidden()) {
        std::string dots;
        // One dot for each character, not for each byte. A dot has three bytes, so indices into
        // the label differ from those into the text.
        for (std::size_t at = 0; at < part.size();) {
            utf8::Read(part, at);
            dots += "•";
        }
        return dots;
    }
    if (Texts::Locale() != "fa") return utf8::LatinDigits(part);
    return content == Content::Integer || content == Content::Decimal ? utf8::PersianDigits(part) : std::string(part);
}

std::size_t TextInput::ToDisplayIndex(std::size_t at) const {
    // Text being composed is shown at the caret, so places from the caret on are behind it. In a
    // password "abc", index 2 is 6 in the label.
    return DisplayText(std::string_view(text_).substr(0, at)).size() + (at >= caret ? composing_.size() : 0);
}

std::size_t TextInput::FromDisplayIndex(std::size_t shown) const {
    for (std::size_t at = 0, passed = 0; at < text_.size();) {
        std::size_t from = at;
        utf8::Read(text_, at);
        passed += DisplayText(std::string_view(text_).substr(from, at - from)).size();
        // Returns the first character whose shown form ends behind `shown`. In a password "abc", 3
        // is the start of the second dot and gives 1. A place within the composed text gives the
        // caret.
        if (passed + (from >= caret ? composing_.size() : 0) > shown) return from;
    }
    return text_.size();
}

// Caret and selection are public and may be past the end, so they are clamped before the text is
// split at the caret.
void TextInput::UpdateLabel() {
    caret = std::min(caret, text_.size());
    selection = std::min(selection, text_.size());
    if (label)
        label->SetText(DisplayText(std::string_view(text_).substr(0, caret)) + composing_ +
                       DisplayText(std::string_view(text_).substr(caret)));
    if (placeholder) placeholder->GetNode().SetActive(text_.empty() && composing_.empty());
    KeepCaretInView();
}

// A text longer than its field moves behind it, so that the caret stays in sight.
void TextInput::KeepCaretInView() {
    if (!label) return;
    Rect& rect = label->GetNode().rect;
    // The place of the label before it was first moved; all shifts are measured from it, so they
    // don't add up.
    if (!labelHome_) labelHome_ = rect.position;
    if (!Focused()) {
        rect.position = *labelHome_;
        return;
    }
    auto block = label->Block();
    auto at = block->CaretAt(ToDisplayIndex(caret));
    Vec2 corner = label->BlockCorner(), moved = rect.position - *labelHome_;
    Area room = rect.Local(), ink = block->Ink();
    auto fit = [](double moved, double low, double high, double textLow, double textHigh, double roomLow,
                  double roomHigh) {
        // In a room from 0 to 100, a caret of width 4 at 150 covers 146 to 154 and moves the text
        // by -54. Back at 50 it covers 46 to 54, so the text moves to -46, just far enough to show
        // it.
        if (low + moved < roomLow) moved = roomLow - low;
        if (high + moved > roomHigh) moved = roomHigh - high;
        // Never scrolls past the ends of the text.
        return std::clamp(moved, std::min(0.0, roomHigh - std::max(textHigh, high)),
                          std::max(0.0, roomLow - std::min(textLow, low)));
    };
    double x = corner.x + at.x, top = corner.y - at.top;
    moved.x =
        fit(moved.x, x - caret_width, x + caret_width, corner.x + ink.x, corner.x + ink.Right(), room.x, room.Right());
    moved.y =
        multiline ? fit(moved.y, top - at.height, top, corner.y - block->Size().y, corner.y, room.y, room.Top()) : 0;
    rect.position = *labelHome_ + moved;
}

/// An empty field's caret stands before the hint where it would lie on it.
static double ClearOfHint(double x, double width, const Label& hint, const Node& caret) {
    // The hint lies in another node, so its corner goes through world space into that of the
    // caret.
    const double corner = caret.rect.FromWorld(hint.GetNode().rect.ToWorld() * hint.BlockCorner()).x;
    const Area ink = hint.Block()->Ink();
    if (x < corner + ink.x || x > corner + ink.Right()) return x;
    return BeginsAtRight(hint) ? corner + ink.Right() + width : corner + ink.x - width;
}

// Needs an input with a label. The area starts at its lower edge, hence the height is taken off as
// well.
Area TextCaret::Place(const TextInput& input) const {
    const Label& label = *input.label;
    const Vec2 corner = CornerOf(label);
    const auto at = label.Block()->CaretAt(input.ToDisplayIndex(input.caret));
    const double width = input.caret_width;
    double x = corner.x + at.x;
    if (const Label* hint = input.placeholder.Get(); hint && hint->GetNode().ActiveSelf())
        x = ClearOfHint(x, width, *hint, GetNode());
    return {x - width / 2, corner.y - at.top - at.height, width, at.height};
}

/// Of the text, in the own space: the own node fills the label's.
Vec2 TextCaret::CornerOf(const Label& label) { return label.BlockCorner() - label.GetNode().rect.Local().Center(); }

// The selection comes first, so that the caret lies on top and the selection doesn't blink with
// it.
void TextCaret::Draw(Painter& painter) {
    auto* input = GetNode().FindAbove<TextInput>();
    if (!input || !input->Focused() || !input->label) return;
    const Vec2 corner = CornerOf(*input->label);
    auto [from, to] = std::minmax(input->caret, input->selection);
    if (from != to)
        for (Area& area : input->label->Block()->Selection(input->ToDisplayIndex(from), input->ToDisplayIndex(to)))
            painter.Fill({corner.x + area.x, corner.y - area.y - area.h, area.w, area.h},
                         input->caret_color.WithAlpha(0.35));
    double since = Loop::Get().real.now - input->touchedAt_;
    // Visible in the first half of each period: at 0.85 times a second, about 0.59 seconds on and
    // as long off.
    if (input->caret_blink > 0 && std::fmod(since * input->caret_blink, 1) >= 0.5) return;
    painter.Fill(Place(*input), input->caret_color);
}

}  // namespace engine
