#pragma once
#include "match/roles/auction/special_challenge_presenter.h"

namespace match {

/// A developer's panel with a button for each message of the auction, which reaches the presenters as if from a server.
class SpecialChallengeSimulator final : public engine::Component {
public:
    static const engine::TypeOf<SpecialChallengeSimulator> type;
    void OnCreate() override;

private:
    void AddButton(const std::string& name, std::function<void()> operation);
    template <class R> void Dispatch(R response);
    std::vector<Inventory::Currency> PriceOptions() const;
    void OpenAuction();
    void BidBy(int player);
    void AuctionWonBy(int player);
    void SendSpeaking(int player);
    int LastOwner() const;
    engine::Task<> RunFullFlow();

    engine::Ref<engine::Node> buttons;
    bool sendAsRejoin_ = false;
    int currentPrice_ = 0;
    int lastOwnerId_ = GameModel::kNobody;
};

/// The auction in a scene of its own: three made-up players, an empty wallet, and no server, seats, toasts or sounds.
class SpecialChallengeTestRig final : public engine::Component {
public:
    static const engine::TypeOf<SpecialChallengeTestRig> type;
    static constexpr auto kScene = "SpecialChallengeTestRig";
    void OnStart() override;

private:
    void Leave();

    engine::Ref<MatchScreen> screen;
    engine::Own<engine::Object> server_;
    engine::Own<GameModel> model_;
    engine::Own<SpecialChallengePresenter> presenter_;
};

}  // namespace match
