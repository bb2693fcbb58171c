#pragma once
#include "supporter/banner/support_banner_vorn_view.h"
#include "ui/popups/base_popup.h"

namespace supporter {

namespace SupportBannerViewManager {
/// Builds a banner as the placement's last child. Its pictures arrive later.
SupportBannerVornView& CreateSupportBannerView(const BannerPtr& model, SupportBannerStyle style,
                                               engine::Node& placement);
}  // namespace SupportBannerViewManager

namespace SupportInfoViewManager {
/// Opens the popup that explains the tiers.
void CreateSupportInfoView(const SupportInfoPopupModel& model);
}  // namespace SupportInfoViewManager

struct SupportInfoPanelPresenter {
    /// Explains the tiers in the server's words.
    static void Present();
};

struct SocialMediaLinkOpener {
    /// Other players write these links, so only web addresses are opened.
    static void OpenSocialMediaLink(SocialMediaType network, const std::string& url);
};

struct ClipboardCopier {
    /// Says so in a toast.
    static void CopyToClipboard(const std::string& id);
};

class Popup_RepliedSupportBanner final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_RepliedSupportBanner> type;
    engine::Ref<engine::Node> supportBannerSection;
};

class SupportInfoPopupVornView final : public ui::BasePopup {
public:
    static const engine::TypeOf<SupportInfoPopupVornView> type;
    engine::Ref<engine::Node> bannerSection;
    engine::Ref<engine::Label> headerDescription;
};

}  // namespace supporter
