// A developer's panel that drives the relay's match-maker by hand. It uses the relay that the last way into a hosted
// match has named.
#include "engine/app/raw_keys.h"
#include "engine/view/button.h"
#include "engine/view/drop_down.h"
#include "engine/view/graphics.h"
#include "engine/view/text_input.h"
#include "foundation/application/scene_controller.h"
#include "foundation/devtools/dev_options.h"
#include "foundation/services/abstract_meta_gameplay_port.h"
#include "foundation/util/log.h"
#include "hosted/relay/nakama_manager.h"
#include "hosted/scene/game_play_manager.h"
#include "ui/popups/base_popup.h"

namespace hosted {

using engine::Field;
using engine::Operation;
using engine::Ref;
using engine::Task;
using foundation::LogInfo;
using foundation::ServiceLocator;

class Nakama_TestMetaController final : public engine::Object {
public:
    explicit Nakama_TestMetaController(NakamaMatchmaker& matchmaker) : matchmaker_(&matchmaker) {
        matchmaker.RegisterCallbackForMatchMakeSuccess({this, &Nakama_TestMetaController::OnMatchmakingSuccess});
    }

    void RequestToJoinAMatch(int minLobbySize, int maxLobbySize) {
        const MatchSettings settings{.minLobbySize = minLobbySize,
                                     .maxLobbySize = maxLobbySize,
                                     .minVersion = 1,
                                     .isPlayerOverAge = true,
                                     .isPlayerExperienced = true,
                                     .isAgeApplied = true,
                                     .isExperienceApplied = true};
        matchmaker_->RequestToFindAMatch(settings, relay::kTestMatchType).Forget();
    }
    // Each gives the current match's id afterwards, whether it succeeded or not.
    Task<std::string> MakeMatch() { return MatchIdAfter(matchmaker_->CreateMatch()); }
    Task<std::string> RejoinPreviousMatch() { return MatchIdAfter(matchmaker_->RejoinPreviousMatch()); }
    Task<std::string> JoinMatch(std::string id) { return MatchIdAfter(matchmaker_->JoinMatchOfID(std::move(id))); }
    void MakeOfflineMatch(int lobbySize) { OfflineMatchOptions::Get().lobbyCount = lobbySize; }
    std::string GetMatchmakedMatchID() const {
        return matchmaker_->matchmakingStatus == NakamaMatchmaker::Status::Done ? matchmaker_->GetMatchID() : "";
    }
    bool IsTheLobbyFullAndReady() const { return matchmaker_->IsTheLobbyFull(); }

private:
    Task<std::string> MatchIdAfter(Task<NakamaMatchmaker::JoinResult> joining) {
        co_await joining;
        co_return matchmaker_->GetMatchID();
    }
    void OnMatchmakingSuccess() {
        LogInfo("Match found successfully...");
        ServiceLocator::Find<foundation::SceneController>().RequestToChangeScene("Nakama__TestingGameplay");
    }

    Ref<NakamaMatchmaker> matchmaker_;
};

class Nakama_TestMetaView final : public ui::BasePopup {
public:
    static const engine::TypeOf<Nakama_TestMetaView> type;

    void OnCreate() override {
        BasePopup::OnCreate();
        if (!ServiceLocator::TryFind<NakamaManager>())
            ServiceLocator::Find<foundation::AbstractMetaGameplayPort>().SetupANewGameplaySession(/*isFriendly=*/false);
        Connect(ServiceLocator::Find<NakamaManager>()).Forget();
        engine::RawKeys::changed.Add(this, [this](const std::string& key, bool down) {
            if (down && key == "M") ShowMatchmadeId();
        });
    }

private:
    Task<> Connect(NakamaManager& relay) {
        co_await relay.HandleNakamaActivityPrequesites(/*isFriendlyMatch=*/false);
        controller_ = engine::Make<Nakama_TestMetaController>(*relay.matchmaker);
    }
    Task<> Show(engine::Label& label, Task<std::string> matchId) { label.SetText(co_await matchId); }

    void CreateMatch() {
        if (!controller_) return;
        matchmakeReqButton->interactable = false;
        Show(*createdMatchId, controller_->MakeMatch()).Forget();
    }
    void RejoinMatch() {
        LogInfo("Rejoin button clicked");
        if (controller_) Show(*joinedMatchId, controller_->RejoinPreviousMatch()).Forget();
    }
    void JoinMatch() {
        if (controller_) Show(*joinedMatchId, controller_->JoinMatch(matchidinput->Text())).Forget();
    }
    void FindMatch() {
        if (controller_) controller_->RequestToJoinAMatch(SizeIn(*minLobbySize), SizeIn(*maxLobbySize));
    }
    void MakeOfflineMatch() {
        if (controller_) controller_->MakeOfflineMatch(SizeIn(*offlineMatchLobbySize));
    }
    void ShowMatchmadeId() {
        if (controller_) matchmakeJointedMatchId->SetText(controller_->GetMatchmakedMatchID());
    }
    static int SizeIn(const engine::DropDown& list) {
        return std::stoi(list.options.at(std::size_t(list.Value())).text);
    }

    Ref<engine::TextInput> matchidinput;
    Ref<engine::Label> createdMatchId, joinedMatchId, matchmakeJointedMatchId;
    Ref<engine::DropDown> minLobbySize, maxLobbySize, offlineMatchLobbySize;
    Ref<engine::Button> matchmakeReqButton;
    engine::Own<Nakama_TestMetaController> controller_;
};

using TestView = Nakama_TestMetaView;
const engine::TypeOf<TestView> TestView::type{
    "Features.Hosted.Nakama_TestMetaView",
    {engine::Base<ui::BasePopup>(), Field("matchidinput", &TestView::matchidinput),
     Field("createdMatchId", &TestView::createdMatchId), Field("joinedMatchId", &TestView::joinedMatchId),
     Field("matchmakeJointedMatchId", &TestView::matchmakeJointedMatchId),
     Field("minLobbySize", &TestView::minLobbySize), Field("maxLobbySize", &TestView::maxLobbySize),
     Field("offlineMatchLobbySize", &TestView::offlineMatchLobbySize),
     Field("matchmakeReqButton", &TestView::matchmakeReqButton), Operation("CreateMatch", &TestView::CreateMatch),
     Operation("RejoinMatch", &TestView::RejoinMatch), Operation("JoinMatch", &TestView::JoinMatch),
     Operation("FindMatch", &TestView::FindMatch), Operation("MakeOfflineMatch", &TestView::MakeOfflineMatch)}};

const devtools::DevelopmentOptionsDefinition kRelayOptions{
    "Features.Hosted.RelayDevOptions",
    {{"Hosted", "Open Relay Test Panel", [] { foundation::Popups().OpenPopup<Nakama_TestMetaView>(); }}}};

}  // namespace hosted
