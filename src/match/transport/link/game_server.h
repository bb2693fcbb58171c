#pragma once
#include "foundation/util/log.h"
#include "match/transport/link/lite_net_lib_client.h"

namespace match {

/// Where the match's features send what the player does:
/// `server_->SendRequest(model_->FromMe(PlayerLikeRequest()));`
///
/// A request that can't be sent is lost, which the log and the result tell; nothing is sent again.
class GameServer : public foundation::Service {
public:
    /// In the name of this client, to the match it is in.
    template <class T> requires std::is_base_of_v<Request, T>
    void SendRequest(T request) {
        SendOrLose(GeneralGameRequestModel<T>{{{}, MatchSession::Get().matchId, MatchSession::Get().clientToken},
                                              std::move(request)});
    }
    /// The same in an envelope for any request; the request names its class itself.
    template <class T> requires std::is_base_of_v<Request, T>
    void SendAsBaseRequest(T request) {
        Message message = GeneralGameRequestModel<T>{{{}, MatchSession::Get().matchId, MatchSession::Get().clientToken},
                                                     std::move(request)};
        message.untyped = true;
        SendOrLose(message);
    }
    /// For requests that are envelopes themselves: those to the chat room.
    template <class T> requires std::is_base_of_v<ChatRequestModel, T>
    bool SendGeneralRequest(T request) {
        request.matchGuid = MatchSession::Get().matchId;
        request.requesterGuid = MatchSession::Get().clientToken;
        return SendOrLose(std::move(request));
    }
    /// Any message as it stands. Throws GameServerNotConnected.
    virtual void Send(const Message& message) = 0;
    /// True when connected.
    virtual engine::Task<bool> ConnectAsync() = 0;
    virtual engine::Task<> DisconnectAsync() = 0;

private:
    bool SendOrLose(const Message& message) {
        try {
            Send(message);
            return true;
        } catch (const GameServerNotConnected&) {
            foundation::LogWarning("[GameServer] lost without a link: {}", message.kind.Name());
            return false;
        }
    }
};

}  // namespace match
