/*
 * Describes an event as the server sends it, split into one record for each screen that shows a
 * part of it. Some parts are read through the element's own field list, while the match type, the
 * entry cost, the state and the main and introduction page data are filled in by AfterRead. The
 * extractors turn match types and results into records that other features share.
 */
#pragma once
#include "account/ranking/leaderboard_single_row_controller.h"
#include "seasons/liveops/match_type_data.h"

namespace seasons {

// The server's number is cast to this enum, so the order is part of the format: 0, 1 and 2.
enum class LiveOpsState { Upcoming, Active, Finished };

// Read from the whole event, not from its "config", which is why two of the paths begin with
// "config.".
struct LiveOpsMainPageData {
    std::string sortingKey, bannerLink, ticketBtnText;
    int leaderboardId = 0;
    FIELDS(kLenient, (sortingKey, "leaderboard_sorting_key"), (leaderboardId, "leaderboard_id"),
           (bannerLink, "config.main_page_banner_url"), (ticketBtnText, "config.show_tickets_button_label"))
};

struct LiveOpsIntroData {
    std::string bannerLink, description;
    FIELDS(kLenient, (bannerLink, "introduction_image_url"), (description, "introduction_text"))
};

// Read from the event's "config" object, so the names here carry no prefix.
struct TicketsPopupData {
    std::string title, linkUrl, bannerLinkUrl, icon, linkText, introText;
    FIELDS((title, "tickets_page_title"), (linkUrl, "tickets_page_footer_url"),
           (bannerLinkUrl, "tickets_page_banner_url"), (icon, "tickets_page_footer_icon"),
           (linkText, "tickets_page_footer_text"), (introText, "ticket_introduction"))
};

/// One option of the multiplier popup.
struct LiveOpsCoefficientsData {
    // The cost is a factor, not an amount: the multiplier popup multiplies it by the match type's
    // entry cost. In the same way `reward` and `specialCurrency` scale the winner package's coins
    // and stars.
    int id = 0, coefficientMultiplier = 0, cost = 0, cup = 0, reward = 0, specialCurrency = 0, xp = 0;
    FIELDS(kSnakeCase, id, (coefficientMultiplier, "coefficient"), cost, cup, reward, specialCurrency, xp)
};

struct LiveOpsSponsorData {
    std::string description, linkUrl, imageURl;
    FIELDS(description, (linkUrl, "url"), (imageURl, "image_url"))
};

struct LiveOpsTicketData {
    int id = 0, eventResult = 0;
    std::string ticket;
    FIELDS(kSnakeCase, kLenient, id, eventResult, ticket)
};

/// An event: a competition for some days, with its own match type and board.
struct LiveOpsElement {
    int id = 0;
    bool isActive = false;
    std::string name, iconUrl;
    // `entryCost` is not in the field list, since it belongs to the match type. AfterRead copies
    // it from there.
    int entryCost = 0, ticketPrice = 0;
    std::uint32_t startTime = 0, duration = 0;  // Unix seconds, and seconds
    // Also absent from the field list, because AfterRead maps unknown numbers before it stores the
    // state.
    LiveOpsState liveOpsState = LiveOpsState::Upcoming;
    LiveOpsMainPageData mainPageData;
    LiveOpsIntroData introData;
    TicketsPopupData ticketsPopupData;
    LiveOpsSponsorData liveOpsSponsorData;
    std::vector<LiveOpsCoefficientsData> coefsData;
    MatchTypeData matchTypeData;
    engine::Json config;
    FIELDS(kSnakeCase, kLenient, id, isActive, name, (iconUrl, "config.icon_url"), ticketPrice,
           (startTime, "start_datetime"), duration, (ticketsPopupData, "config"),
           (liveOpsSponsorData, "config.sponsorData"), (coefsData, "coefficient"), config)
    /// Throws for an event without a match type.
    void AfterRead(const engine::Json& from);

    // Events 3 and 4 give 300 and 400. The product fits an int for ids up to 21,474,836.
    int GenerateMatchMakingSeed() const { return id * 100; }
};

/// What the records' fields can't say.
struct LiveOpsExtractors {
    static MatchTypeData ExtractMatchTypeData(const engine::Json& type);
    /// The winners of an event's last result, ranked by their scores.
    static std::vector<account::LeaderboardRowData> ExtractLiveOpsWinners(const engine::Json& results);
};

}  // namespace seasons
