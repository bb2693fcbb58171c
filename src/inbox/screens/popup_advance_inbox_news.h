#pragma once
#include "engine/view/graphics.h"
#include "engine/view/scroll_view.h"
#include "inbox/messages/inbox_message.h"
#include "ui/popups/base_popup.h"

namespace inbox {

/// One message on a page of a notepad, with its picture and its action.
class Popup_AdvanceInboxNews final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_AdvanceInboxNews> type;

    /// `onClosed` is called once, when the popup is gone by whatever way.
    Popup_AdvanceInboxNews& Setup(MessagePtr message, engine::Callback<void()> onClosed);
    void CloseAndContinue(engine::Callback<void()> afterClosed = {});
    void OnDestroy() override { std::exchange(onClosed_, {})(); }

private:
    /// Where a picture lies on a page whose art leaves a fixed place for it.
    struct PhotoPlacement {
        engine::Vec2 size, position;
        double rotation = 0;
    };

    void FitDescription();
    void PlacePicture(const PhotoPlacement& placement);
    engine::Task<> ShowPicture();
    void OnActionPressed();
    engine::Task<> RunAction();
    void ApplyState(InboxMessageState state);

    engine::Ref<engine::Label> titleText, descriptionText, dateText, actionButtonLabel;
    engine::Ref<engine::ScrollView> descriptionViewport;
    engine::Ref<engine::Image> image;  // the template's sprite is the fallback
    engine::Ref<engine::Button> actionButton;
    double maxDescriptionHeight = 500;
    double bodyBottomPadding = 70;  // under a description that outgrew the page
    bool usePsdPhotoPlacement = false;

    MessagePtr message_;
    InboxMessageState state_ = InboxMessageState::Active;
    engine::Callback<void()> onClosed_;
    std::optional<double> authoredViewportHeight_;
    bool isClosed_ = false;
};

}  // namespace inbox
