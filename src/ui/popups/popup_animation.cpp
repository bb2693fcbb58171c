#include "ui/popups/popup_animation.h"

#include "engine/view/draw_ahead.h"
#include "engine/view/graphics.h"
#include "foundation/settings/sounds.h"

using namespace engine;

namespace ui {
namespace {

constexpr double kOpeningOvershoot = 1.06;
constexpr double kClosingSwell = 1.02;
constexpr double kPlainBackgroundAlpha = 0.65;

}  // namespace

const TypeOf<AbstractPopupAnimation> AbstractPopupAnimation::type{
    "Features.Core.PopupBase.AbstractPopupAnimation",
    {Optional("dark", &AbstractPopupAnimation::dark),
     Optional("contentTransform", &AbstractPopupAnimation::contentTransform),
     Optional("blockObject", &AbstractPopupAnimation::blockObject),
     Field("openAnimationTime", &AbstractPopupAnimation::openAnimationTime),
     Field("closeAnimationTime", &AbstractPopupAnimation::closeAnimationTime)}};
const TypeOf<BasePopupAnimation> BasePopupAnimation::type{
    "Features.Core.PopupBase.BasePopupAnimation",
    {Base<AbstractPopupAnimation>(), Field("maxScale", &BasePopupAnimation::maxScale),
     Field("backgroundAlphaValue", &BasePopupAnimation::backgroundAlphaValue),
     Field("startScale", &BasePopupAnimation::startScale), Field("squashAmount", &BasePopupAnimation::squashAmount),
     Field("quiet", &BasePopupAnimation::quiet)}};
const TypeOf<BasePopupAnimationWithCustomScaler> BasePopupAnimationWithCustomScaler::type{
    "Features.Core.PopupBase.BasePopupAnimationWithCustomScaler",
    {Base<BasePopupAnimation>(), Field("scaleMultiplier", &BasePopupAnimationWithCustomScaler::scaleMultiplier),
     Field("keepScreenShare", &BasePopupAnimationWithCustomScaler::keepScreenShare)}};
const TypeOf<PopupBaseAnimations> PopupBaseAnimations::type{"Features.Core.PopupBase.PopupBaseAnimations",
                                                            {Base<AbstractPopupAnimation>()}};
const TypeOf<BasePopupPresenter> BasePopupPresenter::type{
    "Features.Core.PopupBase.BasePopupPresenter",
    {Field("background", &BasePopupPresenter::background), Field("header", &BasePopupPresenter::header),
     Field("close", &BasePopupPresenter::close), Field("headerText", &BasePopupPresenter::headerText)}};

// At the first animation and not in OnCreate, since the popup starts it and may come first.
void AbstractPopupAnimation::FindParts() {
    Node& popup = GetNode();
    if (Node* scrim = popup.Look("Scrim"); scrim && !dark) dark = scrim->Find<Graphic>();
    if (!contentTransform) contentTransform = popup.Look("Panel") ? popup.Look("Panel") : &popup;
    if (!blockObject) {
        Node& blocker = popup.AddChild("Blocker");
        blocker.SetActive(false);
        blocker.rect.Stretch();
        blocker.Add<TouchArea>();
        blockObject = &blocker;
    }
}

void AbstractPopupAnimation::StartOpenAnimation(Callback<void()> succeedAction, float waitTime) {
    if (isInAnimation) return;
    FindParts();
    blockObject->SetActive(true);
    Hide();
    WhileEnabled(Play(Phase::Opening, std::move(succeedAction), waitTime)).Forget();
}

void AbstractPopupAnimation::StartCloseAnimation(Callback<void()> succeedAction, float waitTime) {
    FindParts();
    blockObject->SetActive(true);
    WhileEnabled(Play(Phase::Closing, std::move(succeedAction), waitTime)).Forget();
}

Task<> AbstractPopupAnimation::Play(Phase phase, Callback<void()> done, float delay) {
    const bool opens = phase == Phase::Opening;
    const auto thisAnimation = ++newestAnimation_;
    if (delay > 0) co_await Seconds(delay);
    Tween::Kill(*contentTransform);
    if (opens)
        Open();
    else
        Close();
    isInAnimation = true;
    co_await Seconds(opens ? openAnimationTime : closeAnimationTime);
    if (thisAnimation == newestAnimation_) {
        blockObject->SetActive(false);
        isInAnimation = false;
    }
    done();
}

// A popup that is switched off in mid-animation must not come back with its blocker on.
void AbstractPopupAnimation::OnDisable() {
    ++newestAnimation_;
    isInAnimation = false;
    if (blockObject) blockObject->SetActive(false);
}

void BasePopupAnimation::StartOpenAnimation(Callback<void()> succeedAction, float waitTime) {
    if (isInAnimation) return;
    if (!quiet) foundation::PlaySound(foundation::SoundType::OpenPopup);
    AbstractPopupAnimation::StartOpenAnimation(std::move(succeedAction), waitTime);
}

void BasePopupAnimation::StartCloseAnimation(Callback<void()> succeedAction, float waitTime) {
    if (!quiet) foundation::PlaySound(foundation::SoundType::ClosePopup);
    AbstractPopupAnimation::StartCloseAnimation(std::move(succeedAction), waitTime);
}

void BasePopupAnimation::Hide() {
    const double start = GetTargetScale() * startScale;
    if (dark) dark->color.a = 0;
    contentTransform->rect.scale = {start, start};
    Group().alpha = 0;
    DrawAhead(*contentTransform);
}

void BasePopupAnimation::Open() {
    const double rest = GetTargetScale();
    const double seconds = openAnimationTime;
    if (dark) Tween::Fade(*dark, GetbackgroundAlphaValue(), seconds).SetEase(Ease::InSine);
    Sequence(*contentTransform)
        .Append(Tween::Scale(*contentTransform, SquashScale(rest * kOpeningOvershoot, squashAmount), seconds * 0.55)
                    .SetEase(Ease::OutCubic))
        .Append(Tween::Scale(*contentTransform, {rest, rest}, seconds * 0.45).SetEase(Ease::OutBack))
        .Join(Tween::Fade(Group(), 1, seconds * 0.3).SetEase(Ease::OutSine));
}

void BasePopupAnimation::Close() {
    const double rest = GetTargetScale();
    const double seconds = closeAnimationTime;
    const double end = rest * startScale;
    if (dark) Tween::Fade(*dark, 0, seconds).SetEase(Ease::InSine);
    Sequence(*contentTransform)
        .Append(
            Tween::Scale(*contentTransform, Vec2{rest, rest} * kClosingSwell, seconds * 0.25).SetEase(Ease::OutQuad))
        .Append(Tween::Scale(*contentTransform, {end, end}, seconds * 0.75).SetEase(Ease::InBack))
        .Join(Tween::Fade(Group(), 0, seconds * 0.5).SetEase(Ease::InSine));
}

double BasePopupAnimationWithCustomScaler::GetTargetScale() {
    const double aspect = Screen::Aspect();
    Canvas* canvas = contentTransform ? CanvasOf(*contentTransform) : nullptr;
    if (!keepScreenShare || !canvas || canvas->Root().mode != Canvas::Mode::Screen) return scaleMultiplier / aspect;
    auto width = [&](double shape) { return shape / canvas->Root().ScaleOn(shape, 1); };  // in layout units
    return scaleMultiplier / PhoneAspect * width(aspect) / width(PhoneAspect);
}

void PopupBaseAnimations::StartCloseAnimation(Callback<void()> succeedAction, float waitTime) {
    if (!isInAnimation) AbstractPopupAnimation::StartCloseAnimation(std::move(succeedAction), waitTime);
}

void PopupBaseAnimations::Hide() {
    if (dark) dark->color.a = 0;
    contentTransform->rect.scale = {0, 0};
}

void PopupBaseAnimations::Open() {
    if (dark) Tween::Fade(*dark, kPlainBackgroundAlpha, openAnimationTime).SetEase(Ease::InSine);
    Tween::Scale(*contentTransform, {1, 1}, openAnimationTime).SetEase(Ease::InOutExpo);
}

void PopupBaseAnimations::Close() {
    if (dark) Tween::Fade(*dark, 0, closeAnimationTime).SetEase(Ease::InSine);
    Tween::Scale(*contentTransform, {0, 0}, closeAnimationTime).SetEase(Ease::InOutExpo);
}

void BasePopupPresenter::FadePopup(bool shown, float seconds) {
    state = shown;
    duration = seconds;
    for (auto& graphic : {background, header, close, headerText})
        if (graphic) Fade(*graphic);
}

}  // namespace ui
