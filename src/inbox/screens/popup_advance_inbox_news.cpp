/*
 * Shows one inbox message as a popup and runs the action behind its button. Setup stores the
 * message, which the other methods read, so it has to come before them. It also fills in the
 * texts, sizes the description, starts the picture load and sets the first button state. A press
 * goes from OnActionPressed to RunAction, which awaits the action and turns its outcome into a new
 * state, a close or both.
 */
#include "inbox/screens/popup_advance_inbox_news.h"

#include "assets/images/image_downloader.h"
#include "engine/view/layout.h"
#include "inbox/messages/advance_inbox_reward_mapper.h"
#include "inbox/messages/message_actions.h"
#include "inbox/screens/message_views.h"
#include "net/http/send_once.h"

namespace inbox {

using namespace engine;
using NewsPopup = Popup_AdvanceInboxNews;
namespace Resolver = AdvanceInboxActionResolver;
namespace Actions = AdvanceInboxMessageActionController;

const TypeOf<Popup_AdvanceInboxNews> Popup_AdvanceInboxNews::type{
    "Features.AdvanceInbox.Popup_AdvanceInboxNews",
    {Base<ui::BasePopup>(), Field("titleText", &NewsPopup::titleText),
     Field("descriptionText", &NewsPopup::descriptionText), Field("dateText", &NewsPopup::dateText),
     Field("actionButtonLabel", &NewsPopup::actionButtonLabel),
     Field("descriptionViewport", &NewsPopup::descriptionViewport), Field("image", &NewsPopup::image),
     Field("actionButton", &NewsPopup::actionButton), Field("maxDescriptionHeight", &NewsPopup::maxDescriptionHeight),
     Field("bodyBottomPadding", &NewsPopup::bodyBottomPadding),
     Field("usePsdPhotoPlacement", &NewsPopup::usePsdPhotoPlacement),
     Operation("OnActionPressed", &NewsPopup::OnActionPressed)}};

namespace {

// A kind without a case of its own, Close among them, gets the close label.
const char* DefaultButtonLabel(InboxActionKind kind) {
    switch (kind) {
    case InboxActionKind::Claim: return "inbox.DefaultClaimButtonLabel";
    case InboxActionKind::CopyGiftCode: return "inbox.DefaultCopyButtonLabel";
    case InboxActionKind::OpenUrl: return "inbox.DefaultOpenUrlButtonLabel";
    case InboxActionKind::OpenBanInfo: return "inbox.DefaultBanInfoButtonLabel";
    default: return "inbox.DefaultCloseButtonLabel";
    }
}

}  // namespace

Popup_AdvanceInboxNews& Popup_AdvanceInboxNews::Setup(MessagePtr message, Callback<void()> onClosed) {
    message_ = std::move(message);
    onClosed_ = std::move(onClosed);
    titleText->SetText(message_->Title);
    descriptionText->SetText(message_->Body);
    dateText->SetText(AdvanceInboxMessageView::FormatDate(message_->CreatedAt));
    ShowActionLabel(*actionButtonLabel, *message_, DefaultButtonLabel(Resolver::Resolve(*message_)));
    FitDescription();
    ShowPicture().Forget();
    ApplyState(Resolver::ResolveInitialState(*message_));
    foundation::Listen<net::OutcomeIsSought>(this, [this] {
        if (state_ == InboxMessageState::Disabled) ApplyState(InboxMessageState::Active);  // the next tap is answered
    });
    return *this;
}

/// The paper's layout group follows the viewport's height.
void Popup_AdvanceInboxNews::FitDescription() {
    Node& viewport = descriptionViewport->GetNode();
    // Measured only once, because the preferred height set below can change the viewport. A second
    // Setup would otherwise take the height fitted to the previous message for the authored one.
    if (!authoredViewportHeight_) authoredViewportHeight_ = Layout::OwnSize(viewport).y;
    const double text = std::ceil(descriptionText->PreferredHeight(Layout::OwnSize(viewport).x));
    // With the default limits and an authored height of 300, a text of 250 keeps 300. A text of
    // 400 needs 470 and the viewport grows to match. A text of 600 needs 670, but the viewport
    // stops at 570 and scrolling is turned on.
    const double needed = text > *authoredViewportHeight_ ? text + bodyBottomPadding : *authoredViewportHeight_;
    descriptionText->GetNode().rect.SetHeight(needed);
    viewport.FindOrAdd<LayoutElement>().preferred.y = std::min(needed, maxDescriptionHeight + bodyBottomPadding);
    descriptionViewport->SetEnabled(text > maxDescriptionHeight);
    descriptionViewport->SetVertical(1);
}

void Popup_AdvanceInboxNews::PlacePicture(const PhotoPlacement& placement) {
    if (!usePsdPhotoPlacement) return;
    Rect& picture = image->GetNode().rect;
    picture.SetSize(placement.size);
    picture.position = placement.position;
    picture.rotation = placement.rotation;
}

Task<> Popup_AdvanceInboxNews::ShowPicture() {
    constexpr PhotoPlacement kFallback{{192, 233}, {-122, -461.5}};
    constexpr PhotoPlacement kPhoto{{153.7595, 207.6527}, {-122.4727, -461.4203}, 10.8403};
    // The fallback placement goes first, so the template's sprite lies correctly while the picture
    // loads, and also when there is no address or the load yields nothing. Only a loaded picture
    // gets the photo placement.
    PlacePicture(kFallback);
    const std::string url = Resolver::GetImageUrl(*message_);
    if (url.empty()) co_return;
    const Sprite picture = co_await assets::ImageDownloader::Load(url);
    if (!picture) co_return;
    image->sprite = picture;
    PlacePicture(kPhoto);
}

void Popup_AdvanceInboxNews::OnActionPressed() {
    // Checked before the state, so a message that has nothing to run closes on the first press
    // whatever its state is.
    if (Resolver::Resolve(*message_) == InboxActionKind::Close) return CloseAndContinue();
    if (state_ == InboxMessageState::Claimed) {
        Actions::ShowToast(message_->HasClaimedReward() ? "ClaimAlreadyClaimed" : "ClaimTooLate");
        return CloseAndContinue();
    }
    if (state_ == InboxMessageState::Active) RunAction().Forget();
}

Task<> Popup_AdvanceInboxNews::RunAction() {
    // Set before the first suspension, so a second press finds the state Disabled and starts no
    // second run.
    ApplyState(InboxMessageState::Disabled);
    const InboxActionKind kind = Resolver::Resolve(*message_);
    // Ban info never reaches Execute: it is handed over as the step that follows the close.
    if (kind == InboxActionKind::OpenBanInfo) co_return CloseAndContinue([] { Actions::PresentBanInfo(); });
    const InboxActionOutcome outcome = co_await Actions::Execute(message_);
    ApplyState(outcome.state);
    // Without a dismissal the popup stays open, and the state just applied decides what the next
    // press does.
    if (!outcome.dismiss) co_return;
    if (kind != InboxActionKind::Claim || outcome.isLate) co_return CloseAndContinue();
    CloseAndContinue({this, [this] { AdvanceInboxRewardPresenter::Present(*message_->Reward); }});
}

void Popup_AdvanceInboxNews::ApplyState(InboxMessageState state) {
    state_ = state;
    // Claimed leaves the button pressable, because OnActionPressed answers that press with a toast
    // and closes the popup.
    actionButton->interactable = state != InboxMessageState::Disabled;
}

void Popup_AdvanceInboxNews::CloseAndContinue(Callback<void()> afterClosed) {
    // The first call wins. A later one is dropped together with its afterClosed, so no second
    // follow-up is queued.
    if (std::exchange(isClosed_, true)) return;
    Close(std::move(afterClosed), kCloseDelay);
}

}  // namespace inbox
