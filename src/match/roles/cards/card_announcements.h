/*
 * Maps the messages about last-move cards to what the whole table sees. The overload chosen by the
 * message type decides: a live message brings the full show, a replayed one restores just what
 * lasts, and a removal takes it away. A common base holds the views and the helpers for choosing,
 * icon and effect, and a template on top of it serves the cards that mark a seat. Insomnia stands
 * apart, with a title and a sound.
 */
#pragma once
#include "match/roles/cards/last_move_card_presenter.h"
#include "match/roles/prompts/table_notice.h"
#include "match/transport/contract/flow.h"

namespace match {

// What the whole table sees of a last-move card: that its holder is choosing, and what came of it.

class CardAnnouncementPresenter : public engine::Object {
protected:
    static constexpr int PHASE_ANNOUNCER_DURATION = 5;
    explicit CardAnnouncementPresenter(LastMoveCardType card) : card_(card) {}

    void ShowChoosing(HeaderTitleTextKey title, DateTime start, DateTime end);
    // For outcomes told by a banner. ShowEffect does not call it and resets the timer alone,
    // leaving the title and the state's views.
    void EndChoosing();
    /// The card's icon stays at the seat until it is removed.
    void ShowIcon(int player);
    void HideIcon(int player);
    /// The icon, and on the table what it means.
    void ShowEffect(int player);

