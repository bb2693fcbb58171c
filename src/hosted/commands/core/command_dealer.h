#pragma once
#include <any>
#include <map>
#include <typeindex>

#include "hosted/commands/core/command.h"
#include "hosted/ports/message_transferer.h"

namespace hosted {

template <class T> using CommandCallback = engine::Callback<void(const T&)>;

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

    /// For whoever wants to hear of commands of one type. They are called in the order of registration.
    template <class T> void RegisterReceiverCallbackForCommand(CommandCallback<T> callback) {
        receiveCallbacks_[typeid(T)].push_back(std::move(callback));
    }
    template <class T> void InvokeCallbacksOfType(const T& command) {
        const std::vector<std::any> callbacks = receiveCallbacks_[typeid(T)];  // a callback may add one
        for (auto& callback : callbacks)
            std::any_cast<const CommandCallback<T>&>(callback)(command);
    }
    template <class T, class Sender> void RegisterSenderEntityForCommand() {
        commandSendersEntities[typeid(T)].push_back(typeid(Sender));
    }

    std::map<std::type_index, std::vector<std::type_index>> commandSendersEntities;  // by the command's type

private:
    IMessageTransferer& messageTransferer_;
    Decode decodeCommandFromJson_;
    std::map<std::type_index, std::vector<std::any>> receiveCallbacks_;
    bool shouldWaitSend_ = false;
    int pendCommands_ = 0;
};

}  // namespace hosted
