#pragma once
#include "engine/view/layout.h"
#include "engine/view/scroll_view.h"
#include "foundation/config/app_update_popup_config.h"
#include "ui/popups/base_popup.h"

namespace app {

using foundation::AppUpdatePopupConfig;

/// A picture among what is new. It keeps its shape, and is gone when it can't be had.
class UpdatePopupBanner final : public engine::LayoutElement {
public:
    static constexpr double DefaultAspect = 0.5625;  // until the picture is known
    static constexpr engine::Color PlaceholderColor{1, 1, 1, 0.08};
    static UpdatePopupBanner& Create(engine::Node& parent, const std::string& url, double aspectHint,
                                     engine::Callback<void()> onResized);
    bool IsLoading() const { return loadingView->Active(); }
    void Measure() override { preferred.y = GetNode().rect.Size().x * aspect; }

private:
    engine::Ref<engine::Node> loadingView;  // below the spinner
    double aspect = DefaultAspect;
};

/// Offers a new build, in the server's own words and pictures, and tells what is new in it.
class Popup_AppUpdate final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_AppUpdate> type;
    /// It stays open for those who come back from the store; only one that isn't `forced` can be dismissed.
    Popup_AppUpdate& Setup(const AppUpdatePopupConfig& config, const std::string& fallbackTitle,
                           const std::string& fallbackContent, bool forced, engine::Callback<void()> onUpdate,
                           engine::Callback<void()> onDismiss);
    void OnUpdateClick() { onUpdate(); }
    void OnDismissClick();

private:
    void ShowChangeLog(const std::string& content);
    void FitChangeLog();
    engine::Task<> ShowTitleImage(std::string url);

    engine::Ref<engine::Node> header, titleBand, changeLogBlocks, dismissButton;
    engine::Ref<engine::Label> titleText, changeLogText, updateButtonText, dismissButtonText;
    engine::Ref<engine::Image> titleImage;
    engine::Ref<engine::ScrollView> changeLog;
    engine::Ref<engine::LayoutElement> changeLogLayout;
    double minTitleImageHeight = 110, maxTitleImageHeight = 320, minChangeLogHeight = 0, maxChangeLogHeight = 560;
    engine::Callback<void()> onUpdate, onDismiss;
    bool forced = false;
};

}  // namespace app
