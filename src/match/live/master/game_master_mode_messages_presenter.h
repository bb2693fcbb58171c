#pragma once
#include "match/core/entry/match_objects.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/views/message_dialog_view.h"
#include "match/live/master/game_master_dialog_text_key.h"
#include "match/transport/contract/game_master.h"

namespace match {

/// Tells players what the game master has done, and the game master what was refused. A rejoin repeats none of it.
class GameMasterModeMessagesPresenter final : public engine::Object {
public:
    GameMasterModeMessagesPresenter();

    template <class T> void Present(const GeneralResponseModel<T>& live) { Show(live.response); }
    template <class T> void Present(const RejoinResponseModel<T>&) {}

private:
    using Key = GameMasterDialogTextKey;

    // These two stay until they are closed.
    void Show(const GameMasterUsedUpEliminationAbilityResponse& limit);
    void Show(const GameMasterActionRejectedResponse&);
    // These close with the next turn or vote.
    void Show(const GameMasterUsedUpChallengeAbilityResponse& limit);
    void Show(const GameMasterUsedUpRevokeVotePermissionAbilityResponse& limit);
    void Show(const GameMasterPrivateWarningResponse&);
    void Show(const GameMasterPublicWarningResponse& warning);
    void Show(const GameMasterPrivateRevokedVotePermissionResponse&);
    void Show(const GameMasterPublicRevokedVotePermissionResponse& revoked);
    void Show(const GameMasterPrivateSkippedTurnResponse&);
    void Show(const GameMasterPrivateEliminationResponse&);

    static MessageDialogView& ShowDialog(const std::string& message, Key title = Key::WarningTitle,
                                         Key button = Key::Confirm);
    void CloseWithPhase(MessageDialogView& dialog);
    Needs<UIStateCleaner> cleaner_;
};

}  // namespace match
