#pragma once
#include "engine/motion/tween.h"
#include "engine/view/canvas.h"

namespace ui {

/// Base of the popup animations: the parts that move, and a blocker that catches touches meanwhile. It lies on the
/// popup's root. Parts that the template doesn't name are found by their names in Popup_Frame.
class AbstractPopupAnimation : public engine::Component {
public:
    static const engine::TypeOf<AbstractPopupAnimation> type;
    engine::Ref<engine::Graphic> dark;           // the dimmed background: "Scrim"
    engine::Ref<engine::Node> contentTransform;  // what scales: "Panel"
    engine::Ref<engine::Node> blockObject;       // made when there is none
    float openAnimationTime = 0.35f;
    float closeAnimationTime = 0.2f;
    bool isInAnimation = false;

    /// Does nothing while an animation runs; `succeedAction` is dropped then.
    virtual void StartOpenAnimation(engine::Callback<void()> succeedAction, float waitTime);
    virtual void StartCloseAnimation(engine::Callback<void()> succeedAction, float waitTime);

    void OnDisable() override;

protected:
    virtual void Hide() = 0;  // sets the state before the opening
    virtual void Open() = 0;
    virtual void Close() = 0;

private:
    void FindParts();
    enum class Phase { Opening, Closing };
    engine::Task<> Play(Phase phase, engine::Callback<void()> done, float delay);

    std::uint32_t newestAnimation_ = 0;  // only the newest one removes the blocker
};

/// The game's popup animation: the background dims while the content squashes, overshoots and settles.
class BasePopupAnimation : public AbstractPopupAnimation {
public:
    static const engine::TypeOf<BasePopupAnimation> type;
    float maxScale = 1;              // at rest
    float backgroundAlphaValue = 1;  // multiplies the background's own alpha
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

/// A plainer animation without sounds: the content grows out of nothing.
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

/// Fades the frame of a popup that stays open behind another one.
class BasePopupPresenter : public engine::Component {
public:
    static const engine::TypeOf<BasePopupPresenter> type;
    engine::Ref<engine::Graphic> background;
    engine::Ref<engine::Graphic> header;
    engine::Ref<engine::Graphic> close;
    engine::Ref<engine::Graphic> headerText;
    void FadePopup(bool shown, float seconds);
    /// Fades one more graphic as the last `FadePopup` did.
    void Fade(engine::Graphic& graphic) const { engine::Tween::Fade(graphic, state ? 1 : 0, duration); }

    bool state = true;
    float duration = 0;
};

}  // namespace ui
