/*
 * Builds toasts on a canvas that outlives scenes and runs each one's life. Show makes an item from
 * its template, and Setup must follow at once, as it sets the text and starts the timer in
 * ShowFor. The timer and the button both end in Close, which fades the item and destroys its node.
 * BreakEvenly calls BreakLines with ever shorter lines to balance the text.
 */
#include "ui/toasts/toasts_parent.h"

#include "engine/kernel/template.h"
#include "engine/kernel/utf8.h"
#include "engine/kernel/world.h"
#include "engine/motion/tween.h"
#include "engine/view/layout.h"

using namespace engine;

namespace ui {

const TypeOf<ToastsParent> ToastsParent::type{"Features.LayerTwo.Toast.ToastsParent",
                                              {Field("container", &ToastsParent::container)}};
const TypeOf<ToastItem> ToastItem::type{
    "Features.LayerTwo.Toast.ToastItem",
    {Field("text", &ToastItem::text), Field("group", &ToastItem::group),
     Field("agreedButton", &ToastItem::agreedButton), Operation("OnButtonClick", &ToastItem::OnButtonClick)}};

namespace {

constexpr double kFadeSeconds = 0.5;
constexpr int kLettersPerLine = 50;
constexpr double kMaxTextWidth = 900;
constexpr double kBottomOffset = 200;

/// Into as few lines as needed, of about the same length.
std::string BreakEvenly(const std::string& text) {
    // The widest lines give the number of breaks to keep; the length then shrinks until one more
    // break would be needed. Twelve words of four letters first fall into ten and two. At length
    // 29 they stand six and six, and at 28 they would need a third line, so 29 is kept. A text
    // without breaks skips the loop.
    std::string broken = BreakLines(text, kLettersPerLine);
    const auto breaks = std::ranges::count(broken, '\n');
    for (int length = kLettersPerLine - 1; breaks > 0 && length > 0; --length) {
        std::string narrower = BreakLines(text, length);
        if (std::ranges::count(narrower, '\n') > breaks) break;
        broken = std::move(narrower);
    }
    return broken;
}

}  // namespace

ToastsParent& ToastsParent::Get() {
    // Sought at each call rather than kept, so a parent that was destroyed is never used.
    ToastsParent* parent = World::Get().Find<ToastsParent>();
    return parent ? *parent : Templates::Build<ToastsParent>(World::Get().Lasting());
}

ToastItem& ToastsParent::Show(const ToastModel& toast) {
    auto& item = Templates::Build<ToastItem>(*container);
    item.Setup(toast);
    return item;
}

void ToastItem::Setup(const ToastModel& toast) {
    agreedAction = toast.agreedAction;
    agreedButton->GetNode().SetActive(agreedAction.Alive());
    // A toast with a button keeps its text as given; only the others are broken into lines.
    text->SetText(agreedAction.Alive() ? toast.text : BreakEvenly(toast.text));
    if (text->PreferredWidth() > kMaxTextWidth) text->GetNode().FindOrAdd<LayoutElement>().preferred.x = kMaxTextWidth;
    if (toast.toastPosition == ToastPosition::Down) {
        Rect& rect = GetNode().rect;
        // ToastPlace passes over children with this flag, so the toast stays at the bottom.
        GetNode().FindOrAdd<LayoutElement>().ignore = true;
        rect.anchorMin = rect.anchorMax = {0.5, 0};
        rect.position = {0, kBottomOffset};
    }
    WhileEnabled(ShowFor(toast.duration)).Forget();
}

Task<> ToastItem::ShowFor(float seconds) {
    group->alpha = 0;
    Tween::Fade(*group, 1, kFadeSeconds);
    co_await Seconds(seconds);
    Close();
}

void ToastItem::Close() {
    // A fading toast can't be pressed again, so its action runs once at most. The timer may still
    // call Close a second time after a press.
    agreedButton->interactable = false;
    Tween::Kill(*group);
    Tween::Fade(*text, 0, kFadeSeconds).SetEase(Ease::OutQuad);  // faster than the panel, lest two texts mix
    Tween::Fade(*group, 0, kFadeSeconds).OnComplete(this, [this] { GetNode().Destroy(); });
}

void ToastItem::OnButtonClick() {
    Guarded("toast action", [&] { agreedAction(); });
    Close();
}

std::string BreakLines(const std::string& text, int length) {
    std::string broken;
    int used = 0;  // letters in the last line
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t end = std::min(text.find_first_of(" \n", at), text.size());
        std::string_view word = std::string_view(text).substr(at, end - at);
        // Counted in utf8::Units, not bytes, since a Persian letter takes more than one byte.
        if (used > 0 && used + 1 + utf8::Units(word) > length) {
            broken += '\n';
            used = 0;
        } else if (used > 0) {
            // Only within a line, so spaces at the start of a line are dropped, while double ones
            // inside it stay.
            broken += ' ';
            ++used;
        }
        while (utf8::Units(word) > length) {  // longer than a whole line
            auto part = utf8::Cut(word, length);
            broken += part;
            broken += '\n';
            word.remove_prefix(part.size());
        }
        broken += word;
        used += utf8::Units(word);
        // A line break in the text itself is kept, and the count starts over after it.
        if (end < text.size() && text[end] == '\n') {
            broken += '\n';
            used = 0;
        }
        at = end + 1;
    }
    return broken;
}

}  // namespace ui
