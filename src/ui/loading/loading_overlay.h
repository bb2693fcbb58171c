#pragma once
#include "ui/loading/popup_loading.h"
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

/// The one loading popup of the game. Starting it twice shows it once, and one stop ends it. Prefer the guard to
/// a pair of calls: of several, the last one ends it.
///
///     auto loading = ui::Loading();       // shown until `loading` goes out of scope
///     co_await request.Send();
class LoadingOverlay final : public engine::Object, public foundation::Service {
public:
    void StartShowingLoadingOverlay(const std::string& message = LoadingOverlayMessages::PleaseWait,
                                    int targetDurationTimespan = 0,
                                    engine::Callback<void()> targetActionAfterTimerFinish = {});
    void StopShowingLoadingOverlay();
    bool IsLoadingOverlayBeingShown() const;

    /// Starts it until all who share the result have let it go. Null while it runs by a call: that ends it.
    using Share = std::shared_ptr<const void>;
    [[nodiscard]] Share StartShared(const std::string& message);

private:
    engine::Ref<Popup_Loading> loadingPopupObject;
    std::weak_ptr<const void> share_;
};

/// Shows the overlay for as long as it lives.
class Loading {
public:
    explicit Loading(const std::string& message = LoadingOverlayMessages::PleaseWait);
    Loading(const Loading&) = delete;

private:
    LoadingOverlay::Share share_;
};

}  // namespace ui
