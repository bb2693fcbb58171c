#pragma once
#include "hosted/popups/match_popup.h"

// What the narrator tells of a night, an inquiry or a guess.
namespace hosted {

/// Who has left in the night, who is silenced, and whether the die-hard has asked. It closes by itself.
class Popup_NightEventsLog final : public MatchPopup {
public:
    static const engine::TypeOf<Popup_NightEventsLog> type;

    /// Of the psychiatrist and the die-hard it only tells in a match that has them. After an inquiry `onDiehardInquiry`
    /// runs once: by its button, or else when the log has closed.
    void Setup(const std::vector<RoleList>& roles, const SeatIds& lastNightKilledIds, int silencedId,
               bool hasDieHardInquired, const SeatIds& deadOfflines, engine::Callback<void()> onDiehardInquiry);
    void ShowInquiry() { std::exchange(showDiehardInquiry_, {})(); }

private:
    engine::Ref<engine::Label> lastNightKilledPlayers, SilencePlayer, DieHardInquired, OfflineDeadText;
    engine::Ref<engine::Node> buttons;
    engine::Callback<void()> showDiehardInquiry_;
};

/// The roles that were out of the game at the last inquiry.
class Popup_DiehardInquiry final : public MatchPopup {
public:
    static const engine::TypeOf<Popup_DiehardInquiry> type;
    void Setup(const std::vector<RoleList>& roles, int lastInquiryDay);

private:
    engine::Ref<engine::Node> vavuzSide, citySide, insidePanelObject, notInquiried;
    engine::Ref<engine::Label> lastInquiryDayCounter;
};

/// The narrator's yes or no. It closes by itself.
class Popup_GuessRoleResult final : public MatchPopup {
public:
    static const engine::TypeOf<Popup_GuessRoleResult> type;

    /// To a guess of that player's role.
    void Setup(bool isSuccess, const PlayerData& playerData, RoleList role, bool isMyGuess);
    /// To the detective's inquiry.
    void Setup(bool isSuccess);

private:
    void Show(bool isSuccess, const std::string& textName, double seconds);

    engine::Ref<match::PlayerPortraitView> portrait;
    engine::Ref<engine::Label> title, text, roleName;
    engine::Ref<engine::Image> picture;
};

}  // namespace hosted
