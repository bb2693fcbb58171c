#include "match/core/views/game_result.h"

#include "assets/avatars/avatar_image.h"
#include "engine/device/store.h"
#include "engine/kernel/template.h"
#include "foundation/data/data_manager.h"
#include "growth/micro_events.h"
#include "match/core/texts/locale_provider.h"
#include "ui/util/number_text.h"

using namespace engine;
using foundation::Data;
using foundation::Raise;

namespace match {

const TypeOf<RevealedRoleView> RevealedRoleView::type{"Vorn.RevealedRoleView",
    {Base<VornView>(), Field("content", &RevealedRoleView::content), Field("playerRoleText", &RevealedRoleView::playerRoleText),
     Field("boarder", &RevealedRoleView::boarder)}};
const TypeOf<OpenGameResultButtonView> OpenGameResultButtonView::type{"Vorn.OpenGameResultButtonView",
    {Base<VornView>(), Field("button", &OpenGameResultButtonView::button)}};
const TypeOf<ResultPlayerView> ResultPlayerView::type{"Vorn.ResultPlayerView",
    {Base<VornView>(), Field("portrait", &ResultPlayerView::portrait), Field("playerName", &ResultPlayerView::playerName), Field("role", &ResultPlayerView::role)}};
const TypeOf<GameResultView> GameResultView::type{"Vorn.GameResultView",
    {Base<PopupView>(), Field("continueButton", &GameResultView::continueButton), Field("talkButton", &GameResultView::talkButton),
     Field("resultTitle", &GameResultView::resultTitle), Field("winner", &GameResultView::winner),
     Field("players", &GameResultView::players), Field("resultTitleSprite", &GameResultView::resultTitleSprite),
     Field("resultFrameSprite", &GameResultView::resultFrameSprite), Field("avatarImage", &GameResultView::avatarImage),
     Field("seasonPassImage", &GameResultView::seasonPassImage), Field("coinCurrency", &GameResultView::coinCurrency),
     Field("cupCurrency", &GameResultView::cupCurrency), Field("seasonPassCurrency", &GameResultView::seasonPassCurrency),
     Field("starCurrency", &GameResultView::starCurrency), Field("matchFeedbackRow", &GameResultView::matchFeedbackRow)}};

Task<> RevealedRoleView::playScaleUpAnimation() {
    content->SetActive(true);
    content->rect.scale = {0, 0};
    return Tween::Scale(*content, {1, 1}, 0.3).Finished();
}

void OpenGameResultButtonView::SetOnButtonClickedAction(Callback<void()> action) { button->SetClick(this, std::move(action)); }

void GameResultView::SetCurrencies(const GameReward& reward) {
    for (auto& [label, amount] : {std::pair(coinCurrency, reward.coin), {cupCurrency, reward.cup}, {seasonPassCurrency, reward.seasonPass}, {starCurrency, reward.star}}) {
        label->GetNode().Parent()->SetActive(amount.has_value());
        if (!amount) continue;
        Tween::Kill(*label);
        Tween::Number(*label, 0, *amount, 3, [label](double now) {
            const auto shown = std::int64_t(std::lround(now));
            label->SetText((shown > 0 ? "+" : "") + ui::NumberText(shown));
        }).SetEase(Ease::OutCubic);
    }
}

void GameResultView::SetGameResultSprite(GameResultAssetUniqueId result) {
    auto& asset = GetAsset(result);
    resultTitleSprite->sprite = asset.resultTitleSprite;
    resultFrameSprite->sprite = asset.resultFrameSprite;
    resultTitle->SetText(GetText(result));

    constexpr auto kStarted = "ReportedStart2ndMatch", kSeen = "ReportedResult2ndGame";
    if (Data<foundation::IsThisUsersFirstGameplaySession>() == 1) {
        Raise(growth::MatchResultAfter1stGameFunnel(), this);
    } else if (Preferences::Int(kStarted) == 1 && Preferences::Int(kSeen) == 0) {
        Preferences::Set(kSeen, 1);
        Raise(growth::MatchResultAfter2ndGameFunnel(), this);
    }
}

void GameResultView::SetWinner(const std::string& text) {
    winner->SetText(text);
    winner->GetNode().SetActive(true);
}

ResultPlayerView& GameResultView::AddPlayer() {
    players->SetActive(true);
    return Templates::Build<ResultPlayerView>(*players);
}

void GameResultView::SetContinueButtonAction(Callback<void()> action) { continueButton->SetClick(this, std::move(action)); }
void GameResultView::SetTalkButtonAction(Callback<void()> action) { talkButton->SetClick(this, std::move(action)); }
void GameResultView::SetPlayerAvatar(const std::string& avatarId) { assets::AvatarImage::SetAvatarIcon(*avatarImage, avatarId); }

void GameResultView::ShowMatchFeedback() {
    matchFeedbackRow->SetActive(false);
    GameResultShown shown;
    shown.matchId = Data<foundation::RiziMatchId>();
    shown.row = matchFeedbackRow;
    if (!shown.matchId.empty() && !LocaleProvider::IsForeignLanguage()) Raise(shown, this);
}

}  // namespace match
