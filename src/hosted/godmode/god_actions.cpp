#include "hosted/godmode/god_actions.h"

#include "engine/device/texts.h"
#include "engine/kernel/template.h"
#include "engine/kernel/world.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/util/log.h"
#include "hosted/rules/game_model.h"
#include "hosted/scene/game_play_manager.h"
#include "hosted/screen/widgets.h"
#include "match/core/texts/seat_number.h"
#include "ui/toasts/toasts.h"
#include "ui/util/button_look.h"

namespace hosted {

using namespace engine;
using foundation::Popups;

namespace {

using Strategy = OnlineGamePlayStrategy;

struct GodActionKind {
    const char* service;
    const char* approval;  // the popup that asks; null: the action is sent at once
    const char* question;
    const char* picture;
    bool (Strategy::*isAllowed)() const = nullptr;
    const char* limitNotice = nullptr;
};

const GodActionKind& KindOf(GodAction action) {
    static constexpr GodActionKind kKinds[] = {
        {"Warning_PublicService", "Popup_WarningPublic", "warningPublicText", "warning"},
        {"Warning_PrivateService", "Popup_WarningPrivate", "warningPrivateText", "warning"},
        {"Silent_PlayerService", "Popup_SilentPlayer", "silentPlayerText", "no_talking"},
        {"Skip_PlayerService", "Popup_SkipPlayer", "skipPlayerText", "stopwatch"},
        {"Kick_InstantService", "Popup_KickInstant", "kickInstantText", "door", &Strategy::CanGodUseKickAbility,
         "Popup_KickLimitNotice"},
        {"Kick_EndOfNightService", "Popup_KickEndOfNight", "kickEndOfNightText", "sunrise",
         &Strategy::CanGodUseKickAbility, "Popup_KickLimitNotice"},
        {"VotePermission_PlayerService", "Popup_VotePermission", "votePermissionText", "vote",
         &Strategy::CanGodTakeVotePermission, "Popup_VotePermissionLimitNotice"},
        {"SpeakPermission_GodService", nullptr, nullptr, "microphone", &Strategy::CanGodChallenge,
         "Popup_SpeakPermissionNotice"},
    };
    return kKinds[std::size_t(action)];
}

}  // namespace

const TypeOf<WarningComponent> WarningComponent::type{
    "Features.Hosted.WarningComponent",
    {Base<ui::ComponentAbstract>(), Field("identifier", &WarningComponent::identifier)}};
const TypeOf<SilentComponent> SilentComponent::type{
    "Features.Hosted.SilentComponent",
    {Base<ui::ComponentAbstract>(), Field("identifier", &SilentComponent::identifier)}};
const TypeOf<SkipComponent> SkipComponent::type{
    "Features.Hosted.SkipComponent", {Base<ui::ComponentAbstract>(), Field("identifier", &SkipComponent::identifier)}};
const TypeOf<KickComponent> KickComponent::type{
    "Features.Hosted.KickComponent", {Base<ui::ComponentAbstract>(), Field("identifier", &KickComponent::identifier)}};
const TypeOf<VotePermissionComponent> VotePermissionComponent::type{
    "Features.Hosted.VotePermissionComponent",
    {Base<ui::ComponentAbstract>(), Field("identifier", &VotePermissionComponent::identifier)}};
const TypeOf<SpeakPermissionComponent> SpeakPermissionComponent::type{
    "Features.Hosted.SpeakPermissionComponent",
    {Base<ui::ComponentAbstract>(), Field("identifier", &SpeakPermissionComponent::identifier)}};
const TypeOf<Popup_Approval> Popup_Approval::type{
    "Features.Hosted.Popup_Approval",
    {Base<MatchPopup>(), Field("title", &Popup_Approval::title), Field("text", &Popup_Approval::text),
     Field("picture", &Popup_Approval::picture), Field("portrait", &Popup_Approval::portrait),
     engine::Operation("OnYesPressed", &Popup_Approval::OnYesPressed),
     engine::Operation("OnNoPressed", &Popup_Approval::OnNoPressed)}};
const TypeOf<Popup_GodActNotice> Popup_GodActNotice::type{
    "Features.Hosted.Popup_GodActNotice",
    {Base<MatchPopup>(), Field("title", &Popup_GodActNotice::title), Field("text", &Popup_GodActNotice::text),
     Field("picture", &Popup_GodActNotice::picture)}};
const TypeOf<Show_PopupService> Show_PopupService::type{"Features.Hosted.Show_PopupService",
                                                        {Base<ui::ComponentAbstract>()}};

void Show_PopupService::Operation() {
    if (!dto.PopupType) throw std::invalid_argument("no popup is named");
    Popups().OpenPopupUntyped(*dto.PopupType);
}

void Show_PopupService::HandleException(const std::exception&) {
    auto* top = Popups().CurrentPopup();
    if (top && top->GetType() == dto.PopupType) Popups().ClosePopup(top);
}

int GetGodTargetID() {
    auto* strategy = GamePlayManager::Strategy();
    if (!strategy) return kNobody;
    const auto& players = strategy->gameModel.playerController;
    const int target = players.GetGodTargetId(strategy->GetCommandFlow().currentSpeakerId);
    return players.IsAlive(target) ? target : kNobody;
}

void GodActionComponent::Operation() {
    auto* strategy = GamePlayManager::Strategy();
    if (!strategy) throw std::runtime_error("no hosted match runs");
    const GodAction action = Action();
    const GodActionKind& kind = KindOf(action);
    const auto& players = strategy->gameModel.playerController;
    if (kind.isAllowed && !(strategy->*kind.isAllowed)()) {
        foundation::LogInfo("cant use ability");
        return Popup_GodActNotice::Show(kind.limitNotice, kind.picture);
    }
    if (!kind.approval) {
        foundation::LogInfo("Challenge has given!");
        return strategy->HandleSendingGodAction(action, players.GetGodId());
    }
    const int target = GetGodTargetID();
    if (target == kNobody) return ui::Toast(Texts::Get("hosted_master.no_target"));
    if (Popups().GetPopup<Popup_Approval>()) return;
    if (auto* popup = Popups().OpenPopup<Popup_Approval>()) popup->Setup(action, target);
}

void GodActionComponent::HandleException(const std::exception&) {
    if (Action() != GodAction::EndOfNightKick && Action() != GodAction::SkipSpeakTurn)
        ui::Toast(ui::ToastKey::OperationFailed);
}

std::string GodActionComponent::ServiceName() const { return KindOf(Action()).service; }

void Popup_Approval::Setup(GodAction action, int targetId) {
    action_ = action;
    targetId_ = targetId;
    const GodActionKind& kind = KindOf(action);
    const RoleList role = GamePlayManager::Strategy()->gameModel.playerController.GetRole(targetId);
    GetNode().name = kind.approval;
    title->SetKey("hosted_master.titles." + GetNode().name);
    text->SetKey(std::string("hosted_master.GameplayStaticTexts.") + kind.question,
                 {match::SeatNumber(targetId), PresenterUtility::TranslateRoleToPersian(role)});
    if (action == GodAction::PublicWarning)
        SetupWarningCard();
    else
        picture->sprite = Sprite::Named(kind.picture);
    ShowPlayer(*portrait, SeatedPlayer(targetId));
    Node& buttons = GetNode().At("Panel/Buttons");
    if (action == GodAction::InstantKick || action == GodAction::EndOfNightKick)
        ui::ArrangeAnswers(buttons.At("No"), buttons.At("Yes"), "button.red");
    HoldButtonsBack();
}

void Popup_Approval::SetupWarningCard() {
    picture->SetEnabled(false);
    Templates::Build<WarnPresenter>(picture->GetNode()).PlayAnimation("Move", /*loop=*/false);
}

void Popup_Approval::OnYesPressed() {
    auto* strategy = GamePlayManager::Strategy();
    if (!CloseWithAnswer() || !strategy) return;
    if (strategy->GetCommandFlow().AllowsGodAction(action_, targetId_))
        strategy->HandleSendingGodAction(action_, targetId_);
    else  // the speech or the player's match has ended behind the question
        ui::Toast(Texts::Get("hosted_master.too_late"));
}

void Popup_GodActNotice::Show(IScreenPort::Notice notice, int targetId) {
    static constexpr const char* kPictures[] = {"warning", "warning", "stopwatch", "door",
                                                "door",    "vote",    "vote",      "no_talking"};
    Show("Popup_" + EnumName(notice) + "Notice", kPictures[std::size_t(notice)], targetId);
}

void Popup_GodActNotice::Show(const std::string& name, const std::string& pictureName, int targetId) {
    const std::string key = "hosted_master.notices." + name;
    const std::string message = Texts::Get(key, {match::SeatNumber(targetId)});
    for (auto* open : World::Get().FindAll<Popup_GodActNotice>())
        if (open->GetNode().name == name) return open->text->SetText(message);
    auto* popup = Popups().OpenPopup<Popup_GodActNotice>();
    if (!popup) return;
    popup->GetNode().name = name;
    popup->title->SetKey("hosted_master.titles." + name);
    popup->text->SetText(message);
    popup->picture->sprite = Sprite::Named(pictureName);
    if (name != "Popup_KickInstantNotice") popup->HoldButtonsBack();
}

}  // namespace hosted
