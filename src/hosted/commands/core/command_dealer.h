#pragma once
#include "hosted/commands/core/command.h"
#include "hosted/ports/message_transferer.h"

namespace hosted {

/// Between a seat's logic and its transport.
class CommandDealer final : public engine::Object {
public:
    using Decode = engine::Callback<void(const std::string& text, int senderId)>;

    explicit CommandDealer(IMessageTransferer& messageTransferer);
    void SendCommandToAllUsers(const ICommand& command);
    void SendCommandToUser(const ICommand& command, const SeatIds& playerIds);
    void RegisterDecodeCallback(Decode decodeCommandFromJson) {
        decodeCommandFromJson_ = std::move(decodeCommandFromJson);
    }

    /// While a rejoined player waits for the snapshot, broadcasts are counted for the log. They are sent all the same.
    void SetShouldWaitSend(bool state) { shouldWaitSend_ = state; }
    void SendPendCommmand() const;

private:
    IMessageTransferer& messageTransferer_;
    Decode decodeCommandFromJson_;
    bool shouldWaitSend_ = false;
    int pendCommands_ = 0;
};

}  // namespace hosted
