/*
 * Fills the popup that offers a new build and keeps its size right while pictures arrive. Setup
 * stores the callbacks, writes the texts, splits the change log into paragraphs and banners, and
 * starts the load of a header picture that takes the title's place once it is there. Header and
 * banners share one loader. A banner that loads or fails calls FitChangeLog again, so the scroll
 * area follows its content up to a limit.
 */
#include "app/config/popup_app_update.h"

#include "assets/images/remote_image.h"
#include "assets/images/remote_image_loader.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "foundation/services/state_service.h"
#include "foundation/util/log.h"
#include "ui/rtl/rich_blocks.h"
#include "ui/rtl/rtl_rich_text.h"

using namespace engine;

namespace app {

const TypeOf<Popup_AppUpdate> Popup_AppUpdate::type{
    "Features.AppUpdate.Popup_AppUpdate",
    {Base<ui::BasePopup>(), Field("header", &Popup_AppUpdate::header),
     Optional("titleBand", &Popup_AppUpdate::titleBand), Field("titleText", &Popup_AppUpdate::titleText),
     Field("titleImage", &Popup_AppUpdate::titleImage), Field("changeLog", &Popup_AppUpdate::changeLog),
     Field("changeLogLayout", &Popup_AppUpdate::changeLogLayout),
     Field("changeLogBlocks", &Popup_AppUpdate::changeLogBlocks),
     Field("changeLogText", &Popup_AppUpdate::changeLogText), Field("dismissButton", &Popup_AppUpdate::dismissButton),
     Field("updateButtonText", &Popup_AppUpdate::updateButtonText),
     Field("dismissButtonText", &Popup_AppUpdate::dismissButtonText),
     Field("minTitleImageHeight", &Popup_AppUpdate::minTitleImageHeight),
     Field("maxTitleImageHeight", &Popup_AppUpdate::maxTitleImageHeight),
     Field("minChangeLogHeight", &Popup_AppUpdate::minChangeLogHeight),
     Field("maxChangeLogHeight", &Popup_AppUpdate::maxChangeLogHeight),
     Operation("OnUpdateClick", &Popup_AppUpdate::OnUpdateClick),
     Operation("OnDismissClick", &Popup_AppUpdate::OnDismissClick)}};

namespace {

// Text made only of blanks counts as missing too, so a config field holding a single space still
// gets the fallback.
std::string Or(const std::string& text, const std::string& fallback) { return engine::IsBlank(text) ? fallback : text; }

/// The popup's pictures have a lane of their own, so that they wait for no other download.
struct UpdatePopupImages final : foundation::StateService<UpdatePopupImages> {
    static constexpr int DownloadSlots = 2;
    Own<assets::RemoteImageLoader> lane =
        Make<assets::RemoteImageLoader>("update_popup", "UpdatePopupCache", DownloadSlots);
};

assets::RemoteImageLoader& Pictures() { return *UpdatePopupImages::Get().lane; }

Node& AddPlaceholder(Node& banner) {
    Node& node = banner.AddChild("Loading");
    node.rect.Stretch();
    auto& panel = node.Add<Panel>();
    panel.style = "plain";
    panel.color = UpdatePopupBanner::PlaceholderColor;
    panel.catches_touches = false;
    return node;
}

// Height over width, so a picture of 1600 by 900 gives 0.5625. The lower bound of 1 on the width
// keeps an empty sprite from causing a division by zero.
double AspectOf(const Sprite& picture) { return picture.Size().y / std::max(picture.Size().x, 1.); }

}  // namespace

UpdatePopupBanner& UpdatePopupBanner::Create(Node& parent, const std::string& url, double aspectHint,
                                             Callback<void()> onResized) {
    Node& node = parent.AddChild("Banner");
    auto& banner = node.Add<UpdatePopupBanner>();
    // A hint of zero or less leaves DefaultAspect in place: a banner 400 wide then starts 225
    // high.
    if (aspectHint > 0) banner.aspect = aspectHint;
    auto& picture = node.Add<Image>();
    picture.keep_aspect = true;
    picture.catches_touches = false;
    banner.loadingView = &AddPlaceholder(node);
    // The new aspect has to be stored before onResized runs, because the rebuild that follows
    // reads it in Measure.
    auto onLoaded = [&banner, onResized](Sprite sprite) {
        banner.loadingView->SetActive(false);
        banner.aspect = AspectOf(sprite);
        onResized();
    };
    // The banner is hidden and not destroyed, and the owner is told all the same, so that the log
    // is fitted again without it.
    auto onFailed = [&node, url, onResized] {
        foundation::LogWarning("[UpdatePopupBanner] {} did not load.", url);
        node.SetActive(false);
        onResized();
    };
    assets::RemoteImage::SetSpriteWhenLoaded(picture, Pictures().Load(url), {&banner, onLoaded}, {&banner, onFailed});
    return banner;
}

Popup_AppUpdate& Popup_AppUpdate::Setup(const AppUpdatePopupConfig& config, const std::string& fallbackTitle,
                                        const std::string& fallbackContent, bool forced, Callback<void()> onUpdate,
                                        Callback<void()> onDismiss) {
    this->forced = forced;
    this->onUpdate = std::move(onUpdate);
    this->onDismiss = std::move(onDismiss);
    // The title shows as text until ShowTitleImage has a picture. Without an address, or after a
    // failed load, it stays that way.
    header->SetActive(false);
    ui::RtlRichTextLabel::SetRichText(*titleText, Or(config.Title, fallbackTitle));
    ShowChangeLog(Or(config.Content, fallbackContent));
    updateButtonText->SetText(Or(config.UpdateButtonText, AppUpdatePopupConfig::DefaultUpdateButtonText));
    dismissButtonText->SetText(Or(config.DismissButtonText, AppUpdatePopupConfig::DefaultDismissButtonText));
    dismissButton->SetActive(!forced);
    // With both of these off, the one way this class closes itself is OnDismissClick, which does
    // nothing when forced. OnUpdateClick leaves the popup open.
    DisableBackgroundClose();
    DisableBackButton();
    // A blank address starts no load. Setup doesn't wait for the picture, so the popup is usable
    // meanwhile.
    if (auto url = Or(config.TitleImageUrl, ""); !url.empty()) ShowTitleImage(url).Forget();
    return *this;
}

void Popup_AppUpdate::OnDismissClick() {
    if (forced) return;
    onDismiss();
    Close({}, 0.1f);
}

Task<> Popup_AppUpdate::ShowTitleImage(std::string url) {
    // A picture that is ready is shown without waiting or fading. The answer is kept in isReady
    // because the await below fills the same variable.
    Sprite picture = Pictures().TryGetReady(url);
    const bool isReady = bool(picture);
    if (!isReady) picture = co_await Pictures().Load(url);
    if (!picture)  // the words stay
        co_return foundation::LogWarning("[Popup_AppUpdate] The header image did not load: {}", url);
    header->SetActive(true);
    // Width times aspect, held within the limits. With the defaults and a header 500 wide, 1000 by
    // 400 gives 200, 1000 by 100 is raised from 50 to 110, and a square is cut from 500 to 320.
    header->rect.SetHeight(
        std::clamp(header->rect.Size().x * AspectOf(picture), minTitleImageHeight, maxTitleImageHeight));
    assets::RemoteImage::SetSpriteNow(*titleImage, picture);
    if (!isReady) assets::RemoteImage::FadeIn(*titleImage);
    // The words go only after the picture has been set, so the popup is not left without a title.
    titleText->GetNode().SetActive(false);
    if (titleBand) titleBand->SetActive(false);
}

void Popup_AppUpdate::ShowChangeLog(const std::string& content) {
    // This label is the pattern for the paragraphs: it stays hidden, is spared when old blocks are
    // destroyed, and is copied for each block of text.
    changeLogText->GetNode().SetActive(false);
    for (auto& child : changeLogBlocks->Children())
        if (child.get() != &changeLogText->GetNode()) child->Destroy();
    for (auto& block : ui::RichBlocks::Split(content)) {
        if (block.IsImage()) {
            UpdatePopupBanner::Create(*changeLogBlocks, block.ImageUrl, block.AspectHint,
                                      {this, &Popup_AppUpdate::FitChangeLog});
        } else {
            // The copy is made from a hidden node, so it has to be switched on after its text is
            // set.
            Node& paragraph = Copy(changeLogText->GetNode(), *changeLogBlocks);
            ui::RtlRichTextLabel::SetRichText(*paragraph.Find<Label>(), block.Text);
            paragraph.SetActive(true);
        }
    }
    FitChangeLog();
    // The scroll position is set here and not in FitChangeLog, so that a picture arriving later
    // doesn't reset it for someone who is already reading.
    changeLog->SetVertical(1);
}

void Popup_AppUpdate::FitChangeLog() {
    // The height read next is a result of the layout, so the rebuild must come first.
    Layout::Rebuild(GetNode());
    const double height = changeLogBlocks->rect.Size().y;
    // The inner min keeps the lower bound from passing the upper one, which std::clamp doesn't
    // allow. With the defaults, content of 300 gives 300 and no scrolling, while 900 gives 560 and
    // scrolling.
    changeLogLayout->preferred.y =
        std::clamp(height, std::min(minChangeLogHeight, maxChangeLogHeight), maxChangeLogHeight);
    changeLog->vertical = height > maxChangeLogHeight;
}

}  // namespace app
