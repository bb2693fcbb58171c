/*
 * Declares two chains of screens that pass SupporterRowData along. In the first, a panel popup
 * owns the query and drives a tab and a list, and the list fills itself with row components. In
 * the second, the publishing popup builds a row and hands it to an approval popup that reuses the
 * row component as a preview. The Setup methods supply the data that later clicks rely on, so they
 * come first after a screen is built or opened.
 */
#pragma once
#include "supporter/model/support_banner_model.h"
#include "supporter/older/supporter_manager.h"
#include "ui/popups/base_popup.h"
#include "ui/rtl/rtl_input_field.h"
#include "ui/util/tap_pause.h"

/// The screens of the older supporter service. Only the development console opens them.
namespace supporter {

class SupporterSingleRowController final : public engine::Component {
public:
    static const engine::TypeOf<SupporterSingleRowController> type;
    void Setup(const SupporterRowData& row);
    static std::string ParseTime(const std::string& time);

private:
    void SetupLink(SocialMediaType network, const std::string& id);
    void OnAvatarClick();
    // Click entry points like this one are plain void functions: they start the coroutine and let
    // it run on unawaited.
    void OpenReportPopup() { Report().Forget(); }
    engine::Task<> Report();
    bool IsOwnRow() const;

    engine::Ref<engine::Label> timer, motto, typeText;
    std::vector<engine::Ref<engine::Button>> socialLinks;  // by SocialMediaType
    SupporterRowData supporterData_;
    ui::TapPause taps_;
};

class SupporterTabContentController final : public engine::Component {
public:
    static const engine::TypeOf<SupporterTabContentController> type;
    void Setup(engine::Callback<void()> getSupporterDataAction);
    /// Takes the place of the rows so far, one row after the other.
    void InstantiateSupporterRows(std::vector<SupporterRowData> rows);

private:
    engine::Task<> AddRows(std::vector<SupporterRowData> rows);
    // Calls the stored action without a check, so Setup must have run before the header can be
    // clicked.
    void OnThisPeriodClick() { getSupporterDataAction_(); }
    void ShowSupporterInformation();

    engine::Ref<engine::Node> supporterRowParent, empty;
    engine::Ref<engine::Label> contentHeader;
    engine::Callback<void()> getSupporterDataAction_;
    // Covers the run of AddRows in progress; ending it cancels the rows still to come.
    engine::Lifetime adding_{this};
};

class SupporterTabVornView final : public engine::Component {
public:
    static const engine::TypeOf<SupporterTabVornView> type;
    void EnableTab() { Show(true); }
    void DisableTab() { Show(false); }

private:
    void Show(bool isSelected);
    engine::Ref<engine::Label> supporterTypeName;
    engine::Ref<engine::Panel> background;
};

/// The tab and its list, in a popup.
class SupporterPanelController final : public ui::BasePopup {
public:
    static const engine::TypeOf<SupporterPanelController> type;
    /// Lists all supporters, or one player's supports.
    void Setup(std::optional<int> playerId = {});

private:
    engine::Task<> GetSupporterData();
    engine::Ref<SupporterTabVornView> supporterTab;
    engine::Ref<SupporterTabContentController> supporterContent;
    // Empty for all supporters. Kept so that a reload asks for the same list.
    std::optional<int> playerId_;
};

class Popup_SupporterDescription final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_SupporterDescription> type;
    void Setup(int supporterApprovedTimeLimit);

private:
    engine::Ref<engine::Label> footerText;
};

class Popup_SupporterPanel final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_SupporterPanel> type;
    // Needed before publishing or discarding, because the id chooses the package in the request;
    // until then it is 0.
    void Setup(int packageId) { supporterData_.packageId = packageId; }

private:
    void SetSupporterData();
    bool HasForbiddenInput() const;
    void ClosePopup() { AskToDiscard().Forget(); }
    engine::Task<> AskToDiscard();

    engine::Ref<ui::FixedCustomRTLInputField> motto, telegramId, instagramId, rubikaId;
    // Compared with lowercased input, so the entries need to be in lower case and not empty.
    std::vector<std::string> forbiddenInputs;
    // Holds the typed texts only as of the last SetSupporterData; before that, just the package id
    // is set.
    SupporterRowData supporterData_;
};

class Popup_SupporterPanelApproval final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_SupporterPanelApproval> type;
    void Setup(const SupporterRowData& row);

private:
    void Post() { Publish().Forget(); }
    engine::Task<> Publish();
    engine::Ref<SupporterSingleRowController> supporterSingleRowController;
    SupporterRowData supporterData_;
};

}  // namespace supporter