    Needs<GameModel> model_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<PhaseAnnouncerViewManager> announcer_;

private:
    // Registers the notice for DayLastMoveCardState, which EndChoosing cleans.
    void ShowNotice(TableNotice notice);
    Needs<CurrentPhase> phase_;
    Needs<UIStateCleaner> cleaner_;
    Needs<HeaderTitleViewManager> title_;
    Needs<HeaderTimerViewManager> timer_;
    Needs<TableNotices> notices_;
    Needs<LastMoveCardDistributorViewManager> distributor_;
    // Selects the title, texts and icon that the shared helpers show.
    const LastMoveCardType card_;
};

/// A card that marks a seat.
template <LastMoveCardType Card, class Selection, class Removal>
class IconCardAnnouncementPresenter : public CardAnnouncementPresenter {
public:
    IconCardAnnouncementPresenter() : CardAnnouncementPresenter(Card) {}
    void Present(const GeneralResponseModel<Selection>& selection) { ShowEffect(selection.response.PlayerId); }
    // After a rejoin the icon comes back without the notice, which belongs to the moment of the
    // selection.
    void Present(const RejoinResponseModel<Selection>& selection) { ShowIcon(selection.response.PlayerId); }
    // Takes the bare message, with no separate case for a replay.
    void Present(const Removal& removal) { HideIcon(removal.PlayerId); }
};

// Declaring Present here would hide the three inherited overloads, so the using declaration is
// needed for selections and removals to be found.
class RedCarpetAnnouncementPresenter final
    : public IconCardAnnouncementPresenter<LastMoveCardType::RedCarpetType, RedCarpetSelectionResponse,
                                           RemoveRedCarpetEffectResponse> {
public:
    using IconCardAnnouncementPresenter::Present;
    void Present(const GeneralResponseModel<RedCarpetAnnouncementResponse>& choosing) {
        ShowChoosing(HeaderTitleTextKey::PlayerChoosingToApplyRedCarpet, choosing.response.StartTime,
                     choosing.response.EndTime);
    }
    // A choice in progress is not restored after a rejoin: no title, countdown or notice.
    void Present(const RejoinResponseModel<RedCarpetAnnouncementResponse>&) {}
};

// Handled like the red carpet, but its messages call the window Start and End, so the choosing
// overload is written out separately.
class GreenPathAnnouncementPresenter final
    : public IconCardAnnouncementPresenter<LastMoveCardType::GreenPathType, GreenPathSelectionResult,
                                           RemoveGreenPathEffectResponse> {
public:
    using IconCardAnnouncementPresenter::Present;
    void Present(const GeneralResponseModel<GreenPathAnnouncementResponse>& choosing) {
        ShowChoosing(HeaderTitleTextKey::PlayerChoosingToApplyGreenPath, choosing.response.Start,
                     choosing.response.End);
    }
    void Present(const RejoinResponseModel<GreenPathAnnouncementResponse>&) {}
};

// Has no choosing message of its own, so the inherited overloads stay visible without a using
// declaration.
class FinalShotAnnouncementPresenter final
    : public IconCardAnnouncementPresenter<LastMoveCardType::FinalShotType, FinalShotAssignmentAnnouncementResponse,
                                           RemoveFinalShotEffectResponse> {};

/// Nobody is told who is dizzy.
class VertigoAnnouncementPresenter final : public CardAnnouncementPresenter {
public:
    VertigoAnnouncementPresenter() : CardAnnouncementPresenter(LastMoveCardType::VertigoType) {}
    void Present(const GeneralResponseModel<VertigoAnnouncementResponse>& choosing) {
        ShowChoosing(HeaderTitleTextKey::PlayerChoosingToApplyVertigo, choosing.response.StartTime,
                     choosing.response.EndTime);
    }
    void Present(const RejoinResponseModel<VertigoAnnouncementResponse>&) {}
    // The message is left unnamed because its content is not used: the banner says that someone
    // was chosen, not who. It is passed by value since the method suspends during the banner.
    engine::Task<> Present(GeneralResponseModel<VertigoSelectionResponse>);
    // Skips the banner and goes straight to the lasting view.
    void Present(const RejoinResponseModel<VertigoSelectionResponse>&) { ShowVertigoActivationView(); }
    void Present(const RemoveVertigoResponse&) { Remove(); }
    // The end of the game counts as a removal, so a banner still running then does not bring the
    // view up afterwards.
    void Present(const FinishGameResponse&) { Remove(); }
    void Present(const SpectatorFinishGameResponse&) { Remove(); }

private:
    void Remove();
    void ShowVertigoActivationView();
    Needs<MatchScreen> screen_;
    // Null until the effect is first shown, which is why Remove checks it.
    engine::Ref<VertigoActivationView> vertigoActivationView_;
    int removals_ = 0;  // detects a removal during the banner
};

// The live result waits for the banner before the role appears at the seat. A replay goes directly
// to the seat, without the banner or the entry in RevealedRoles.
class BeautifulMindAnnouncementPresenter final : public CardAnnouncementPresenter {
public:
    BeautifulMindAnnouncementPresenter() : CardAnnouncementPresenter(LastMoveCardType::BeautifulMindType) {}
    void Present(const GeneralResponseModel<BeautifulMindAnnouncementResponse>& choosing) {
        ShowChoosing(HeaderTitleTextKey::PlayerChoosingToApplyBeautifulMind, choosing.response.StartTime,
                     choosing.response.EndTime);
    }
    void Present(const RejoinResponseModel<BeautifulMindAnnouncementResponse>&) {}
    engine::Task<> Present(GeneralResponseModel<BeautifulMindResultResponse> result);
    void Present(const RejoinResponseModel<BeautifulMindResultResponse>& result) { RevealIfCorrect(result.response); }

private:
    // Does nothing unless the guess was right, names a role and the player has a seat.
    void RevealIfCorrect(const BeautifulMindResultResponse& guess);
};

/// No server sends it; the day itself changes with InsomniaAdvanceDayResponse.
struct InsomniaAnnouncementResponse {};

// Does not derive from CardAnnouncementPresenter, as it needs no choosing phase, seat icon or
// notice. The sound is started and not waited for.
class InsomniaLastMoveCardPresenter final : public engine::Object {
public:
    void Present(const InsomniaAnnouncementResponse&) {
        title_->SetTitle(HeaderTitleTextKey::MovingToNextDayDirectly);
        sounds_->PlaySFXSound(SoundTypeAssetUniqueIdentifier::NoSleepAction).Forget();
    }

private:
    Needs<HeaderTitleViewManager> title_;
    Needs<SFXViewManager> sounds_;
};

}  // namespace match
