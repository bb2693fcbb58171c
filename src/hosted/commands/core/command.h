#pragma once
#include <deque>

#include "engine/kernel/callback.h"
#include "hosted/wire/command_data.h"

namespace hosted {

class GameModel;

/// One step of a hosted match. Every seat runs the same commands in the same order.
class ICommand {
public:
    virtual ~ICommand() = default;
    virtual int GetOpCode() const = 0;
    virtual int GetDayNumber() const = 0;
    virtual std::string_view Name() const = 0;
    virtual bool IsFinished() const = 0;
    virtual void RegisterOnComplete(engine::Callback<void()> onComplete) = 0;
    virtual void SetNumber(int number) = 0;
    virtual void Execute() = 0;
    // No command can be taken back or run again: both throw.
    virtual void Redo() = 0;
    virtual void Undo() = 0;
    /// The JSON text of the data.
    virtual std::string ToString() const = 0;
};

class BasicCommand : public engine::Object, public ICommand {
public:
    virtual int Number() const = 0;
    /// Asks the local seat what the command waits for, if it does. Changes nothing in the model.
    virtual void AskSeat() {}
    void Redo() override { throw std::logic_error(std::string(Name()) + " can't be run again"); }
    void Undo() override { throw std::logic_error(std::string(Name()) + " can't be taken back"); }
    bool IsFinished() const override { return isFinished_; }
    void RegisterOnComplete(engine::Callback<void()> onComplete) override { onComplete_ = std::move(onComplete); }
    /// Lets the queue go on and runs the completion. Only the first call counts.
    void Finish() {
        if (!std::exchange(isFinished_, true)) onComplete_();
    }
    void FakeFinish() { isFinished_ = true; }
    /// Finish, as the completion of a port's announcement.
    engine::Callback<void()> Finisher() { return {this, &BasicCommand::Finish}; }

private:
    engine::Callback<void()> onComplete_;
    bool isFinished_ = false;
};

/// Never finishes.
class NullCommand final : public BasicCommand {
public:
    int GetOpCode() const override { return -1; }
    int GetDayNumber() const override { return -1; }
    std::string_view Name() const override { return "Null"; }
    int Number() const override { return 0; }
    void SetNumber(int) override {}
    void Execute() override {}
    std::string ToString() const override { return "null"; }
};

/// The frame of all commands. Each defines its own Execute.
template <class Data> class Command final : public BasicCommand {
public:
    /// For a received record.
    Command(GameModel& model, Data record) : gameModel(model), data(std::move(record)) {}
    /// For the seat that builds the command.
    Command(int commandNumber, int dayNumber, GameModel& model, Data record) : Command(model, std::move(record)) {
        data.commandNumber = commandNumber;
        data.dayNumber = dayNumber;
        data.opCode = Data::kOpCode;
    }

    int GetOpCode() const override { return int(data.opCode); }
    int GetDayNumber() const override { return data.dayNumber; }
    std::string_view Name() const override { return Data::kName; }
    int Number() const override { return data.commandNumber; }
    void SetNumber(int number) override { data.commandNumber = number; }
    void Execute() override;
    void AskSeat() override {
        if constexpr (requires { Ask(gameModel, data); }) Ask(gameModel, data);
    }
    std::string ToString() const override { return engine::ToJson(data).Text(); }

    GameModel& gameModel;
    Data data;
};

/// A seat's queue and history. A command starts only when the one before it has finished.
class CommandManager final : public engine::Object {
public:
    using Commands = std::deque<engine::Own<BasicCommand>>;

    void AddCommand(engine::Own<BasicCommand> command) { commands_.push_back(std::move(command)); }
    void AddCommands(Commands commands);
    /// Starts at most one command, and tells whether it did. One that throws is logged and counts as finished.
    bool HandleCommands();
    /// Runs all that waits, without waiting for any to finish.
    void RunAllAtOnce();
    bool CanExecuteNextCommand() const { return !running_ || running_->IsFinished(); }
    int CommandsCount() const { return int(commands_.size()); }
    /// Whether one of the waiting commands moves the match to another phase.
    bool AwaitsPhaseCommand() const;
    int HistoryCount() const { return int(commandHistory_.size()); }
    void UpdateCommandHistory(engine::Own<BasicCommand> command) { commandHistory_.push_back(std::move(command)); }
    /// The waiting commands of that day, then the started ones.
    std::vector<const BasicCommand*> GetTodaysCommandHistory(int todayNumber) const;
    /// All but the running command.
    void ForgetHistory() {
        std::erase_if(commandHistory_, [this](auto& command) { return command.get() != running_; });
    }
    int GetCommandNumber() { return commandNumber_++; }

    /// Raised when a command's Execute has returned.
    engine::Event<const BasicCommand&> executed;

private:
    Commands commands_, commandHistory_;
    BasicCommand* running_ = nullptr;
    int commandNumber_ = 0;
};

/// Pumps a queue with each frame, once it is ready.
class CommandInvoker final : public engine::Object {
public:
    explicit CommandInvoker(CommandManager& commandManager);
    void SetReadyToExecute();
    /// Runs the action as soon as no command waits and `alsoReady` holds: at once, or at the end of a frame's pumping.
    void AddToPendingCommandList(
        engine::Callback<void()> doneAction, engine::Callback<bool()> alsoReady = [] { return true; });

private:
    struct Pending {
        engine::Callback<void()> action;
        engine::Callback<bool()> ready;
    };
    void Pump();

    CommandManager& commandManager_;
    bool readyToExecute_ = false;
    std::vector<Pending> pending_;
};

}  // namespace hosted
