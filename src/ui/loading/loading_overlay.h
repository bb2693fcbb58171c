#pragma once
#include "engine/view/graphics.h"
#include "ui/popups/base_popup.h"
#include "ui/texts/localized_text.h"

namespace ui {

struct LoadingOverlayMessages {
    static constexpr const char* kGroup = "Global.Loading.";
    static constexpr LocalizedText PleaseWait{kGroup, "PleaseWait"},
        GettingGameDataFromServerInProgress{kGroup, "GettingGameDataFromServerInProgress"},
        ClaimingPackageInProgress{kGroup, "ClaimingPackageInProgress"},
        LoadingAdvertisementInProgress{kGroup, "LoadingAdvertisementInProgress"},
        ConnectingToMarket{kGroup, "ConnectingToMarket"};
};

struct LoadingView {
    virtual ~LoadingView() = default;
    virtual void StartLoading(const std::string& message, int targetDurationTimespan,
                              engine::Callback<void()> targetActionAfterTimerFinish) = 0;
    virtual void StopLoading() = 0;
};

/// Keeps the player's hands off while something is on its way. It shows a moment late, so that quick answers don't make
/// it flash.
class Popup_Loading final : public BasePopup, public LoadingView {
public:
    static const engine::TypeOf<Popup_Loading> type;
    /// With a number of seconds it counts them down and then calls; it stays open all the same.
    Popup_Loading& Setup(const std::string& messageText, int targetTimespan = 0,
                         engine::Callback<void()> doneActionAfterTimerFinish = {});
    void StartLoading(const std::string& text, int seconds, engine::Callback<void()> done) override {
        Setup(text, seconds, std::move(done));
    }
    void StopLoading() override { Close({}, 0.1f); }
    void OnCreate() override;

private:
    engine::Task<> CountDown(std::string text, int counter, engine::Callback<void()> done);
    engine::Ref<engine::Label> message;
    std::string secondLocalizedString;  // a key: what follows the number
};

/// The one loading popup of the game. Starting it twice shows it once, and one stop ends it. Better than a pair of
/// calls is
///
///     auto loading = ui::Loading();       // shown until this is gone
///     co_await request.Send();
class LoadingOverlay final : public engine::Object, public foundation::Service {
public:
    void StartShowingLoadingOverlay(const std::string& message = LoadingOverlayMessages::PleaseWait,
                                    int targetDurationTimespan = 0,
                                    engine::Callback<void()> targetActionAfterTimerFinish = {});
    void StopShowingLoadingOverlay();
    bool IsLoadingOverlayBeingShown() const { return bool(loadingPopupObject); }

private:
    engine::Ref<Popup_Loading> loadingPopupObject;
};

/// Shows the overlay for as long as it lives.
class Loading {
public:
    explicit Loading(const std::string& message = LoadingOverlayMessages::PleaseWait);
    ~Loading();
    Loading(const Loading&) = delete;
};

}  // namespace ui
