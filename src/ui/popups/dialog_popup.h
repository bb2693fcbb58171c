#pragma once
#include "engine/view/graphics.h"
#include "ui/popups/base_popup.h"
#include "ui/popups/help_points.h"

namespace ui {

/// Stands for the title that a popup gives that button by default.
inline constexpr const char* kDefaultButtonTitle = "!#";

/// What a dialog is about, which its picture shows.
enum class DialogKind { Notice, Question, Error, Connection, Coins, Gems, Leaving, Deletion, GoodNews };
engine::Sprite PictureOf(DialogKind kind);
enum class DialogAnswer { Neither, Confirm, Cancel };

/// What a dialog says, and what its buttons do. A button is there if it has an action; without any, the player can only
/// close the popup. An action runs before the popup closes.
struct DialogDto {
    std::string Title;
    std::string Content;
    std::optional<DialogKind> Kind;      // without one, two answers make it a question
    std::optional<DialogAnswer> Leaves;  // or gives something up; in the kinds Leaving and Deletion, Confirm by default
    std::string ConfirmButtonTitle = kDefaultButtonTitle;
    std::string CancelButtonTitle = kDefaultButtonTitle;
    engine::Callback<void()> ConfirmButtonAction;
    engine::Callback<void()> CancelButtonAction;
    engine::Callback<void()> OnSetupAction;    // runs before the dialog is filled
    bool MustDisableBackgroundButton = false;  // no tap beside the popup closes it
};

/// For code that opens a dialog without knowing which popup it is.
struct DialogView {
    virtual ~DialogView() = default;
    virtual DialogView& Setup(const DialogDto& dialog) = 0;
    virtual void Close() = 0;
};

/// What the popups with a title, a text and one or two buttons share.
class DialogPopup : public BasePopup {
public:
    static const engine::TypeOf<DialogPopup> type;
    void OnCreate() override;
    const std::string& Title() const { return title->Text(); }
    /// Lays out the text as rows (see help_points.h).
    void ShowPoints(const std::vector<std::string>& pictures) { ShowHelpPoints(*Content, pictures); }

protected:
    void Fill(const DialogDto& dialog, const std::string& defaultConfirmTitle, const std::string& defaultCancelTitle);

    engine::Ref<engine::Label> title;
    engine::Ref<engine::Label> Content;
    engine::Ref<engine::Label> confirmButtonTitle;
    engine::Ref<engine::Label> cancelButtonTitle;
    engine::Ref<engine::Image> picture;
    engine::Ref<engine::Button> confirm;
    engine::Ref<engine::Button> cancel;
    engine::Ref<engine::Button> xButton;

private:
    void RemoveHeader();
    void ArrangeAnswers(const DialogDto& dialog);
    void RunAndClose(const engine::Callback<void()>& action);
    engine::Callback<void()> confirmButtonAction;
    engine::Callback<void()> cancelButtonAction;
};

}  // namespace ui
