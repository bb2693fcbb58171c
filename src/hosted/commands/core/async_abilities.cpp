/*
 * Turns a seat's own actions into messages. A react is built as a whole command and broadcast
 * through the dealer; the others hand a payload and its MessageOpcodes to myRole, some with an
 * OpCode besides. The payloads are mostly unnamed tuples, so the order of their values is part of
 * the wire format.
 */
#include "hosted/commands/core/async_abilities.h"

#include "hosted/commands/core/command_dealer.h"
#include "hosted/rules/game_model.h"

namespace hosted {

void AsyncAbilities::SendReact(const std::string& react, int receiver, int sender) {
    // The receiver comes first: a react from seat 5 to seat 3 carries the ids {3, 5}.
    dealer_.SendCommandToAllUsers(*model_.Build(SendReactCommandData{.ids = {receiver, sender}, .react = react}));
}

void AsyncAbilities::RequestChallenge(int getterId, int giverId) {
    model_.myRole->CreateMessageCommand(IntPair{getterId, giverId}, MessageOpcodes::RequestChallenge);
}

void AsyncAbilities::AcceptChallenge(int getterId, int giverId) {
    model_.myRole->CreateMessageCommand(IntPair{getterId, giverId}, MessageOpcodes::AcceptChallenge,
                                        OpCode::SetChallengeSpeaker);
}

void AsyncAbilities::SendEmote(int senderId, int getterId, const std::string& matchItemName) {
    // Here the sender comes first, unlike in SendReact.
    model_.myRole->CreateMessageCommand(SendEmoteMessageData{senderId, getterId, matchItemName},
                                        MessageOpcodes::SendEmote, OpCode::AnnounceSendEmote);
}

void AsyncAbilities::SendGodActionToHost(GodAction action, int receiver, int sender) {
    // The action travels as its number, so both ends must agree on the enum's values.
    model_.myRole->CreateMessageCommand(IntTriple{int(action), receiver, sender}, MessageOpcodes::SendGodAbilityAction);
}

void AsyncAbilities::SendReportGod(const std::string& uuid, int reasonIndex) {
    model_.myRole->CreateMessageCommand(Pair<std::string, int>{uuid, reasonIndex}, MessageOpcodes::SendGodReport,
                                        OpCode::UpdateGodReport);
}

void AsyncAbilities::SendGodScore(int score, int senderId) {
    model_.myRole->CreateMessageCommand(IntPair{score, senderId}, MessageOpcodes::SendGodScore, OpCode::UpdateGodScore);
}

void AsyncAbilities::SendCancelMatchReport(const CancelMatchReportData& vote) {
    model_.myRole->CreateMessageCommand(vote, MessageOpcodes::UpdateCancelMatchData, OpCode::UpdateCancelMatch);
}

void AsyncAbilities::SendMessageToPhoton(MessageOpcodes opcode, const engine::Json& message) {
    // The caller chooses the opcode, and the JSON is passed on as it stands.
    model_.myRole->CreateMessageCommand(message, opcode);
}

}  // namespace hosted
