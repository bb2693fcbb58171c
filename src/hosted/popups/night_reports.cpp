#include "hosted/popups/night_reports.h"

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "foundation/util/utility.h"
#include "hosted/screen/widgets.h"
#include "match/core/texts/seat_number.h"

namespace hosted {

using namespace engine;
using NightLog = Popup_NightEventsLog;

namespace {

std::string SeatNumberList(const SeatIds& seats) {
    std::vector<std::string> numbers;
    std::ranges::transform(seats, std::back_inserter(numbers), match::SeatNumber);
    return Join(numbers, Texts::Get("hosted_commands.and"));
}

}  // namespace

const TypeOf<Popup_NightEventsLog> Popup_NightEventsLog::type{
    "Features.Hosted.Popup_NightEventsLog",
    {Base<MatchPopup>(), Field("lastNightKilledPlayers", &NightLog::lastNightKilledPlayers),
     Field("SilencePlayer", &NightLog::SilencePlayer), Field("DieHardInquired", &NightLog::DieHardInquired),
     Field("OfflineDeadText", &NightLog::OfflineDeadText), Field("buttons", &NightLog::buttons),
     Operation("ShowInquiry", &NightLog::ShowInquiry)}};
const TypeOf<Popup_DiehardInquiry> Popup_DiehardInquiry::type{
    "Features.Hosted.Popup_DiehardInquiry",
    {Base<MatchPopup>(), Field("vavuzSide", &Popup_DiehardInquiry::vavuzSide),
     Field("citySide", &Popup_DiehardInquiry::citySide),
     Field("insidePanelObject", &Popup_DiehardInquiry::insidePanelObject),
     Field("notInquiried", &Popup_DiehardInquiry::notInquiried),
     Field("lastInquiryDayCounter", &Popup_DiehardInquiry::lastInquiryDayCounter)}};
const TypeOf<Popup_GuessRoleResult> Popup_GuessRoleResult::type{
    "Features.Hosted.Popup_GuessRoleResult",
    {Base<MatchPopup>(), Field("portrait", &Popup_GuessRoleResult::portrait),
     Field("title", &Popup_GuessRoleResult::title), Field("text", &Popup_GuessRoleResult::text),
     Field("roleName", &Popup_GuessRoleResult::roleName), Field("picture", &Popup_GuessRoleResult::picture)}};

void Popup_NightEventsLog::Setup(const std::vector<RoleList>& roles, const SeatIds& lastNightKilledIds, int silencedId,
                                 bool hasDieHardInquired, const SeatIds& deadOfflines,
                                 Callback<void()> onDiehardInquiry) {
    constexpr double kShownSeconds = 7;
    lastNightKilledPlayers->SetText(
        PopupsStaticTexts::Get(lastNightKilledIds.empty() ? "NightLog_NobodyWasExecuted" : "NightLog_PlayerWasExecuted",
                               SeatNumberList(lastNightKilledIds)));
    SilencePlayer->SetText(
        PopupsStaticTexts::Get(silencedId == kNobody ? "NightLog_NobodyWasSilenced" : "NightLog_PlayerWasSilenced",
                               match::SeatNumber(silencedId)));
    DieHardInquired->SetText(PopupsStaticTexts::Get(hasDieHardInquired ? "NightLog_DieHardRequestedInquiry"
                                                                       : "NightLog_DieHardDidntRequestInquiry"));
    OfflineDeadText->SetText(
        PopupsStaticTexts::Get("NightLog_PlayerWasExecutedBecauseOfBeingOffline", SeatNumberList(deadOfflines)));
    OfflineDeadText->GetNode().Parent()->SetActive(!deadOfflines.empty());
    SilencePlayer->GetNode().Parent()->SetActive(Contains(roles, RoleList::Psychiatrist));
    DieHardInquired->GetNode().Parent()->SetActive(Contains(roles, RoleList::DieHard));
    buttons->SetActive(hasDieHardInquired);
    if (hasDieHardInquired) showDiehardInquiry_ = std::move(onDiehardInquiry);
    CloseAfter(kShownSeconds, {this, &Popup_NightEventsLog::ShowInquiry});
}

void Popup_DiehardInquiry::Setup(const std::vector<RoleList>& roles, int lastInquiryDay) {
    const bool hasInquired = !roles.empty() && lastInquiryDay != 0;
    insidePanelObject->SetActive(hasInquired);
    lastInquiryDayCounter->GetNode().SetActive(hasInquired);
    notInquiried->SetActive(!hasInquired);
    if (!hasInquired) return;
    lastInquiryDayCounter->SetText(PopupsStaticTexts::Get("LastInquiryText", ui::NumberText(lastInquiryDay)));
    int index = 0;
    for (RoleList role : foundation::Utility::Shuffle(roles)) {
        if (ToRoleType(role) == match::RoleType::None) continue;
        Node& side = IsVavuz(role) ? *vavuzSide : *citySide;
        side.At("Nobody").SetActive(false);
        auto& row = Templates::Build<RoleInquiryPresnter>(side);
        row.Setup(role);
        row.Show(index++);
    }
}

void Popup_GuessRoleResult::Setup(bool isSuccess, const PlayerData& playerData, RoleList role, bool isMyGuess) {
    constexpr double kShownSeconds = 5;
    ShowPlayer(*portrait, &playerData);
    roleName->SetText(PresenterUtility::TranslateRoleToPersian(role));
    roleName->GetNode().SetActive(true);
    Show(isSuccess, std::string(isSuccess ? "GuessRoleSuccessBy" : "GuessRoleFailBy") + (isMyGuess ? "You" : "Others"),
         kShownSeconds);
}

void Popup_GuessRoleResult::Setup(bool isSuccess) {
    constexpr double kShownSeconds = 3;
    title->SetKey("hosted_popups.inquiry.title");
    portrait->GetNode().Parent()->SetActive(false);
    Show(isSuccess, isSuccess ? "InquiryWasPositive" : "InquiryWasNegative", kShownSeconds);
}

void Popup_GuessRoleResult::Show(bool isSuccess, const std::string& textName, double seconds) {
    text->SetText(PopupsStaticTexts::Get(textName));
    picture->sprite = Sprite::Named(isSuccess ? "hand_like" : "hand_dislike");
    CloseAfter(seconds);
}

}  // namespace hosted
