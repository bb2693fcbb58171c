/*
 * Runs a seat's commands one at a time and in order. With each loop update the invoker pumps the
 * manager, which moves the front command into the history and executes it; the next has to wait
 * until that one is finished. Actions that wait for an empty queue are tried again after the
 * pumping.
 */
#include "hosted/commands/core/command.h"

#include "engine/kernel/loop.h"
#include "foundation/util/log.h"
#include "hosted/commands/core/command_table.h"

namespace hosted {

void CommandManager::AddCommands(Commands commands) {
    for (auto& command : commands)
        AddCommand(std::move(command));
}

bool CommandManager::HandleCommands() {
    if (commands_.empty() || !CanExecuteNextCommand()) return false;
    BasicCommand& command = *commands_.front();
    // The history owns the command from here on, so the reference and running_ stay valid while
    // Execute adds to the queue.
    commandHistory_.push_back(std::move(commands_.front()));
    commands_.pop_front();
    running_ = &command;
    // Only the name: the text of a command may tell everybody's role.
    foundation::LogInfo("Running command {}", std::string(command.Name()));
    try {
        command.Execute();
    } catch (...) {
        engine::LogException("hosted command");
        // Without this the queue would stand still behind the failed command. The completion may
        // throw as well, hence the guard; isFinished_ is already set by then.
        engine::Guarded("hosted command", [&] { command.Finish(); });
    }
    executed.Raise(command);
    return true;
}

bool CommandManager::AwaitsPhaseCommand() const {
    return std::ranges::any_of(commands_, [](auto& command) { return IsPhaseCommand(OpCode(command->GetOpCode())); });
}

void CommandManager::RunAllAtOnce() {
    // Marks the command finished without running its completion, which lets the next one start.
    while (HandleCommands())
        running_->FakeFinish();
}

std::vector<const BasicCommand*> CommandManager::GetTodaysCommandHistory(int todayNumber) const {
    std::vector<const BasicCommand*> today;
    for (const Commands* list : {&commands_, &commandHistory_})
        for (auto& command : *list)
            if (command->GetDayNumber() == todayNumber) today.push_back(command.get());
    return today;
}

CommandInvoker::CommandInvoker(CommandManager& commandManager) : commandManager_(commandManager) {
    engine::Loop::Get().update.Add(this, [this](double) { Pump(); });
}

void CommandInvoker::SetReadyToExecute() {
    foundation::LogInfo("READY TO EXECUTE SET");
    readyToExecute_ = true;
}

void CommandInvoker::AddToPendingCommandList(engine::Callback<void()> doneAction, engine::Callback<bool()> alsoReady) {
    if (commandManager_.CommandsCount() == 0 && alsoReady())
        doneAction();
    else
        pending_.push_back({std::move(doneAction), std::move(alsoReady)});
}

void CommandInvoker::Pump() {
    constexpr int kMaxCommandsPerFrame = 8;
    // Twenty commands that finish at once take three frames: 8, 8 and 4.
    for (int started = 0; readyToExecute_ && started < kMaxCommandsPerFrame && Alive(); ++started)
        if (!commandManager_.HandleCommands()) break;
    // The list is swapped out first because AddToPendingCommandList puts back whatever is not
    // ready yet.
    for (auto& pending : std::exchange(pending_, {}))
        if (pending.ready.Alive()) AddToPendingCommandList(pending.action, pending.ready);
}

}  // namespace hosted
