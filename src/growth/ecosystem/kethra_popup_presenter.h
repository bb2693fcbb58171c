#pragma once
#include "growth/ecosystem/kethra_config.h"
#include "growth/ecosystem/kethra_popup_view.h"
#include "growth/ecosystem/kethra_repository.h"

namespace growth::ecosystem {

/// What the presenters of one opening share.
struct KethraSession {
    engine::Own<KethraRepository> repository;
    KethraConfig config;
    ConfigTextProvider texts{config};
    int linkedGames = 0;  // gives each new link its order in the statistics
};

/// Fills one game's row, and links the player's account in that game.
class KethraGameRowPresenter final : public engine::Object {
public:
    KethraGameRowPresenter(Game game, KethraGameRowView& view, KethraSession& session);

private:
    void Fill();
    void OnLink();
    void OnInstall();
    void ShowLinkState();
    void ShowError(const std::string& message);
    engine::Task<> OnConfirm(KethraGameRowView& view);
    void ApplyLink(const LinkResult& link);

    Game game_;
    engine::Ref<KethraGameRowView> view_;
    KethraSession& session_;
    bool linking_ = false;
};

/// One opening of the popup: loads the games and the waiting rewards, shows them, and collects the rewards.
class KethraPopupPresenter final : public engine::Object {
public:
    KethraPopupPresenter(engine::Own<KethraRepository> repository, KethraConfig config);
    /// Throws when a load fails.
    engine::Task<> Initialize();
    void Present(KethraPopupView& view);

private:
    void ShowRows(KethraPopupView& view);
    void ShowPrizes(KethraPopupView& view);
    engine::Task<> OnCollect(engine::Ref<KethraPopupView> view);

    KethraSession session_;
    Ecosystem ecosystem_;
    std::vector<PendingReward> pending_;
    bool isWaiting_ = false;  // the player, for the claimed prizes
    std::vector<engine::Own<KethraGameRowPresenter>> rows_;
};

}  // namespace growth::ecosystem
