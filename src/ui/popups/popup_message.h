#pragma once
#include "engine/view/layout.h"
#include "engine/view/scroll_view.h"
#include "engine/view/toggle.h"
#include "ui/popups/dialog_popup.h"

namespace ui {

/// The one popup for errors, notices and questions. Its usual texts are in ui/texts/message_popup_texts.h.
///
///     using PopupTexts = MessagePopupTitleAndContentContainer;
///     Popup_Message::Show({.Title = PopupTexts::title_ShopPurchase, .Content =
///     PopupTexts::message_ShopPurchaseFailed}); if (co_await Popup_Message::Ask({.Title = PopupTexts::title_Logout,
///     .Content = PopupTexts::message_Logout})) SignOut();
class Popup_Message final : public DialogPopup, public DialogView, public Answers<bool> {
public:
    static const engine::TypeOf<Popup_Message> type;
    /// Opens one. Throws when the build has no template for it.
    static Popup_Message& Show(const DialogDto& dialog) { return Open().Setup(dialog); }
    /// Opens one with both buttons; true when the player confirms.
    static engine::Task<bool> Ask(DialogDto question);

    Popup_Message& Setup(const DialogDto& dialog) override;
    /// A box with more to read: what is new, why the servers are down. A blank text adds none.
    Popup_Message& WithDetails(const std::string& header, const std::string& text);
    /// A yes or no beside the message, to be read in an action with OptionIsTicked.
    Popup_Message& WithOption(const std::string& label, bool ticked = false);
    bool OptionIsTicked() const;

    void OnCreate() override;
    using BasePopup::Close;
    void Close() override { BasePopup::Close(); }

private:
    static Popup_Message& Open();
    engine::Ref<engine::Node> optionRoot, detailsRoot;
    engine::Ref<engine::Toggle> optionToggle;
    engine::Ref<engine::Label> optionLabel, detailsHeader, detailsText;
    engine::Ref<engine::ScrollView> detailsScroll;
    engine::Ref<engine::LayoutElement> detailsBoxLayout;  // as high as the text, up to detailsMaxHeight
    float detailsMaxHeight = 340, detailsVerticalPadding = 32;
    std::string confirmLocalizedString, cancelLocalizedString;  // keys of the usual button titles
};

/// The servers are being worked on.
struct MaintenancePopup {
    /// Without a message of the server's it says the reason that the configuration gave, if any.
    static Popup_Message& Show(const std::string& serverMessage = "");
};

}  // namespace ui
