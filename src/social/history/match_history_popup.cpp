/*
 * Fetches the player's recent matches and shows them in a popup, one row each. Open sends the
 * request and opens the popup only once an answer has come; Read turns the answer into matches
 * seen from the player's seat, and Setup builds a row for each, which Execute fills. Times are
 * kept as parsed and become local only when their text is made.
 */
#include "social/history/match_history_popup.h"

#include "assets/avatars/avatar_image.h"
#include "engine/device/texts.h"
#include "engine/kernel/clock.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "engine/kernel/utf8.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/util/log.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/util/number_text.h"

using namespace engine;
using foundation::DateTime;

namespace social {
namespace {

// A time that is missing or can't be parsed becomes the present moment, so the match is still
// listed.
DateTime TimeOrNow(const Json& match, const char* key) {
    return foundation::ParseDateTime(match.Get(key, "")).value_or(DateTime(foundation::TimeSpan(UnixMillis())));
}

/// The minute, then the hour: a line that runs from right to left shows them as a clock does.
std::vector<std::string> MinuteAndHour(DateTime time) {
    const DateTime local = foundation::ToLocal(time);
    // Subtracting the start of the day leaves the time since midnight, which is why the conversion
    // to local time comes first. 21:05 gives 5 minutes and 21 hours, returned in that order.
    const std::chrono::hh_mm_ss clock(local - std::chrono::floor<std::chrono::days>(local));
    // The zero put in front is a Persian digit, so 5 becomes "۰۵".
    const auto twoDigits = [](std::int64_t number) { return (number < 10 ? "۰" : "") + ui::NumberText(number); };
    return {twoDigits(clock.minutes().count()), twoDigits(clock.hours().count())};
}

std::string SolarDateText(DateTime time) {
    // Made local before the calendar conversion, since a match near midnight may fall on another
    // day there.
    const auto [year, month, day] = foundation::ToSolarDate(foundation::ToLocal(time));
    return utf8::PersianDigits(fmt::format("{}/{}/{}", year, month, day));
}

const char* PictureOfRole(RoleList role) {
    using enum RoleList;
    switch (role) {
    case Mayor: return "role_mayor";
    case NormalVavuz:
    case TempVavuz:
    case Joker: return "role_vavuz";
    case DrLecter: return "role_lecter";
    case Godfather: return "role_godfather";
    case DieHard: return "role_diehard";
    case NormalCitizen:
    case Seller: return "role_citizen";
    case Doctor: return "role_doctor";
    case Detective: return "role_detective";
    case Professional: return "role_professional";
    case Psychiatrist: return "role_psychiatrist";
    case God: return "role_game_master";
    // Also catches RoleList::Default, which ParseRole returns for a name it doesn't know.
    default: return "question";
    }
}

}  // namespace

RoleList ParseRole(const std::string& name) {
    // These three names differ from the enumerators' and must match exactly. Any other name is
    // compared with the enumerators regardless of case, so "doctor" gives Doctor; an empty or
    // unknown one gives Default.
    if (name == "SimpleCity") return RoleList::NormalCitizen;
    if (name == "SimpleVavuz") return RoleList::NormalVavuz;
    if (name == "Lecter") return RoleList::DrLecter;
    for (const RoleList role : EnumAll<RoleList>())
        if (EqualsIgnoringCase(name, EnumName(role))) return role;
    return RoleList::Default;
}

MatchHistoryResponseData MatchHistoryResponseData::Read(const Json& response, const std::string& myUuid) {
    MatchHistoryResponseData history;
    // An answer that isn't a list counts as an empty history, not as a failure.
    if (!response.IsList()) return history;
    for (const Json& entry : response.Items()) {
        const Json& result = entry["result"];
        if (!result["players"].Has(myUuid)) continue;
        // The try is inside the loop, so a malformed entry costs only itself. The match is added
        // last, after all that may throw.
        try {
            auto match = FromJson<MatchHistoryResponse>(result["players"][myUuid]);
            // The times belong to the match and not to the player's seat, so they are filled in
            // separately.
            match.startTime = TimeOrNow(result["match"], "start_time");
            match.endTime = TimeOrNow(result["match"], "end_time");
            history.matchHistories.push_back(match);
        } catch (const JsonError& error) {
            foundation::LogWarning("[MatchHistory] skipped malformed entry: {}", error.what());
        }
    }
    return history;
}

using HistoryRow = SetHistoryItemsData;

const TypeOf<SetHistoryItemsData> SetHistoryItemsData::type{
    "Features.MatchHistory.SetHistoryItemsData",
    {Field("startTime", &HistoryRow::startTime), Field("endTime", &HistoryRow::endTime), Field("cup", &HistoryRow::cup),
     Field("coin", &HistoryRow::coin), Field("role", &HistoryRow::role), Field("Date", &HistoryRow::Date),
     Field("avatar", &HistoryRow::avatar), Field("roleIcon", &HistoryRow::roleIcon), Field("Won", &HistoryRow::Won),
     Field("Lose", &HistoryRow::Lose)}};

void SetHistoryItemsData::Execute(const MatchHistoryResponse& match) {
    startTime->SetKey("history.start", MinuteAndHour(match.startTime));
    endTime->SetKey("history.end", MinuteAndHour(match.endTime));
    Date->SetText(SolarDateText(match.startTime));
    // The left-to-right mark keeps the sign to the left of the number in right-to-left text. As
    // the sign is written by hand, the number is made positive: -25 shows "−" and 25, and 0 gets a
    // plus.
    cup->SetText((match.cup < 0 ? "\u200E−" : "\u200E+") + ui::NumberText(std::abs(match.cup)));
    coin->SetText("\u200E+" + ui::NumberText(match.coin));
    // The God role neither wins nor loses, so both marks are hidden for it.
    const bool played = match.role != RoleList::God;
    Won->SetActive(played && match.won);
    Lose->SetActive(played && !match.won);
    // The text key is built from the enumerator's name, as in "history.roles.Doctor", so renaming
    // an enumerator also changes its key.
    role->SetKey("history.roles." + EnumName(match.role));
    roleIcon->sprite = Sprite::Named(PictureOfRole(match.role));
    assets::AvatarImage::SetAvatarIcon(*avatar, std::to_string(match.avatar));
}

const TypeOf<MatchHistoryPopup> MatchHistoryPopup::type{
    "Features.MatchHistory.MatchHistoryPopup", {Base<ui::BasePopup>(), Field("list", &MatchHistoryPopup::list)}};

Task<> MatchHistoryPopup::Open() {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    const ui::Loading loading(Texts::Get("busy.history"));
    auto response = co_await MatchHistoryRequest(kShownMatches).Send();
    // The request has its own error handling switched off, so this message is the one for a
    // failure. Confirming it starts Open from the beginning.
    if (!response)
        ui::Popup_Message::Show({.Title = PopupTexts::title_DataError,
                                 .Content = PopupTexts::message_DataError,
                                 .Kind = ui::DialogKind::Error,
                                 .ConfirmButtonTitle = PopupTexts::confirmButtonTitle_DataError,
                                 .ConfirmButtonAction = [] { Open().Forget(); },
                                 .CancelButtonAction = [] {}});
    else if (auto* popup = foundation::Popups().OpenPopup<MatchHistoryPopup>())
        popup->Setup(MatchHistoryResponseData::Read(*response, foundation::Data<foundation::UUID>()));
}

// Adds rows without removing earlier ones, so it should run once for each opened popup.
void MatchHistoryPopup::Setup(const MatchHistoryResponseData& history) {
    list->SetState(history.matchHistories.empty() ? ui::ListState::Empty : ui::ListState::Rows);
    for (const MatchHistoryResponse& match : history.matchHistories)
        Templates::Build<SetHistoryItemsData>(list->Content()).Execute(match);
}

}  // namespace social
