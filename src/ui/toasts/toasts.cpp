/*
 * Carries a toast from the call that fires it to its end on the screen. The controller shows it at
 * once or queues it for the home scene, and ToastsParent builds a ToastItem for it in its
 * container. Setup fills the item and starts Show, which fades it in, waits and calls Close; a
 * press of the button leads to Close earlier. Close fades the item out and destroys its node.
 */
#include "ui/toasts/toasts.h"

#include "engine/device/texts.h"
#include "engine/kernel/template.h"
#include "engine/kernel/utf8.h"
#include "engine/kernel/world.h"
#include "engine/motion/tween.h"
#include "engine/view/layout.h"

using namespace engine;

namespace ui {

const TypeOf<ToastsParent> ToastsParent::type{"Features.LayerTwo.Toast.ToastsParent",
                                              {Field("container", &ToastsParent::container)}};
// Setup uses text, group and agreedButton without a check, so the template has to fill all three.
const TypeOf<ToastItem> ToastItem::type{
    "Features.LayerTwo.Toast.ToastItem",
    {Field("text", &ToastItem::text), Field("group", &ToastItem::group),
     Field("agreedButton", &ToastItem::agreedButton), Operation("OnButtonClick", &ToastItem::OnButtonClick)}};

namespace {

constexpr double kFade = 0.5;
constexpr int kLine = 50;
constexpr double kWidest = 900;

}  // namespace

ToastController::ToastController() {
    if (auto* events = foundation::ServiceLocator::TryFind<foundation::EventManager>()) events->Register(this);
}

void ToastController::FireToast(ToastKey key, const std::vector<std::string>& args, float duration,
                                TriggerPlace triggerPlace) {
    const std::string name = "toast_messages." + EnumName(key);
    // A key without a text is logged, and the toast goes on with an empty one.
    if (!Texts::Has(name)) error_log("[ToastMessagesConfig]: No message mapped for key '" + EnumName(key) + "'.");
    FireToast(Texts::Has(name) ? Texts::Get(name, args) : "", duration, triggerPlace);
}

// A toast with TriggerPlace::Default matches neither branch and is dropped.
void ToastController::Fire(ToastModel toast) {
    if (toast.triggerPlace == TriggerPlace::Instantly)
        ToastsParent::Get().Show(toast);
    else if (toast.triggerPlace == TriggerPlace::MetaLoaded)
        metaLoadedQueue.push_back(std::move(toast));
}

void ToastController::OnEvent(const foundation::GameEvent& event, Object*) {
    // Swapping the queue for an empty one first means that each toast is shown once, in the order
    // of firing.
    if (event.As<foundation::MetaSceneWasLoaded>())
        for (auto& toast : std::exchange(metaLoadedQueue, {}))
            ToastsParent::Get().Show(toast);
}

ToastsParent& ToastsParent::Get() {
    static Ref<ToastsParent> parent;
    // The Ref turns empty when its component is gone, and the parent is then sought again, or
    // built under the lasting node.
    if (!parent) parent = World::Get().Find<ToastsParent>();
    if (!parent) parent = &Templates::Build<ToastsParent>(World::Get().Lasting());
    return *parent;
}

void ToastsParent::Show(const ToastModel& toast) { Templates::Build<ToastItem>(*container).Setup(toast); }

void ToastItem::Setup(const ToastModel& toast) {
    agreedAction = toast.agreedAction;
    agreedButton->GetNode().SetActive(agreedAction.Alive());
    text->SetText(agreedAction.Alive() ? toast.text : BreakLines(toast.text, kLine));
    // Measured after SetText, as it depends on the text. Narrower texts keep their own width.
    if (text->PreferredWidth() > kWidest) text->GetNode().FindOrAdd<LayoutElement>().preferred.x = kWidest;
    if (toast.toastPosition == ToastPosition::Down) {
        Rect& rect = GetNode().rect;
        // Takes the item out of the container's layout, which would otherwise set its position.
        GetNode().FindOrAdd<LayoutElement>().ignore = true;
        rect.anchor_min = rect.anchor_max = {0.5, 0};
        rect.position = {0, 200};
    }
    WhileEnabled(Show(toast.duration)).Forget();
}

Task<> ToastItem::Show(float duration) {
    group->alpha = 0;
    Tween::Fade(*group, 1, kFade);
    // The fade isn't awaited, so it is part of the duration: 3 seconds are 0.5 of fading in and
    // 2.5 in full view, and Close adds 0.5 for fading out.
    co_await Seconds(duration);
    Close();
}

void ToastItem::Close() {
    agreedButton->interactable = false;
    // The fade in may still run if the duration is short; two tweens must not drive the same
    // alpha.
    Tween::Kill(*group);
    Tween::Fade(*group, 0, kFade).OnComplete(this, [this] { GetNode().Destroy(); });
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
        // The 1 is the space before the word. With length 5, "aaa bbbbbb" needs 3 + 1 + 6, so a
        // new line begins, and the loop below cuts the word: "aaa", "bbbbb", "b".
        if (used > 0 && used + 1 + utf8::Units(word) > length) {
            broken += '\n';
            used = 0;
        } else if (used > 0) {
            broken += ' ';
            ++used;
        }
        while (utf8::Units(word) > length) {  // longer than a whole line
            auto part = utf8::Cut(word, length);
            broken.append(part) += '\n';
            word.remove_prefix(part.size());
        }
        broken += word;
        used += utf8::Units(word);
        if (end < text.size() && text[end] == '\n') {
            broken += '\n';
            used = 0;
        }
        // Skips the space or line break; after the last word this lies beyond the size and ends
        // the loop.
        at = end + 1;
    }
    return broken;
}

}  // namespace ui
