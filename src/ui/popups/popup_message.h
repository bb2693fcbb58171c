#pragma once
#include "engine/view/layout.h"
#include "engine/view/scroll_view.h"
#include "engine/view/toggle.h"
#include "ui/popups/dialog_popup.h"

namespace ui {

/// The one popup for errors, notices and questions. Its usual texts are in ui/texts/message_popup_texts.h.
///
///     using Texts = MessagePopupTitleAndContentContainer;
///     Popup_Message::Show({.Title = Texts::title_ShopPurchase, .Content = Texts::message_ShopPurchaseFailed});
///     if (co_await Popup_Message::Ask({.Title = Texts::title_Logout, .Content = Texts::message_Logout})) SignOut();
class Popup_Message final : public DialogPopup, public DialogView, public Answers<bool> {
public:
    static const engine::TypeOf<Popup_Message> type;
    /// Opens one. Throws when the build has no template for it.
    static Popup_Message& Show(const DialogDto& dialog) { return Open().Setup(dialog); }
    /// Opens one with both buttons; true when the player confirms.
    static engine::Task<bool> Ask(DialogDto question);

    Popup_Message& Setup(const DialogDto& dialog) override;
    /// Adds a scrolling box with a longer text, such as a change log. A blank text adds none.
    Popup_Message& WithDetails(const std::string& header, const std::string& text);
    /// Adds a tick box, which an action reads with OptionIsTicked.
    Popup_Message& WithOption(const std::string& label, bool ticked = false);
    bool OptionIsTicked() const;

    void OnCreate() override;
    using BasePopup::Close;
    void Close() override { BasePopup::Close(); }

private:
    static Popup_Message& Open();
    void HideExtras();

    engine::Ref<engine::Node> optionRoot;
    engine::Ref<engine::Node> detailsRoot;
    engine::Ref<engine::Toggle> optionToggle;
    engine::Ref<engine::Label> optionLabel;
    engine::Ref<engine::Label> detailsHeader;
    engine::Ref<engine::Label> detailsText;
    engine::Ref<engine::ScrollView> detailsScroll;
    engine::Ref<engine::LayoutElement> detailsBoxLayout;  // as high as the text, up to detailsMaxHeight
    float detailsMaxHeight = 340;
    float detailsVerticalPadding = 32;
    // The keys of the default button titles.
    std::string confirmLocalizedString;
    std::string cancelLocalizedString;
};

/// For the back key, where there is nothing left to go back to.
void AskToExitApp();

}  // namespace ui
