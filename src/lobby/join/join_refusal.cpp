/*
 * Turns a refused or lost answer from the server into a popup for the player. ShowJoinRefusal
 * takes the code of the reply, or else the one in its body, compares it with the known reasons and
 * reports whether it showed anything. ShowSearchRefusal builds on it and covers the rest, so a
 * searching player is told something in either case. The details of a block go through the shared
 * data first, and its text is then made from there.
 */
#include "lobby/join/join_refusal.h"

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/utf8.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/util/utility.h"
#include "lobby/join/can_join_data.h"
#include "net/http/refusal.h"
#include "shop/payment/service/payment_system.h"
#include "ui/navigation/navigation_events.h"
#include "ui/popups/maintenance_popup.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/toasts/failure_text.h"

namespace lobby {

using engine::Json;
using engine::Texts;
using namespace foundation;
using PopupTexts = ui::MessagePopupTitleAndContentContainer;

namespace {

// Open popups are closed before the new one is shown; the other way round, this one could be
// closed with them.
void ShowNotEnoughCoins() {
    shop::payment::RefreshWallet();  // they may have been spent on another device
    Popups().CloseAllClosablePopup();
    SetData<NotEnoughCreditPopupShowed>(true);
    Raise(analytics::NotEnoughCredit("coin"));
    ui::Popup_Message::Show({.Title = PopupTexts::title_notEnoughCredits,
                             .Content = PopupTexts::message_notEnoughCredits,
                             .Kind = ui::DialogKind::Coins,
                             .ConfirmButtonTitle = PopupTexts::title_notEnoughCreditsConfirmButtontitle,
                             .ConfirmButtonAction = [] { Raise(ui::GoToShopEvent::ForCurrency("coin")); },
                             .CancelButtonAction = [] {}});
}

/// Without a time where the server names no end, or one that has just passed.
std::string TextOfBlock(bool isForMasters) {
    const int end = isForMasters ? Data<GodUnBlockTime>() : Data<UnBlockTime>();
    const std::string reason = isForMasters ? Data<GodBlockReason>() : Data<BlockReason>();
    if (Utility::GetRemainedTime(end) <= 0)
        return Texts::Get(isForMasters ? "matchmaking.blocked_as_master" : "matchmaking.blocked", {reason});
    std::string left = engine::Trimmed(engine::utf8::PersianDigits(GetRemainingBlockTime(end)));
    // The rest of the time can come out blank although the end still lies ahead, and the sentence
    // needs something in its place.
    if (left.empty()) left = Texts::Get("matchmaking.blocked_moment");
    const auto text = isForMasters ? PopupTexts::message_YouAreBlockedAsAGod : PopupTexts::message_YouAreBlocked;
    return Texts::Get(text.Key(), {left, reason});
}

/// A block as game master counts for who wants to be one, and where the refusal names no other.
void ShowBlock(const Json& refusal, bool asGameMaster) {
    // Has to come first: the test of UnBlockTime below and TextOfBlock read the shared data, not
    // this refusal.
    StoreBlock(refusal);
    // With a block as game master and UnBlockTime at 0, anyone gets the game master's text. With
    // UnBlockTime set as well, only somebody who asks as game master gets it, and others read
    // about their ordinary block.
    const bool isForMasters =
        refusal["god_block_info"].Get("is_blocked", false) && (asGameMaster || !Data<UnBlockTime>());
    ui::Popup_Message::Show({.Title = PopupTexts::title_YouAreBlocked,
                             .Content = engine::Trimmed(TextOfBlock(isForMasters)),
                             .Kind = ui::DialogKind::Error});
}

void ShowTrouble(const net::RawReply& reply) {
    const ui::TroubleText trouble = ui::TroubleOf(reply);
    ui::Popup_Message::Show({.Title = trouble.title, .Content = trouble.text, .Kind = ui::DialogKind::Connection});
}

}  // namespace

bool ShowJoinRefusal(const net::RawReply& reply, bool asGameMaster) {
    // A body that isn't JSON becomes an empty document, so the lookup of the code below yields ""
    // instead of failing.
    const Json body = Json::TryParse(reply.text).value_or(Json());
    const std::string code = reply.code.empty() ? body.Get("code", "") : reply.code;
    // The codes are compared exactly, including case. Each branch shows its own popup; an unknown
    // or empty code shows nothing and leaves the answer to the caller.
    if (code == "not_enough_credits")
        ShowNotEnoughCoins();
    else if (code == "you_are_blocked")
        ShowBlock(body, asGameMaster);
    else if (code == "not_enough_cups")
        ui::Popup_Message::Show(
            {.Title = Texts::Get("matchmaking.few_cups.title"), .Content = Texts::Get("matchmaking.few_cups.refused")});
    else if (code == "server_not_available")
        ShowServerNotAvailable();
    else if (code == "maintenance_mode")
        ui::MaintenancePopup::Show(reply.detail);
    else if (code == "ALREADY_IN_GAME")
        ui::Popup_Message::Show(
            {.Title = PopupTexts::title_AlreadyInGame, .Content = PopupTexts::message_AlreadyInGame});
    else
        return false;
    return true;
}

void ShowSearchRefusal(const net::RawReply& reply) {
    // The order matters: known reasons have their own texts, then answers without a reason are
    // told as connection trouble, and only a reasoned refusal gets as far as the server's own
    // detail.
    if (ShowJoinRefusal(reply, SearchesAsGameMaster())) return;
    if (!net::IsReasonedRefusal(reply)) return ShowTrouble(reply);
    ui::Popup_Message::Show(
        {.Title = PopupTexts::title_MatchNotAllowedToPlay,
         .Content = reply.detail.empty() ? std::string(PopupTexts::message_MatchNotAllowedToPlay) : reply.detail,
         .Kind = ui::DialogKind::Error});
}

void ShowServerNotAvailable() {
    // A reply with nothing but this status is made up here, so that the player reads the same text
    // as after a real 503.
    constexpr int kUnavailable = 503;
    ShowTrouble({.status = kUnavailable});
}

void ShowSearchWasLeft() {
    ui::Popup_Message::Show(
        {.Title = Texts::Get("matchmaking.looked_away.title"), .Content = Texts::Get("matchmaking.looked_away.text")});
}

// Both are needed: a game master who searches for a type without the "_god" ending counts as an
// ordinary player.
bool SearchesAsGameMaster() { return Data<AmIGod>() && Data<DesiredMatchTypeName>().ends_with("_god"); }

}  // namespace lobby
