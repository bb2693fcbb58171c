#include "hosted/screen/seats/player_info_presenter.h"

#include "hosted/rules/session_services.h"
#include "hosted/screen/match_art.h"
#include "hosted/screen/widgets.h"
#include "inventory/cosmetics/cosmetic_views.h"
#include "match/core/views/game_result_view.h"
#include "match/roles/ties/chaos.h"
#include "match/roles/votes/vote_results.h"
#include "match/seats/reactions/challenges.h"
#include "match/seats/reactions/likes.h"
#include "match/seats/reactions/sticker_reaction.h"
#include "match/seats/widgets/action_views.h"
#include "match/seats/widgets/state_views.h"
#include "match/seats/widgets/vote_views.h"

using namespace engine;
using foundation::SoundType;

namespace hosted {
namespace {

match::PlayerRelativePositionToBoard BoardPositionOf(Side side) {
    using enum match::PlayerRelativePositionToBoard;
    constexpr std::array kBySide{West, East, North, South};
    return kBySide[std::size_t(side)];
}

/// A name that its plate has no room for runs through it, from where one begins to read.
void LetLongNameRun(PlayerNameIdOption& plate) {
    Node& text = plate.GetNode().At("PlayerNameText");
    auto& label = *text.Find<Label>();
    const double width = label.PreferredWidth();
    if (width <= text.rect.Size().x) return;
    Node& window = plate.GetNode().AddChild("Window");
    window.rect.CopyFrom(text.rect);
    window.Add<Mask>();
    text.MoveTo(window);
    const double start = label.style.direction == Direction::LeftToRight ? 0 : 1;
    text.rect.Stretch();
    text.rect.anchorMin.x = text.rect.anchorMax.x = text.rect.pivot.x = start;
    text.rect.sizeDelta.x = width;
    text.Add<PlayerNameAutoScroll>().mainText = &label;
}

/// Where a larger seat has more room: towards the middle of the table, away from its neighbours and the screen's edge.
/// The lowest seats have the sponsor's plate there, and also move apart. Those at the sides move down, off the name and
/// the role above them, unless the next speaker's mark is to be seen below.
Vec2 StepOfLargerSeat(Vec2 fromMiddle, Side side, bool isMarkBelow) {
    constexpr double kTowardsMiddle = 46, kDown = 40;
    constexpr Vec2 kApart{40, 38};
    if (side == Side::Down) return {std::copysign(kApart.x, fromMiddle.x), kApart.y};
    Vec2 step = fromMiddle * (-kTowardsMiddle / std::max(1.0, fromMiddle.Length()));
    if (side != Side::Up) step.y = isMarkBelow ? 0 : -kDown;
    return step;
}

LastMove CardOfFeature(OpCode feature) {
    switch (feature) {
    case OpCode::AnnounceRedCarpet: return LastMove::RedCarpet;
    case OpCode::AnnounceGreenPath: return LastMove::GreenPath;
    case OpCode::SetFinalShot: return LastMove::FinalShot;
    default: return LastMove::Default;
    }
}

}  // namespace

const TypeOf<PlayerInfoPresenter> PlayerInfoPresenter::type{
    "Features.Hosted.PlayerInfoPresenter", {Base<BasePresenter>(), Field("options", &PlayerInfoPresenter::options)}};

std::vector<Ref<PlayerInfoPresenter>> PlayerPresenterPresets::InstantiatePlayersObjects(int count, Node& parent) {
    std::vector<Ref<PlayerInfoPresenter>> seats;
    while (int(seats.size()) < count)
        seats.push_back(&Templates::Build<PlayerInfoPresenter>(parent));
    return seats;
}

PlayerInfoPresenter& PlayerInfoPresenter::Setup(const PlayerData& data, PlayerTransformSide anchor, Look look) {
    playerData_ = data;
    playerTransformSide = anchor;
    look_ = look;
    isDead_ = isDimmed_ = isEnlarged_ = isShrunkAway_ = isSelectable_ = isSelected_ = false;
    activeLastMove_ = OpCode::Default;
    reaction_.Kill();
    onEnableJobs_.clear();

    auto& place = *options->playerPositionConfigs.front();
    place.GetNode().DestroyChildren();
    place.playerRelativePositionToBoard = BoardPositionOf(anchor.side);
    options->CreatePlayerInfoViewParent(0, 0);

    auto& avatar = GetOption<match::AvatarIconView>();
    avatar.SetAvatarIcon(data.avatarId);
    avatar.SetSeat(data.userId, look.isThisMe);
    if (look.isGameplay) avatar.SetOnClickAction({this, &PlayerInfoPresenter::OnTap});
    auto& name = GetOption<PlayerNameIdOption>();
    name.SetPlayerName(data.playerName, data.profileTheme);
    if (look.isThisMe) name.SetPlayerNameBackgroundAsOwn();
    if (look.showId) SetGodUIText();
    LetLongNameRun(name);
    if (look.isGameplay && !look.isThisMe)
        GetOption<PlayerReportOption>().Setup(
            Id() + 1, {this, [this] { callbacks.onReport(Id(), playerData_.serverId, playerRoleType_); }});
    return *this;
}

/// The game master has a gavel where a player has a number.
void PlayerInfoPresenter::SetGodUIText() {
    auto& name = GetOption<PlayerNameIdOption>();
    if (Id() != kGodSeat) return GetOption<match::PlayerNumberView>().SetSeatNumber(Id() + 1, name);
    name.SetPlayerNameBackgroundAsGameMaster();
    GetOption<match::PlayerGameMasterOptionView>().Show();
}

void PlayerInfoPresenter::Show() {
    constexpr Vec2 kNormal{mainScale, mainScale};
    Node& node = GetNode();
    if (isEnlarged_ || isShrunkAway_) return;
    Tween::Kill(node);
    node.rect.scale = {0, 0};
    Sequence(node).Append(Tween::Scale(node, kNormal * 1.2, 0.15)).Append(Tween::Scale(node, kNormal, 0.07));
}

void PlayerInfoPresenter::SetScale(double scale, double seconds, Ease ease) {
    const double size = scale < 0 ? mainScale : scale;
    isShrunkAway_ = scale == 0;
    isEnlarged_ = false;
    Tween::Kill(GetNode());
    Tween::Move(GetNode(), {}, seconds);
    Tween::Scale(GetNode(), {size, size}, seconds).SetEase(ease);
}

/// Over its neighbours.
void PlayerInfoPresenter::DrawLast() {
    if (playerTransformSide.transform) playerTransformSide.transform->MakeLast();
}

/// The speaker's name and role stay readable, unless somebody's reaction lies over them.
void PlayerInfoPresenter::DrawLargerSeatLast() {
    if (!playerTransformSide.transform) return;
    const auto seats = playerTransformSide.transform->Parent()->FindAll<PlayerInfoPresenter>();
    if (std::ranges::any_of(seats, [](auto* seat) { return seat->reaction_.Running(); })) return;
    for (auto* seat : seats)
        if (seat->isEnlarged_) seat->DrawLast();
}

void PlayerInfoPresenter::MakeBiggerScale(bool state) {
    constexpr Vec2 kNormal{mainScale, mainScale};
    if (state) DrawLast();
    if (std::exchange(isEnlarged_, state) == state) return;
    isShrunkAway_ = false;
    Node& node = GetNode();
    Tween::Kill(node);
    const Vec2 fromMiddle = node.Parent()->rect.LocalPosition();
    const Side side = playerTransformSide.side;
    // The turns go down the left side, and a role that is shown covers the mark anyway.
    const bool isMarkBelow = side == Side::Left && fromMiddle.y >= 0 && !FindOption<PlayerRoleOption>();
    const Vec2 step = state ? StepOfLargerSeat(fromMiddle, side, isMarkBelow) : Vec2{};
    Sequence(node)
        .Append(Tween::Scale(node, kNormal * (state ? 1.55 : 1), 0.2))
        .Join(Tween::Move(node, step, 0.2))
        .Append(Tween::Scale(node, kNormal * (state ? 1.25 : 1), 0.1).SetEase(Ease::InSine));
}

PlayerInfoPresenter& PlayerInfoPresenter::SetupPublicRole(RoleList role, bool showVavuz, bool showHats) {
    playerRoleType_ = role;
    if (!showVavuz) return *this;
    GetOption<PlayerNameIdOption>().SetPlayerNameBackgroundAsVavuz();
    if (auto* number = FindOption<match::PlayerNumberView>()) number->SetPlayerNumberIconAsVavuz();
    SetHatActive(showHats);
    return *this;
}

void PlayerInfoPresenter::SetHatActive(bool state) {
    const bool wearsHat = state && IsVavuz(playerRoleType_);
    auto* hat = OptionFor<match::PlayerRoleCosmeticView>(wearsHat);
    if (!hat) return;
    if (!wearsHat)
        hat->HideRoleCosmetic();
    else if (playerRoleType_ == RoleList::Godfather)
        hat->SetPlayerRoleCosmeticAsGodFather();
    else if (playerRoleType_ == RoleList::DrLecter)
        hat->SetPlayerRoleCosmeticAsDoctorLecter();
    else
        hat->SetPlayerRoleCosmeticAsNormalVavuz();
}

void PlayerInfoPresenter::ShowPublicRoleUI(bool state) {
    const match::RoleType role = ToRoleType(playerRoleType_);
    const bool shown = state && role != match::RoleType::None;
    SetMark<PlayerRoleOption>(shown);
    if (!shown) return;
    auto& tag = GetOption<PlayerRoleOption>();
    tag.SetRoleText(GetMyRoleName());
    tag.medal->SetRole(role);
    tag.SetRoleSideCosmetic(InGameStaticConfigs::GetPublicRole(IsVavuz(playerRoleType_)));
    tag.playScaleUpAnimation().Forget();
}

void PlayerInfoPresenter::SetPlayerDim(bool state) {
    reaction_.Kill();
    if (std::exchange(isDimmed_, state) != state) GetOption<SeatVeilView>().SetDim(state);
}

void PlayerInfoPresenter::SetSpeakerActive(bool state, SpeechMarks marks) {
    if (isDead_ && state) return;
    if (auto* report = FindOption<PlayerReportOption>(); report && (!state || marks.canShowReport))
        report->SetDim(!state);
    MakeBiggerScale(state);
    SetMark<match::PlayerSpeakGlowView>(state);
    auto* speaker = OptionFor<PlayerSpeakerOption>(state);
    if (!speaker) return;
    if (!state) return speaker->HideView();
    speaker->GetNode().At("Window").SetActive(false);  // the seat has a ring of its own
    speaker->ShowView(&GetOption<PlayerNameIdOption>());
    speaker->SetMuteState(marks.isMute);
    CanMute(true);
}

void PlayerInfoPresenter::CanMute(bool state) {
    if (auto* speaker = FindOption<PlayerSpeakerOption>())
        speaker->SetMuteAction(state && !look_.isThisMe ? Done(this, &PlayerInfoPresenter::OnSpeakerClick) : Done());
}

void PlayerInfoPresenter::OnSpeakerClick() {
    if (auto* microphone = foundation::ServiceLocator::TryFind<MicrophoneManager>())
        GetOption<PlayerSpeakerOption>().SetMuteState(microphone->MutePlayerState(Id(), true));
}

void PlayerInfoPresenter::SetNextSpeakerActive(bool state) {
    if (state) {
        DrawLast();
        DrawLargerSeatLast();
    }
    SetMark<PlayerNextIconOption>(state);
}
void PlayerInfoPresenter::SetChallengeAccepted(bool state) { SetMark<PlayerChallengeAcceptedOption>(state); }
void PlayerInfoPresenter::SetSilenceActive(bool state) { SetMark<match::PlayerSilenceView>(state); }
void PlayerInfoPresenter::SetLeaveActive(bool state) { SetMark<match::PlayerConnectionView>(state); }
void PlayerInfoPresenter::SetTimerActive(bool state) { SetMark<SeatTimerView>(state); }

void PlayerInfoPresenter::SetTimer(double share) {
    if (auto* ring = FindOption<SeatTimerView>()) ring->SetAmount(share);
}

void PlayerInfoPresenter::SetInDefenceActive(bool state) {
    if (!state) return SetMark<PlayerDefenceOption>(false);
    if (auto& hammer = GetOption<PlayerDefenceOption>(); !hammer.GetNode().ActiveSelf()) hammer.Show();
}

void PlayerInfoPresenter::GoToInitialVoteState(PlayerGlowType glow, bool state) {
    MakeBiggerScale(state);
    SetGlowActive(glow, state);
}

void PlayerInfoPresenter::SetGlowActive(PlayerGlowType glow, bool state) {
    auto* light = OptionFor<match::PlayerHighlightView>(state);
    if (!light) return;
    if (!state) return light->HideHightlight();
    light->SetPlayerHighlightAsset(InGameStaticConfigs::GetPlayerGlow(glow));
    light->ShowHightlight();
}

void PlayerInfoPresenter::SetVotePresenterActive(bool state) {
    auto* hand = OptionFor<PlayerVoteOption>(state);
    if (!hand) return;
    if (state)
        hand->ShowVote(PlayerVoteOption::kFadeDuration);
    else
        hand->HideVote(PlayerVoteOption::kFadeDuration);
}

void PlayerInfoPresenter::SetVoteNumberActive(bool state, int voteNumber) {
    auto* count = OptionFor<PlayerVoteNumberOption>(state);
    if (!count) return;
    if (!state) return count->Hide();
    count->SetVotesCount(voteNumber);
    count->Show().Forget();
}

void PlayerInfoPresenter::SetHandshakeSelect(bool state, int playerId) {
    SetMark<PlayerHandshakeSelectedOption>(state);
    if (!state) return;
    auto& choice = GetOption<PlayerHandshakeSelectedOption>();
    choice.SetNumber(playerId + 1);
    choice.Show();
}

void PlayerInfoPresenter::SetRequestChallengeActive(bool canGiveChallenge) {
    auto& request = GetOption<PlayerChallengeOption>();
    request.ConfigureChallengeBtn({this, [this] { callbacks.acceptChallenge(Id()); }});
    request.SetIntractableState(canGiveChallenge);
    request.Show();
    SetPlayerDim(false);
}

void PlayerInfoPresenter::SetRequestChallengeDeactive() {
    auto* request = FindOption<PlayerChallengeOption>();
    if (!request || !request->GetNode().ActiveSelf()) return;
    request->Hide();
    SetPlayerDim(true);
}

void PlayerInfoPresenter::SetLastmoveActive(OpCode specialFeature, bool state) {
    const LastMove card = state ? CardOfFeature(specialFeature) : LastMove::Default;
    auto* icon = OptionFor<PlayerLastmoveOption>(card != LastMove::Default);
    if (!icon) return;
    if (card == LastMove::Default) return icon->Hide();
    activeLastMove_ = specialFeature;
    icon->Show(LastMoveConfig::GetLastMoveDetail(card).icon);
}

bool PlayerInfoPresenter::DeactiveFinalShotCard() {
    if (activeLastMove_ != OpCode::SetFinalShot) return false;
    SetLastmoveActive(OpCode::SetFinalShot, false);
    return true;
}

void PlayerInfoPresenter::SetDead(bool state, Grave grave) {
    if (std::exchange(isDead_, state) == state) return;
    SetSilenceActive(false);
    SetLeaveActive(false);
    SetSpeakerActive(false);
    SetInDefenceActive(false);
    for (auto* part : GetNode().FindAll<match::GreyingView>()) {
        if (!state)
            part->RestoreColors();
        else if (grave == Grave::Rises)
            part->SetGrayScale();
        else
            part->SetGrayScaleWithFastForward();
    }
    if (state)
        ShowGrave(grave == Grave::StandsThere).Forget();
    else if (auto* stone = FindOption<DeadPresenter>())
        stone->HideView();
}

void PlayerInfoPresenter::SetDeadActiveDelay(double delay) {
    onEnableJobs_.push_back(
        {this, [this, delay] { Wait(delay, {this, [this] { SetDead(true, Grave::StandsThere); }}); }});
}

void PlayerInfoPresenter::OnEnable() {
    for (auto& job : onEnableJobs_)
        job();
}

Task<> PlayerInfoPresenter::ShowGrave(bool atOnce) {
    const auto look = co_await match::Cosmetics::Grave("");
    if (!isDead_) co_return;
    auto& grave = GetOption<DeadPresenter>();
    grave.SetEliminated(look, playerData_.avatarId);
    grave.ShowView(atOnce);
}

void PlayerInfoPresenter::ShowReact(const std::string& react) {
    constexpr double kSecondsOfThumb = 1.5;
    constexpr double kSecondsOfPicture = 2;
    constexpr double kSecondsOfMovingSticker = 6;
    const auto sticker = IsSticker(react) ? inventory::StickerView::KindOf(react) : assets::StickerKind::Unknown;
    if (IsSticker(react) && sticker == assets::StickerKind::Unknown) return;
    const double seconds = !IsSticker(react)                       ? kSecondsOfThumb
                           : sticker == assets::StickerKind::Spine ? kSecondsOfMovingSticker
                                                                   : kSecondsOfPicture;
    DrawLast();
    if (IsSticker(react))
        GetOption<PlayerStickerOption>().ShowSticker(react, seconds);
    else if (react == kLike)
        GetOption<match::OtherLikeView>().Show(seconds);
    else
        GetOption<match::OtherDislikeView>().Show(seconds);
    if (!isDimmed_ && !reaction_.Running()) return;
    SetPlayerDim(false);
    reaction_ = Tween::Wait(*this, seconds).OnComplete(this, [this] {
        SetPlayerDim(true);
        DrawLargerSeatLast();
    });
}

void PlayerInfoPresenter::SetEmoteOptionEnabled(bool enabled) {
    if (emoteOption) emoteOption->SetEmoteEnabled(enabled);
}

void PlayerInfoPresenter::ChangeEmoteOptionIcon(const std::string& emoteName) {
    if (emoteOption) emoteOption->ChangeIcon(emoteName);
}

void PlayerInfoPresenter::ActiveSelector(bool sendInstantly) {
    isSelectable_ = true;
    sendInstantly_ = sendInstantly;
}

void PlayerInfoPresenter::DeactivateSelected() {
    if (std::exchange(isSelected_, false)) ShowSelector({}, false);
}

void PlayerInfoPresenter::SetGodSelected(bool state) {
    ShowSelector(match::PlayerSelectorAssetIdentifier::GameMaster, state);
}

void PlayerInfoPresenter::ShowSelector(match::PlayerSelectorAssetIdentifier mark, bool state) {
    auto* selector = OptionFor<match::PlayerSelectionView>(state);
    if (!selector) return;
    if (state) selector->SetSelectorIndicatorAsset(mark);
    selector->SetSelectionState(state);
}

void PlayerInfoPresenter::OnTap() {
    if (isSelectable_)
        OnSelect();
    else
        callbacks.tapped(*this);
}

void PlayerInfoPresenter::OnSelect() {
    isSelected_ = !isSelected_;
    const int choice = isSelected_ ? Id() : kNobody;
    ShowSelector(InGameStaticConfigs::GetSelectorSprite(selectorType_), isSelected_);
    foundation::PlaySound(isSelected_ ? SoundType::SelectPlayer : SoundType::CancelButton);
    callbacks.selected(choice);
    callbacks.stopTimer(choice, sendInstantly_);
}

}  // namespace hosted
