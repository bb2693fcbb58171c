/*
 * Shows lists of supporters and lets a player publish or discard a support package. The panel
 * awaits a yes-or-no result from SupporterManager, then reads the rows that the manager cached and
 * hands them to the list, which builds one row component after another. On the publishing side,
 * one popup gathers the typed texts into a SupporterRowData and passes it to the approval popup,
 * which previews it with the same row component before it is sent. Publishing and discarding share
 * one helper and differ in the visible flag.
 */
#include "supporter/older/older_supporter_screens.h"

#include "account/lookup/show_profile_requested.h"
#include "account/user/user_presenters.h"
#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/utility.h"
#include "supporter/banner/support_banner_view_manager.h"
#include "supporter/model/banner_texts.h"
#include "supporter/server/supporter_requesters.h"
#include "ui/home/home_board.h"
#include "ui/popups/error_event_presentation_handler.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/toasts/failure_text.h"
#include "ui/toasts/toasts.h"
#include "ui/util/number_text.h"
#include "ui/widgets/tab_selection_motion.h"

using namespace engine;
using foundation::Data;
using foundation::Popups;
using foundation::Raise;
using foundation::ServiceLocator;

namespace supporter {

using OlderRow = SupporterSingleRowController;
using OlderList = SupporterTabContentController;
using OlderPanel = Popup_SupporterPanel;
using PopupTexts = ui::MessagePopupTitleAndContentContainer;

// These tables can name private fields and methods because the initializer of a static data member
// has the access of its class. The strings are separate from the C++ identifiers, so renaming a
// member in C++ doesn't rename its entry here.
const TypeOf<SupporterSingleRowController> SupporterSingleRowController::type{
    "Features.Supporter.SupporterSingleRowController",
    {Field("timer", &OlderRow::timer), Field("motto", &OlderRow::motto), Field("typeText", &OlderRow::typeText),
     Field("socialLinks", &OlderRow::socialLinks), Operation("OnAvatarClick", &OlderRow::OnAvatarClick),
     Operation("OpenReportPopup", &OlderRow::OpenReportPopup)}};
const TypeOf<SupporterTabContentController> SupporterTabContentController::type{
    "Features.Supporter.SupporterTabContentController",
    {Field("supporterRowParent", &OlderList::supporterRowParent), Field("empty", &OlderList::empty),
     Field("contentHeader", &OlderList::contentHeader), Operation("OnThisPeriodClick", &OlderList::OnThisPeriodClick),
     Operation("ShowSupporterInformation", &OlderList::ShowSupporterInformation)}};
const TypeOf<SupporterTabVornView> SupporterTabVornView::type{
    "Features.AdvanceSupporter.SupporterTabVornView",
    {Field("supporterTypeName", &SupporterTabVornView::supporterTypeName),
     Field("background", &SupporterTabVornView::background)}};
const TypeOf<SupporterPanelController> SupporterPanelController::type{
    "Features.Supporter.SupporterPanelController",
    {Base<ui::BasePopup>(), Field("supporterTab", &SupporterPanelController::supporterTab),
     Field("supporterContent", &SupporterPanelController::supporterContent)}};
const TypeOf<Popup_SupporterDescription> Popup_SupporterDescription::type{
    "Features.Supporter.Popup_SupporterDescription",
    {Base<ui::BasePopup>(), Field("footerText", &Popup_SupporterDescription::footerText)}};
const TypeOf<Popup_SupporterPanel> Popup_SupporterPanel::type{
    "Features.Supporter.Popup_SupporterPanel",
    {Base<ui::BasePopup>(), Field("motto", &OlderPanel::motto), Field("telegramId", &OlderPanel::telegramId),
     Field("instagramId", &OlderPanel::instagramId), Field("rubikaId", &OlderPanel::rubikaId),
     Field("forbiddenInputs", &OlderPanel::forbiddenInputs),
     Operation("SetSupporterData", &OlderPanel::SetSupporterData), Operation("ClosePopup", &OlderPanel::ClosePopup)}};
const TypeOf<Popup_SupporterPanelApproval> Popup_SupporterPanelApproval::type{
    "Features.Supporter.Popup_SupporterPanelApproval",
    {Base<ui::BasePopup>(),
     Field("supporterSingleRowController", &Popup_SupporterPanelApproval::supporterSingleRowController),
     Operation("Post", &Popup_SupporterPanelApproval::Post)}};

namespace {

Task<bool> AskYesOrNo(const std::string& title, const std::string& question, ui::DialogKind kind) {
    return ui::Popup_Message::Ask({.Title = title,
                                   .Content = question,
                                   .Kind = kind,
                                   .ConfirmButtonTitle = Texts::Get("supporter.yes"),
                                   .CancelButtonTitle = Texts::Get("supporter.no"),
                                   .MustDisableBackgroundButton = true});
}

/// Tells the player when it fails.
Task<bool> PostSupporterData(SupporterRowData row, bool visible) {
    // The row is a by-value parameter, so this coroutine owns it while the reply is awaited, even
    // if the popup that started it has closed meanwhile.
    const bool isSent =
        co_await ServiceLocator::Find<SupporterManager>().PostSupporterPackageToServer(row.packageId, row, visible);
    if (!isSent) Raise(ui::CouldntGetDataFromServerEvent());
    co_return isSent;
}

// Builds a user from the row alone, so the row's name, theme, avatar and clan tag can be drawn
// without another request.
account::UserModel UserOfRow(const SupporterRowData& row) {
    using namespace account;
    UserModel user{.id = row.userId,
                   .profile = UserProfile{.name = row.name, .theme = row.profileTheme},
                   .cosmetic = UserCosmetic{.avatar = row.avatarId}};
    // Without clan data the tag stays unset. Only the role text "owner" gives the crown; another
    // role still gets a tag, with None on top.
    if (const auto& clan = row.ClanDigstedDto)
        user.tag =
            UserTag{.tagName = clan->TagName,
                    .tagCosmetic = {.top = clan->ClanUserRole == "owner" ? TagTopAsset::Crown : TagTopAsset::None}};
    return user;
}

}  // namespace

// One row

void SupporterSingleRowController::Setup(const SupporterRowData& row) {
    // The copy is kept for later taps: the avatar click needs the user id, and a report quotes the
    // id and the motto.
    supporterData_ = row;
    timer->SetText(utf8::PersianDigits(ParseTime(row.time)));
    // The key depends on server data: "reward" gives supporter.older.types.reward. A type without
    // a text, such as the empty one of a preview row, shows an empty label instead.
    const std::string typeKey = "supporter.older.types." + row.type;
    typeText->SetText(Texts::Has(typeKey) ? Texts::Get(typeKey) : "");
    motto->SetText(row.motto);
    account::UserPresenterBuilder::BuildPresentersForUserAttributes(GetNode(), UserOfRow(row));
    SetupLink(SocialMediaType::Instagram, row.instagramId);
    SetupLink(SocialMediaType::Telegram, row.telegramId);
    SetupLink(SocialMediaType::Rubika, row.rubikaId);
}

void SupporterSingleRowController::SetupLink(SocialMediaType network, const std::string& id) {
    // The enum value is the index, so the button list must follow the order of SocialMediaType;
    // at() throws if an entry is absent.
    Button& link = *socialLinks.at(std::size_t(network));
    link.GetNode().SetActive(!id.empty());
    // The lambda copies id, since the parameter is only a reference to the caller's string and the
    // click comes later.
    link.SetClick(this,
                  [network, id] { SocialMediaLinkOpener::OpenSocialMediaLink(network, BuildSocialLink(network, id)); });
}

// Turns an approval time into its age in words. An age of 1565 minutes gives 1565 / 1440 = 1 day,
// 1565 / 60 % 24 = 2 hours and 1565 % 60 = 5 minutes. Text that can't be parsed gives an empty
// string.
std::string SupporterSingleRowController::ParseTime(const std::string& time) {
    const auto then = foundation::ParseDateTime(time);
    if (!then) return "";
    // A time ahead of this device's clock would give a negative age; it counts as zero and reads
    // as 0 minutes.
    const auto age = std::max(foundation::Utility::GetDateTimeUtc() - *then, foundation::TimeSpan(0));
    const std::int64_t total = age / std::chrono::minutes(1);
    const std::int64_t days = total / (24 * 60), hours = total / 60 % 24, minutes = total % 60;
    const std::string d = std::to_string(days), h = std::to_string(hours), m = std::to_string(minutes);
    if (days == 0 && hours == 0) return Texts::Get("supporter.older.minutes", {m});
    if (days == 0) return Texts::Get("supporter.older.hours_minutes", {h, m});
    // Needs minutes above zero, so exactly two days (2880 minutes) falls through to the last form
    // with 2, 0 and 0.
    if (hours == 0 && minutes > 0) return Texts::Get("supporter.older.days_minutes", {d, m});
    return Texts::Get("supporter.older.days_hours_minutes", {d, h, m});
}

bool SupporterSingleRowController::IsOwnRow() const {
    // The stored id is text, so the number is converted for the comparison rather than the text
    // parsed.
    return std::to_string(supporterData_.userId) == Data<foundation::ID>();
}

void SupporterSingleRowController::OnAvatarClick() {
    // The tap check stands first, so it also runs for a tap on the player's own row, which then
    // does nothing.
    if (!taps_.IsAllowedToClickAgain() || IsOwnRow()) return;
    // kOwnRow is a marker in place of a real user id, so it must not go into a profile request;
    // the home board opens the own profile instead.
    if (supporterData_.userId == account::LeaderboardRowData::kOwnRow)
        ServiceLocator::Find<ui::HomeBoard>().openOwnProfile({});
    else
        Raise(account::ShowProfileRequested(supporterData_.userId), this);
}

Task<> SupporterSingleRowController::Report() {
    if (IsOwnRow()) co_return;
    if (!co_await AskYesOrNo(PopupTexts::title_supporterReport, PopupTexts::message_supporterReport,
                             ui::DialogKind::Question))
        co_return;
    // The report is free text that carries both the user id and the motto, so it still shows the
    // reported words if the motto changes later.
    const net::RawReply reply = co_await SupportReportRequester::RequestToReport(
        fmt::format("supporter {}: {}", supporterData_.userId, supporterData_.motto));
    if (!reply.success) co_return ui::ToastFailure(reply);
    if (!reply.isLate) ui::Toast(ui::ToastKey::ReportWillBeReviewed);
}

// The list

void SupporterTabContentController::Setup(Callback<void()> getSupporterDataAction) {
    getSupporterDataAction_ = std::move(getSupporterDataAction);
    contentHeader->SetKey("supporter.page.title", {ui::NumberText(Data<foundation::SupporterApprovedTimeLimit>())});
}

void SupporterTabContentController::InstantiateSupporterRows(std::vector<SupporterRowData> rows) {
    // Stops a run of AddRows that is still adding. Otherwise its remaining old rows would land
    // among the new ones after the children are destroyed.
    adding_.End();
    supporterRowParent->DestroyChildren();
    // Has to be read before the next line moves the rows away.
    empty->SetActive(rows.empty());
    AddRows(std::move(rows)).StopWith(adding_);
}

// Takes the rows by value because the coroutine pauses between them and must own them until the
// last one is built.
Task<> SupporterTabContentController::AddRows(std::vector<SupporterRowData> rows) {
    constexpr double kSecondsBetweenRows = 0.1;
    for (auto& row : rows) {
        // The wait comes before each row, the first included, so 10 rows take about one second to
        // appear.
        co_await Seconds(kSecondsBetweenRows);
        Templates::Build<SupporterSingleRowController>(*supporterRowParent).Setup(row);
    }
}

void SupporterTabContentController::ShowSupporterInformation() {
    if (auto* popup = Popups().OpenPopup<Popup_SupporterDescription>())
        popup->Setup(Data<foundation::SupporterApprovedTimeLimit>());
}

void SupporterTabVornView::Show(bool isSelected) {
    background->style = isSelected ? "tab" : "well";
    supporterTypeName->color = Color::Hex(isSelected ? 0xF4B819 : 0xBBA771);
    ui::TabSelectionMotion::Show(this, isSelected, ui::TabGrowth::FromBottom);
}

// Remembers the player, so that the reload action can repeat the same query. No value means the
// list of all supporters.
void SupporterPanelController::Setup(std::optional<int> playerId) {
    playerId_ = playerId;
    GetSupporterData().Forget();
}

Task<> SupporterPanelController::GetSupporterData() {
    supporterTab->EnableTab();
    // Set before the request, so the header and the reload action are in place even if the request
    // fails. The action calls Setup again with the remembered player.
    supporterContent->Setup({this, [this] { Setup(playerId_); }});
    auto& manager = ServiceLocator::Find<SupporterManager>();
    // The parentheses matter: co_await binds tighter than ?:, so without them it would apply to
    // playerId_ alone. On failure the list keeps the rows it had.
    if (!co_await (playerId_ ? manager.GetSpecificSupporterRowDataFromServer(*playerId_)
                             : manager.GetSupportersRowDataFromServer()))
        co_return Raise(ui::CouldntGetDataFromServerEvent(), this);
    // Must read the cache that belongs to the request above, so both choices test playerId_ the
    // same way.
    const SupporterResponse& shown =
        playerId_ ? manager.GetSpecificSupporterShownRowData() : manager.GetSupportersShownRowData();
    // The parameter is by value, so the list gets its own copy and the manager's cache keeps its
    // rows.
    supporterContent->InstantiateSupporterRows(shown.supporterRowDatas);
}

void Popup_SupporterDescription::Setup(int supporterApprovedTimeLimit) {
    footerText->SetKey("supporter.older.description", {ui::NumberText(supporterApprovedTimeLimit)});
}

// Publishing

bool Popup_SupporterPanel::HasForbiddenInput() const {
    for (auto& forbidden : forbiddenInputs)
        for (auto& field : {telegramId, rubikaId, instagramId})
            if (Lower(field->Text()).find(forbidden) != std::string::npos) return true;
    return false;
}

void Popup_SupporterPanel::SetSupporterData() {
    if (HasForbiddenInput()) return ui::Toast(ui::ToastKey::SupporterIdFormatHint);
    // Builds the whole row anew, so edits made after a closed approval popup are picked up.
    // packageId is read from the old value before the assignment and must be carried over, because
    // the post request puts it in its path.
    supporterData_ = {.name = Data<foundation::ProfileName>(),
                      .avatarId = Data<foundation::AvatarID>(),
                      .userId = ParseId(Data<foundation::ID>()).value_or(0),
                      .packageId = supporterData_.packageId,
                      .motto = motto->Text(),
                      .time = foundation::FormatDateTime(foundation::Utility::GetDateTimeUtc()),
                      .telegramId = telegramId->Text(),
                      .instagramId = instagramId->Text(),
                      .rubikaId = rubikaId->Text()};
    if (auto* approval = Popups().OpenPopup<Popup_SupporterPanelApproval>()) approval->Setup(supporterData_);
}

Task<> Popup_SupporterPanel::AskToDiscard() {
    if (!co_await AskYesOrNo(PopupTexts::title_supporterDiscad, PopupTexts::message_supporterDiscard,
                             ui::DialogKind::Deletion))
        co_return;
    // The popup closes without waiting for the server. The post below works on its own copy of the
    // row, and a failure is reported by an event rather than in this popup.
    Close({}, kCloseDelay);
    PostSupporterData(supporterData_, /*visible=*/false).Forget();
}

void Popup_SupporterPanelApproval::Setup(const SupporterRowData& row) {
    // The same row is kept for sending and shown as the preview, so what the player approves is
    // what Publish sends.
    supporterData_ = row;
    supporterSingleRowController->Setup(row);
}

Task<> Popup_SupporterPanelApproval::Publish() {
    // After a failure the popup stays open with its row unchanged, so Post can be tried again.
    if (!co_await PostSupporterData(supporterData_, /*visible=*/true)) co_return;
    ui::Toast(ui::ToastKey::SupporterUnderReview);
    Popups().CloseAllClosablePopup();
}

}  // namespace supporter
