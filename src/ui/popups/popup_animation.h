#pragma once
#include "engine/motion/tween.h"
#include "engine/view/canvas.h"

namespace ui {

/// What the motions of popups share: the parts that move, and a blocker that keeps touches off until they rest. Lies on
/// the popup's own node. A template may name the parts; those it doesn't are found, as Popup_Frame has them.
class AbstractPopupAnimation : public engine::Component {
public:
    static const engine::TypeOf<AbstractPopupAnimation> type;
    engine::Ref<engine::Graphic> dark;           // the dimmed background: "Scrim"
    engine::Ref<engine::Node> contentTransform;  // what scales: "Panel"
    engine::Ref<engine::Node> blockObject;       // made when there is none
    float openAnimationTime = 0.35f, closeAnimationTime = 0.2f;
    bool isInAnimation = false;

    /// Does nothing while a motion runs; `succeedAction` is dropped then.
    virtual void StartOpenAnimation(engine::Callback<void()> succeedAction, float waitTime);
    virtual void StartCloseAnimation(engine::Callback<void()> succeedAction, float waitTime);

    void OnDisable() override;

protected:
    virtual void Hide() = 0;  // how things stand before the opening
    virtual void Open() = 0;
    virtual void Close() = 0;

private:
    void FindParts();
    engine::Task<> Play(bool opens, engine::Callback<void()> done, float wait);
    std::uint32_t turn_ = 0;  // a motion that another one overtook leaves the blocker to that
};

/// The game's popup motion: the background dims while the content squashes, overshoots and settles.
class BasePopupAnimation : public AbstractPopupAnimation {
public:
    static const engine::TypeOf<BasePopupAnimation> type;
    float maxScale = 1;              // at rest
    float backgroundAlphaValue = 1;  // of the background's own colour, which lets the screen shine through
    float startScale = 0.7f;         // share of the resting scale from which it opens and to which it closes
    float squashAmount = 0.14f;
    bool quiet = false;  // for popups that come and go by themselves

    virtual double GetTargetScale() { return maxScale; }
    virtual double GetbackgroundAlphaValue() { return backgroundAlphaValue; }
    void SetMaxScale(float scale) { maxScale = scale; }
    /// Wider by `amount`, and lower by as much.
    static engine::Vec2 SquashScale(double uniform, double amount) {
        return {uniform * (1 + amount), uniform * (1 - amount)};
    }

    void StartOpenAnimation(engine::Callback<void()> succeedAction, float waitTime) override;
    void StartCloseAnimation(engine::Callback<void()> succeedAction, float waitTime) override;

protected:
    void Hide() override;
    void Open() override;
    void Close() override;

private:
    engine::CanvasGroup& Group() { return contentTransform->FindOrAdd<engine::CanvasGroup>(); }
};

/// The same for content whose resting scale follows the screen's shape.
class BasePopupAnimationWithCustomScaler : public BasePopupAnimation {
public:
    static const engine::TypeOf<BasePopupAnimationWithCustomScaler> type;
    static constexpr double PhoneAspect = 0.5625;
    float scaleMultiplier = 0.7f;
    bool keepScreenShare = false;  // takes the share of the screen's width that it has on a 9:16 phone
    double GetTargetScale() override;
};

/// A plainer motion without sounds: the content grows out of nothing.
class PopupBaseAnimations : public AbstractPopupAnimation {
public:
    static const engine::TypeOf<PopupBaseAnimations> type;
    PopupBaseAnimations() { openAnimationTime = 0.5f; }
    void StartCloseAnimation(engine::Callback<void()> succeedAction, float waitTime) override;

protected:
    void Hide() override;
    void Open() override;
    void Close() override;
};

/// Fades the parts of a popup that stays open behind something else.
class BasePopupPresenter : public engine::Component {
public:
    static const engine::TypeOf<BasePopupPresenter> type;
    engine::Ref<engine::Graphic> background, header, close, headerText;
    void FadePopup(bool shown, float seconds);
    void Fade(engine::Graphic& graphic) const {
        engine::Tween::Fade(graphic, state ? 1 : 0, duration);
    }  // one more, in the same way

    bool state = true;
    float duration = 0;
};

}  // namespace ui
