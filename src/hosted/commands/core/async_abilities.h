#pragma once
#include "hosted/wire/records.h"

namespace hosted {

class CommandDealer;
class GameModel;

/// Sends what a seat does of its own accord. All but the reacts go to the host alone, who answers with a command.
class AsyncAbilities {
public:
    AsyncAbilities(GameModel& gameModel, CommandDealer& commandDealer) : model_(gameModel), dealer_(commandDealer) {}

    void SendReact(const std::string& react, int receiver, int sender);
    void RequestChallenge(int getterId, int giverId);
    void AcceptChallenge(int getterId, int giverId);
    void SendEmote(int senderId, int getterId, const std::string& matchItemName);
    void SendGodActionToHost(GodAction action, int receiver, int sender);
    void SendReportGod(const std::string& uuid, int reasonIndex);
    void SendGodScore(int score, int senderId);
    void SendCancelMatchReport(const CancelMatchReportData& vote);
    /// A message of the chat, or the request for its history.
    void SendMessageToPhoton(MessageOpcodes opcode, const engine::Json& message);

private:
    GameModel& model_;
    CommandDealer& dealer_;
};

}  // namespace hosted
