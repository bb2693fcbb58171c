#pragma once
#include "hosted/commands/core/command_table.h"

namespace hosted {

/// How the host treats a kind of message.
struct MessageNature {
    MessageOpcodes kind;
    Phases in;
    /// It may come more often than once a day.
    bool mayRepeat = false;
};

/// All that the host knows about a kind of message. Both functions throw JsonError for a payload of the wrong form.
struct MessageKind : MessageNature {
    /// Whether the seat that acts in the message is the sender's.
    std::function<bool(const GameModel&, const MessageCommandData&, int senderId)> isFromActingSeat;
    std::function<void(CommandFlow&, const MessageCommandData&)> take;
};
/// Null for a kind that nobody sends.
const MessageKind* FindMessageKind(MessageOpcodes kind);

/// The host's side of the seats' messages, and where a new host goes on.
class StrategyActionsManager {
public:
    template <class T> static T Deserialize(const MessageCommandData& data) {
        return engine::FromJson<T>(engine::Json::Parse(data.message));
    }
    static bool IsFromActingSeat(const GameModel& model, const MessageCommandData& data, int senderId);
    static void ManageMessageCommandFromClient(CommandFlow& flow, const MessageCommandData& data);

    struct Resumption {
        float wait = 0;  // seconds
        CommandFlow::Step step = nullptr;
    };
    /// Where a new host goes on after that command, and when.
    static Resumption ManageNextActionBasedOnLastAction(const GameModel& model, const std::string& lastCommand);
};

}  // namespace hosted
