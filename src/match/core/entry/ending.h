#pragma once
#include "foundation/services/event_manager.h"
#include "match/core/entry/match_objects.h"
#include "match/transport/contract/flow.h"

namespace match {

/// Whoever shows the match's result. It stays when the server closes the match; talking is over then.
struct ResultScreen {
    virtual ~ResultScreen() = default;
    virtual bool HasStartedFinishFlow() const = 0;
    virtual void OnPostMatchWindowEnded() = 0;
};

/// The players may talk no longer, and this one stays at the result.
struct PostMatchWindowEnded : foundation::GameEvent {};

/// Whether the match is over and its result is told.
bool IsAtResult();
/// For a lost connection: whoever is at the result stays there, and it is restored while the players may talk. False
/// during the match.
bool StayAtResult();
/// For whoever is at the result: the server has closed the match, or can't be reached before it does.
void EndPostMatchWindow();

/// The match is over, and after some minutes the server closes it: a player who looks at the result may stay, all
/// others go home.
class GameEndPresenter final : public engine::Object {
public:
    GameEndPresenter();
    void Present(const FinishGameResponse&);
    void Present(const GameEnded&);
};

/// The server cancelled the match, or has none for whoever comes back.
class CancelGamePresenter final : public engine::Object {
public:
    void Present(const CancelGameNotification&);
};

/// A request of this seat was refused. The buttons that sent it know what to do without being told.
class FailedResponsePresenter final : public engine::Object {
public:
    void Present(const FailedResponseModel&) {}
};

}  // namespace match
