/*
 * Runs one opening of the popup, from loading to collecting. Initialize must finish before
 * Present, which only shows what it stored. Present gives each game a row presenter of its own,
 * and all of them share the session's repository, texts and count of linked games. Linking stays
 * within a row, while collecting locks the whole popup, redraws the prizes and refreshes the
 * wallet. Both turn failures into messages for the player.
 */
#include "growth/ecosystem/kethra_popup_presenter.h"

#include "engine/device/device.h"
#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "foundation/analytics/micro_events.h"
#include "growth/download_into.h"
#include "net/http/send_once.h"
#include "rewards/result/wallet_refresh.h"
#include "ui/loading/loading_overlay.h"
#include "ui/toasts/toasts.h"

using namespace engine;
using foundation::Raise;

namespace growth::ecosystem {

// Linking and changing an ID share one handler, since both just ask for an ID. Cancelling goes
// back to whatever game_ says, so a linked game returns to its linked look.
KethraGameRowPresenter::KethraGameRowPresenter(Game game, KethraGameRowView& view, KethraSession& session)
    : game_(std::move(game)), view_(&view), session_(session) {
    Fill();
    ShowLinkState();
    view.linkButton->clicked.Add(this, &KethraGameRowPresenter::OnLink);
    view.changeIdButton->clicked.Add(this, &KethraGameRowPresenter::OnLink);
    view.installButton->clicked.Add(this, &KethraGameRowPresenter::OnInstall);
    view.cancelButton->clicked.Add(this, &KethraGameRowPresenter::ShowLinkState);
    view.confirmButton->clicked.Add(this, [this] { OnConfirm(*view_).Forget(); });
}

void KethraGameRowPresenter::Fill() {
    const auto& texts = session_.texts;
    view_->gameNameText->SetText(game_.DisplayName);
    view_->rewardsTitleText->SetText(texts.Text("rewardsTitle"));
    view_->SetRewards(texts.WinCaption(game_), texts.PurchaseCaption(game_));
    view_->descriptionText->SetText(texts.Text("rowDescription"));
    view_->fieldLabelText->SetText(texts.Text("fieldLabel"));
    view_->idInputField->placeholder->SetText(Texts::Fill(texts.Text("inputPlaceholder"), {game_.Prefix}));
    // A blank tooltip leaves the template's text in place.
    if (!IsBlank(game_.Tooltip)) view_->tooltip->text->SetText(game_.Tooltip);
    // The build's icon shows at once and the downloaded one replaces it later. If both are absent,
    // the template's picture stays.
    if (const Sprite icon = session_.config.GameIcon(game_.Prefix)) view_->gameIcon->sprite = icon;
    DownloadInto(*view_->gameIcon, game_.IconUrl).Forget();
}

void KethraGameRowPresenter::OnLink() {
    view_->idInputField->Set("");
    view_->SetState(RowState::Confirming);
}

void KethraGameRowPresenter::OnInstall() {
    // Raised before the store is tried, so a press counts even when no store page opens.
    Raise(analytics::KethraInstallButtonEvent(game_.Prefix), this);
    if (!VornStoreLauncher::Open(game_.DownloadLinks)) ui::Toast(session_.texts.Text("no_store"));
}

void KethraGameRowPresenter::ShowLinkState() {
    view_->linkedIdText->SetText(game_.IsLinked ? game_.LinkedAppId : "");
    view_->SetState(game_.IsLinked ? RowState::Linked : RowState::Unlinked);
}

void KethraGameRowPresenter::ShowError(const std::string& message) {
    view_->errorText->SetText(message);
    view_->SetState(RowState::Error);
}

Task<> KethraGameRowPresenter::OnConfirm(KethraGameRowView& view) {
    const std::string id = view.idInputField->Text();
    // This check stands before the lock below, so leaving here does not block the next attempt.
    if (IsBlank(id)) co_return ShowError(session_.texts.Text("emptyIdError"));
    // Lets one request run at a time: a second call finds true and leaves without touching the
    // first one's state.
    if (std::exchange(linking_, true)) co_return;
    view.confirmButton->interactable = false;
    try {
        auto request = session_.repository->LinkAccount(game_.Id, id);
        request.StopWith(view);
        ApplyLink(co_await request);
    } catch (const LinkException& refusal) {
        ShowError(refusal.what());
    } catch (const std::exception&) {
        ShowError(session_.texts.Text("serverError"));
    }
    // Reached after success and after either caught failure, so the player can confirm again.
    view.confirmButton->interactable = true;
    linking_ = false;
}

void KethraGameRowPresenter::ApplyLink(const LinkResult& link) {
    // The old value decides which event is raised. With two games linked at loading, a first link
    // in a third game reports 3, while changing an existing link raises the other event and leaves
    // the count alone.
    const bool wasLinked = std::exchange(game_.IsLinked, true);
    game_.LinkedAppId = link.TargetAppId;
    ShowLinkState();
    if (wasLinked)
        Raise(analytics::KethraChangeLinkEvent(game_.Prefix), this);
    else
        Raise(analytics::KethraAccountLinkingSuccessEvent(game_.Prefix, ++session_.linkedGames), this);
}

// The session's texts are built from its config by their default initializer, which works because
// config is declared, and so filled, before them.
KethraPopupPresenter::KethraPopupPresenter(Own<KethraRepository> repository, KethraConfig config)
    : session_{std::move(repository), std::move(config)} {}

Task<> KethraPopupPresenter::Initialize() {
    ecosystem_ = co_await session_.repository->GetEcosystem();
    // Counts the links that exist already, so new ones in this opening are numbered after them.
    session_.linkedGames = int(std::ranges::count_if(ecosystem_.Games, &Game::IsLinked));
    pending_ = co_await session_.repository->GetPendingRewards();
}

void KethraPopupPresenter::Present(KethraPopupView& view) {
    const auto& texts = session_.texts;
    const auto& config = session_.config;
    view.titleText->SetText(texts.Text("popupTitle"));
    view.selfIdLabelText->SetText(texts.Text("selfIdLabel"));
    view.selfIdValueText->SetText(ecosystem_.SelfId);
    view.introText->SetText(texts.Text("intro"));
    view.footerText->SetText(texts.Text("footer"));
    view.ConfigureTooltip(config.tooltipSprite, config.tooltipText, config.tooltipDurationSeconds);
    ShowRows(view);
    ShowPrizes(view);
    view.copyButton->clicked.Add(this, [this] { Device::Get().SetClipboard(ecosystem_.SelfId); });
    view.collectButton->clicked.Add(this, [this, &view] { OnCollect(&view).Forget(); });
    // Hands the popup back to the player before the claim has ended. Clearing isWaiting_ keeps
    // OnCollect from showing its own error toast or closing the popup later. The reference is
    // tested because the popup may be gone by then.
    foundation::Listen<net::OutcomeIsSought>(this, [this, shown = Ref<KethraPopupView>(&view)] {
        isWaiting_ = false;
        if (shown) shown->SetInteractable(true);
    });
}

void KethraPopupPresenter::ShowRows(KethraPopupView& view) {
    view.noGamesText->GetNode().SetActive(ecosystem_.Games.empty());
    for (auto& game : ecosystem_.Games) {
        auto& row = Templates::Build<KethraGameRowView>(*view.rowsContainer);
        row.GetNode().name = game.Prefix;
        row.Show();
        // The row presenter takes a copy of the game, so a later link changes that copy and not
        // ecosystem_. It must be kept in rows_, because the row's buttons call into it.
        rows_.push_back(Make<KethraGameRowPresenter>(game, row, session_));
    }
}

// Also runs after a claim, when pending_ is empty: the old entries go and the introduction takes
// the summary's place.
void KethraPopupPresenter::ShowPrizes(KethraPopupView& view) {
    view.prizeEntriesContainer->DestroyChildren();
    view.SetHasPendingRewards(!pending_.empty());
    for (auto& prize : SummarizePrizes(pending_)) {
        auto& entry = Templates::Build<KethraPrizeEntryView>(*view.prizeEntriesContainer);
        entry.titleText->SetText(prize.title);
        for (auto& item : prize.items) {
            auto& chip =
                entry.AddCurrency(std::to_string(item.Amount), session_.config.CurrencyIcon(item.Name), item.Name);
            DownloadInto(*chip.currencyIcon, item.CurrencyImageUrl).Forget();
        }
    }
}

/// Goes on after the popup has closed: what the server gives must still show in the wallet. When the player no longer
/// waits, a toast has told the outcome.
Task<> KethraPopupPresenter::OnCollect(Ref<KethraPopupView> view) {
    isWaiting_ = true;
    view->SetInteractable(false);
    try {
        // The overlay belongs to the try block, so it is gone before a toast appears or the wallet
        // refresh starts.
        const ui::Loading loading(Texts::Get("busy.prize"));
        co_await session_.repository->ClaimAll();
    } catch (const std::exception&) {
        // The popup may have closed during the wait, so the reference is tested after each one.
        if (view) view->SetInteractable(true);
        if (isWaiting_) ui::Toast(session_.texts.Text("serverError"));
        co_return;
    }
    Raise(analytics::KethraClaimRewardEvent(), this);
    // Must come before ShowPrizes, which would otherwise draw the claimed prizes again.
    pending_.clear();
    if (view) {
        ShowPrizes(*view);
        view->SetInteractable(true);
    }
    co_await rewards::RefreshWalletAndHud();
    // The popup stays open if the player was released during the claim, since they may be busy
    // with it.
    if (view && isWaiting_) view->Close();
}

}  // namespace growth::ecosystem
