#include "hosted/commands/core/online_game_play_strategy.h"

#include "foundation/util/log.h"
#include "hosted/commands/core/gameplay_agents.h"
#include "hosted/commands/core/strategy_actions_manager.h"
#include "hosted/commands/vavuz/commands.h"
#include "ui/loading/loading_overlay.h"

namespace hosted {

using engine::Json;
using foundation::LogInfo;
using foundation::LogWarning;

namespace {

OpCode OpCodeOf(const Json& text) { return engine::FromJson<OpCode>(text["opCode"]); }

bool IsEnd(const std::string& text) {
    const auto opCode = OpCode(Json::TryParse(text).value_or(Json()).Get("opCode", int(OpCode::Default)));
    return opCode == OpCode::FinishGame || opCode == OpCode::GodModeFinishGame;
}

/// What a seat has asked for with that message; empty for the commands that only the host begins.
std::string RequestFor(const BasicCommand& command) {
    if (auto* thrown = dynamic_cast<const AnnounceSendEmoteCommand*>(&command))
        return engine::ToJson(thrown->data.emote).Text();
    if (auto* rated = dynamic_cast<const UpdateGodScoreCommand*>(&command))
        return engine::ToJson(IntPair{rated->data.score, rated->data.playerId}).Text();
    if (auto* reported = dynamic_cast<const UpdateReportGodCommand*>(&command))
        return engine::ToJson(Pair<std::string, int>{reported->data.uuid, reported->data.reasonIndex}).Text();
    return "";
}

struct SilentTransferer final : BaseMessageTransferer {
    MatchType GetMatchType() const override { return MatchType::Offline; }
    void SendMessage(int, const std::string&, const SeatIds&) override {}
};

/// The snapshot that a spectator would hold after those texts.
SendGameDataCommandData Replay(const std::vector<std::string>& messages) {
    const auto watcher = engine::Make<SingleAgentGameplayController>(MatchSetup(), kGodSeat + 1, AgentStatus::Spectator,
                                                                     engine::Make<SilentTransferer>());
    GameModel& game = watcher->GetGame();
    auto& link = watcher->GetTransferer();
    game.isLocalPlayer = false;
    watcher->SetBot(0);
    for (auto& message : messages) {
        link.OnTransfererRecieveMatchState(0, message, link.hostId);
        game.commandManager->RunAllAtOnce();
    }
    return {.gameData = game.GetGameData(), .voiceChatRoomId = game.setup.roomId};
}

}  // namespace

OnlineGamePlayStrategy::OnlineGamePlayStrategy(GameModel& model, BaseMessageTransferer& transferer, AgentStatus status)
    : gameModel(model),
      commandChecker(model),
      agentType(status),
      transferer_(transferer),
      commandDealer_(engine::Make<CommandDealer>(transferer)),
      commandFlow_(engine::Make<CommandFlow>(model, *commandDealer_)),
      asyncAbilities_(model, *commandDealer_) {
    transferer.hostChanged.Add(this, &OnlineGamePlayStrategy::HandleChangeHost);
    transferer.playerLeft.Add(this, &OnlineGamePlayStrategy::HandleLeave);
    transferer.playerRejoined.Add(this, &OnlineGamePlayStrategy::HandleRejoin);
    transferer.rejoinedPlayerNeedsData.Add(this, &OnlineGamePlayStrategy::SendDataToRejoinedPlayer);
    transferer.spectatorNeedsData.Add(this, &OnlineGamePlayStrategy::SendDataWhenSettled);
    transferer.spectatorCountChanged.Add(this, [this](int count) {
        gameModel.playerController.spectatorCount = count;
        gameModel.Screen().UpdateSpectatorCounter(count);
    });
    commandDealer_->RegisterDecodeCallback({this, &OnlineGamePlayStrategy::Receive});
    model.commandManager->executed.Add(this, [this](const BasicCommand& command) {
        const auto opCode = OpCode(command.GetOpCode());
        if (IsPhaseCommand(opCode) && commandFlow_->openWait != opCode) {
            commandFlow_->openWait = OpCode::Default;
            SetOnTimeoutAction(OpCode::Default);
        }
        DecodeReceived();
    });
    if (status == AgentStatus::Spectator) HandleJoinedNewSpectator(model.playerController.myId);
}

void OnlineGamePlayStrategy::OnRetire() {
    commandFlow_->Retire();
    commandDealer_->Retire();
}

// Receiving

void OnlineGamePlayStrategy::Receive(const std::string& enciphered, int senderId) {
    auto text = EncryptionManager::Get().Decrypt(enciphered);
    const auto json = text ? Json::TryParse(*text) : std::nullopt;
    if (!json || !(*json)["opCode"].IsInt()) return Drop("it can't be read");
    if (text->size() > kMaxCommandLength || !HasFittingSize(*json)) return Drop("it is too long");

    const auto opCode = OpCode(json->Get("opCode", 0));
    const bool fromHost = senderId == transferer_.hostId;
    if (opCode == OpCode::MessageCommand && !AmIHost()) return;
    if (opCode == OpCode::SendGameData && AmIHost()) return;
    const CommandKind* kind = FindCommandKind(opCode);
    if (!kind) return Drop("its opcode is unknown");
    if (!fromHost && !kind->fromAnySeat) return Drop("it is not the host's");
    if (!fromHost && !texts_.Take(senderId, engine::Loop::Get().real.now)) return Drop("its seat sends too many");
    if (fromHost && AmIHost()) commandFlow_->NoteEcho(*text);
    received_.push_back({std::move(*text), senderId});
    DecodeReceived();
}

/// A text is judged by the phase that the commands before it lead to. So one that doesn't fit waits as long as any of
/// those has not started: a seat whose screen lags behind the host's loses nothing.
void OnlineGamePlayStrategy::DecodeReceived() {
    while (!received_.empty()) {
        std::string refusal;
        try {
            refusal = Decode(received_.front());
        } catch (const engine::JsonError&) {
            refusal = "it is malformed";
        }
        if (!refusal.empty() && gameModel.commandManager->CommandsCount() > 0) return;
        received_.pop_front();
        if (!refusal.empty()) Drop(refusal);
    }
}

std::string OnlineGamePlayStrategy::Decode(const Received& received) {
    const Json text = Json::Parse(received.text);
    const OpCode opCode = OpCodeOf(text);
    const CommandKind& kind = *FindCommandKind(opCode);
    std::string key = std::to_string(received.senderId) + received.text;
    if (accepted_.contains(key)) return "it came before";
    const TableShape table = gameModel.playerController.Shape();
    if (table.players == 0 && opCode != OpCode::SetupGame && opCode != OpCode::SendGameData)
        return "the match is not set up";
    if (auto reason = commandChecker.WhyRefused(text); !reason.empty()) return reason;

    auto command = kind.decode(gameModel, text, &table);
    if (!command) return "it names no seat";
    if (auto* message = dynamic_cast<MessageCommand*>(command.get());
        message && !StrategyActionsManager::IsFromActingSeat(gameModel, message->data, received.senderId))
        return "it speaks for another seat";
    if (auto* react = dynamic_cast<SendReactCommand*>(command.get());
        react && react->data.ids.Item2 != received.senderId)
        return "it speaks for another seat";

    accepted_.insert(std::move(key));
    if (AmIHost() && kind.next) command->RegisterOnComplete({commandFlow_.get(), kind.next});
    if (!kind.withinPhase) {
        lastReceivedCommand = received.text;
        ++commandFlow_->progress;
        gameModel.hasUnHandledChangeHost = false;
    }
    ForgetAnswered(*command);
    gameModel.commandManager->AddCommand(std::move(command));
    auto* overlay = gameModel.isLocalPlayer ? foundation::ServiceLocator::TryFind<ui::LoadingOverlay>() : nullptr;
    if (overlay) overlay->StopShowingLoadingOverlay();
    return "";
}

void OnlineGamePlayStrategy::Drop(const std::string& reason) {
    ++droppedTexts;
    LogWarning("A command text is dropped: {}", reason);
}

void OnlineGamePlayStrategy::DecodeCommandAndAddToHistory(const std::vector<std::string>& messages) {
    for (auto& message : messages) {
        try {
            const Json text = Json::Parse(EncryptionManager::Get().Decrypt(message).value_or(""));
            const CommandKind* kind = FindCommandKind(OpCodeOf(text));
            if (!kind || kind->opCode > OpCode::ChangeGameState) continue;
            auto command = kind->decode(gameModel, text, nullptr);
            command->FakeFinish();
            gameModel.commandManager->UpdateCommandHistory(std::move(command));
        } catch (const engine::JsonError&) {
            Drop("it can't be read");
        }
    }
}

void OnlineGamePlayStrategy::RestoreFromHistory(const std::vector<std::string>& messages) {
    if (IsEnd(lastReceivedCommand)) return;
    const auto end = std::ranges::find_if(
        messages, [](auto& message) { return IsEnd(EncryptionManager::Get().Decrypt(message).value_or("")); });
    auto snapshot = Replay({messages.begin(), end});
    gameModel.isEndQueued = end != messages.end();
    gameModel.joinedInProgress = !snapshot.gameData.playerControllerData.players.empty();
    if (gameModel.joinedInProgress) {
        snapshot.rejoinedUserId = gameModel.playerController.myId;
        DecodeCommandAndAddToHistory(messages);
        gameModel.commandManager->AddCommand(gameModel.Build(std::move(snapshot)));
        if (gameModel.isEndQueued) Receive(*end, transferer_.hostId);
    }
    HandleChangeHost();
}

// The host's time-outs

void OnlineGamePlayStrategy::SetTimerCallback() {
    gameModel.ports.common->SetTimeoutCallback({this, &OnlineGamePlayStrategy::CheckHostTimeout},
                                               {this, &OnlineGamePlayStrategy::AmIHost});
}

void OnlineGamePlayStrategy::SetOnTimeoutAction(OpCode wait) {
    const CommandKind* kind = FindCommandKind(wait);
    onTimeout_ = kind ? kind->afterWait : nullptr;
    std::erase_if(unanswered_, [](auto& sent) { return !sent.OutlivesPhase(); });
    if (auto port = gameModel.ports.common) port->SetHostTimeoutCallbackStop(!onTimeout_);
}

void OnlineGamePlayStrategy::CheckHostTimeout() {
    const auto step = std::exchange(onTimeout_, nullptr);
    if (step && AmIHost()) (commandFlow_.get()->*step)();
}

// Who is there

void OnlineGamePlayStrategy::ForgetAnswered(const BasicCommand& command) {
    const std::string request = RequestFor(command);
    if (request.empty()) return;
    const auto sent = std::ranges::find(unanswered_, request, [](auto& sent) { return sent.message.message; });
    if (sent != unanswered_.end()) unanswered_.erase(sent);
}

void OnlineGamePlayStrategy::HandleChangeHost() {
    gameModel.hasUnHandledChangeHost = true;
    commandFlow_->ForgetUnsent();
    // With the connection the news of a flight may have been lost, and nobody shall see one emote twice.
    if (transferer_.hostId == kNobody)
        std::erase_if(unanswered_, [](auto& sent) { return sent.answer == OpCode::AnnounceSendEmote; });
    for (auto& received : received_)  // an answer may be here, and wait for its turn
        engine::Guarded("hosted command", [&] {
            const Json text = Json::Parse(received.text);
            ForgetAnswered(*FindCommandKind(OpCodeOf(text))->decode(gameModel, text, nullptr));
        });
    for (auto& sent : std::vector(unanswered_))
        SendMessageToHost(sent.message, OpCode::Default);
    if (!AmIHost()) {
        if (agentType == AgentStatus::Host) agentType = AgentStatus::NonHost;
        return;
    }
    agentType = AgentStatus::Host;
    gameModel.commandInvoker->AddToPendingCommandList(
        {this, [this, progress = commandFlow_->progress] { ResumeAsHost(progress); }});
}

void OnlineGamePlayStrategy::ResumeAsHost(int progress) {
    const auto resumption = StrategyActionsManager::ManageNextActionBasedOnLastAction(gameModel, lastReceivedCommand);
    const Done resume{this, [=, this] { ExecuteEmptyCommandAsNewHost(resumption.step, progress); }};
    if (resumption.wait > 0)
        gameModel.ports.common->StartRetryWait(resumption.wait, resume);
    else
        resume();
}

/// The step is not taken if the match has moved on meanwhile, by a time-out or by a seat's answer.
void OnlineGamePlayStrategy::ExecuteEmptyCommandAsNewHost(CommandFlow::Step step, int progress) {
    auto command = gameModel.Build(EmptyCommandData());
    command->RegisterOnComplete({this, [=, this] {
                                     if (step && AmIHost() && commandFlow_->progress == progress)
                                         (commandFlow_.get()->*step)();
                                 }});
    gameModel.commandManager->AddCommand(std::move(command));
}

void OnlineGamePlayStrategy::HandleLeave(int playerId) {
    LogWarning("player with id: <<{}>> has LEFT", playerId);
    if (playerId < 0 || playerId > kGodSeat) return;
    auto& players = gameModel.playerController;
    players.AddOffline(playerId);
    const bool defendersAreGone = Contains(players.InQueuePlayerList, playerId) &&
                                  players.QueueWithoutLeadingOfflines(players.InQueuePlayerList).empty();
    if (gameModel.State() == GameStates::DefenseSpeaking && defendersAreGone) gameModel.SetState(GameStates::FinalVote);
    if (auto port = gameModel.ports.common) port->SetPlayerLeaveActive(playerId, players.IsPlayerInGame(playerId));
}

void OnlineGamePlayStrategy::HandleRejoin(int playerId) {
    if (playerId < 0 || playerId > kGodSeat) return;
    // After a restart its commands are numbered from 0 again, so a new one may have an earlier one's text.
    std::erase_if(accepted_, [seat = std::to_string(playerId) + "{"](auto& text) { return text.starts_with(seat); });
    auto& players = gameModel.playerController;
    players.RemoveFromOfflinesList(playerId);
    if (AmIHost()) {
        commandDealer_->SetShouldWaitSend(true);
        unhandledRejoinedPlayers_.push_back(playerId);
    }
    if (auto port = gameModel.ports.common) port->SetPlayerLeaveActive(playerId, false);
}

void OnlineGamePlayStrategy::SendDataToRejoinedPlayer(int rejoinedId) {
    if (unhandledRejoinedPlayers_.empty()) return LogInfo("NO unhandled rejoin user exists");
    SendDataWhenSettled(rejoinedId);
}

/// The receiver has dropped every command that was broadcast before the snapshot. So it gets those that aren't in it
/// once more. All who watch share one budget: whoever comes back to watch has a new seat each time.
void OnlineGamePlayStrategy::SendDataWhenSettled(int seat) {
    constexpr std::size_t kMostWaiting = 500;
    const bool watches = seat > kGodSeat;
    if (Contains(awaitSnapshot_, seat) || (watches && awaitSnapshot_.size() >= kMostWaiting)) return;
    awaitSnapshot_.push_back(seat);
    auto send = [this, seat] {
        std::erase(awaitSnapshot_, seat);
        commandFlow_->SendGameDataToRejoinedUser(seat);
        for (auto& sent : std::deque(commandFlow_->onTheirWay))
            transferer_.SendMessage(sent.opCode, sent.text, {seat});
        std::erase(unhandledRejoinedPlayers_, seat);
        commandDealer_->SetShouldWaitSend(false);
        commandDealer_->SendPendCommmand();
    };
    auto mayGetIt = [this, seat, watches] {
        const double now = engine::Loop::Get().real.now;
        return !gameModel.playerController.players.empty() &&
               (watches ? watchersSnapshots_.Take(now) : snapshots_.Take(seat, now));
    };
    gameModel.commandInvoker->AddToPendingCommandList({this, send}, {this, mayGetIt});
}

void OnlineGamePlayStrategy::HandleJoinedNewSpectator(int playerId) {
    const auto& spectators = gameModel.setup.spectators;
    const auto known = std::ranges::find(spectators, playerId, &PlayerData::userId);
    if (known == spectators.end()) LogInfo("The match's data doesn't name spectator {}", playerId);
    gameModel.playerController.AddPlayerModelAsSpectator(
        known != spectators.end() ? *known : PlayerData{.playerName = "spectator 1", .userId = playerId});
}

// The seat's requests

SeatActions OnlineGamePlayStrategy::Actions() {
    const Done exit{this, [this] { gameModel.exitRequested.Raise(); }};
    return {.getSpectatorsRole = {this, [this] { return gameModel.playerController.spectatorRoles; }},
            .getLastInquiryDate = {this, [this] { return gameModel.playerController.lastInquiryDate; }},
            .sendReact = {this, &OnlineGamePlayStrategy::SendReact},
            .requestChallenge = {this, &OnlineGamePlayStrategy::RequestChallenge},
            .acceptChallenge = {this, &OnlineGamePlayStrategy::AcceptChallenge},
            .sendEmote = {this, &OnlineGamePlayStrategy::SendEmote},
            .sendKillRequest = exit,
            .spectatorExitGame = exit};
}

void OnlineGamePlayStrategy::SendMessageToHost(MessageCommandData message, OpCode answer) {
    if (answer != OpCode::Default) unanswered_.push_back({message, answer});
    commandDealer_->SendCommandToUser(*gameModel.Build(std::move(message)), {transferer_.hostId});
}

}  // namespace hosted
