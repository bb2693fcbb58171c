/*
 * Sends commands to the transport as an opcode with JSON text, and hands each received text and
 * its sender to the registered decode callback.
 */
#include "hosted/commands/core/command_dealer.h"

#include "foundation/util/log.h"

namespace hosted {

CommandDealer::CommandDealer(IMessageTransferer& messageTransferer) : messageTransferer_(messageTransferer) {
    messageTransferer.AppendToListenerCallbacks(
        {this, [this](int, const std::string& text, int senderId) { decodeCommandFromJson_(text, senderId); }});
}

void CommandDealer::SendCommandToAllUsers(const ICommand& command) {
    if (shouldWaitSend_) {
        foundation::LogInfo("Pending command: {}", std::string(command.Name()));
        ++pendCommands_;
    }
    // An empty list of ids stands for everybody. This runs whether or not the command was counted
    // above.
    SendCommandToUser(command, {});
}

void CommandDealer::SendCommandToUser(const ICommand& command, const SeatIds& playerIds) {
    messageTransferer_.SendMessage(command.GetOpCode(), command.ToString(), playerIds);
}

void CommandDealer::SendPendCommmand() const { foundation::LogInfo("Sending pend command: {}", pendCommands_); }

}  // namespace hosted
