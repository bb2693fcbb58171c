#pragma once
#include "engine/view/graphics.h"
#include "ui/popups/base_popup.h"

namespace ui {

struct LoadingView {
    virtual ~LoadingView() = default;
    virtual void StartLoading(const std::string& message, int targetDurationTimespan,
                              engine::Callback<void()> targetActionAfterTimerFinish) = 0;
    virtual void StopLoading() = 0;
};

/// Blocks touches while a request runs. It appears a moment late, so that a quick response doesn't make it flash.
class Popup_Loading final : public BasePopup, public LoadingView {
public:
    static const engine::TypeOf<Popup_Loading> type;
    /// Counts `targetTimespan` seconds down, if there are any, and then calls the action. It stays open afterwards.
    Popup_Loading& Setup(const std::string& messageText, int targetTimespan = 0,
                         engine::Callback<void()> doneActionAfterTimerFinish = {});
    void StartLoading(const std::string& text, int seconds, engine::Callback<void()> done) override {
        Setup(text, seconds, std::move(done));
    }
    void StopLoading() override { Close({}, kCloseDelay); }
    void OnCreate() override;

private:
    engine::Task<> CountDown(std::string text, int counter, engine::Callback<void()> done);
    engine::Ref<engine::Label> message;
    std::string secondLocalizedString;  // the key of the unit after the number
};

}  // namespace ui
