#pragma once
#include "account/user/user_model_container.h"
#include "engine/kernel/enums.h"
#include "inventory/wallet/inventory_wallet_container.h"
#include "practice/clans/clan_book.h"
#include "social/clans/actions/membership_actors.h"
#include "social/clans/actions/tag_actors.h"
#include "social/clans/data/setupers.h"
#include "social/clans/server/clan_data_getter_requester_service.h"
#include "test/support/start_test.h"

namespace test {

/// The whole game at home, with a player who has no clan and 500 coins.
class ClansTest : public StartTest {
protected:
    // Clans of resources/practice/clans.json
    static constexpr int kOpenClan = 1, kRequestOnlyClan = 2, kClosedClan = 4;

    void SetUp() override {
        Launch();
        ASSERT_TRUE(ComesHome());
        foundation::Listen<social::clans::UserClanState>(
            listener_.get(), [this](const auto& state) { clanStates.push_back(state.DoesUserHaveClan()); });
    }
    template <class T> T Await(const engine::Task<T>& task) {
        EXPECT_TRUE(RunUntil([&] { return task.Done(); }));
        return task.await_resume();
    }
    social::clans::ClanLoadResult Load() {
        return Await(social::clans::ClanDataGetterRequesterService::Get().LoadClan());
    }
    practice::ClanBook Book() { return practice::ClanBook(server); }

    /// Founds a clan on the server, with the member 123 and the requests of 127 and 132, and loads it.
    std::int64_t FoundClan() {
        const std::int64_t clan = Book().Found({.name = "یاران", .joinState = "request_only", .avatar = 1}, OwnId());
        Book().AddMember(clan, 123);
        Book().AddRequest(clan, 127);
        Book().AddRequest(clan, 132);
        EXPECT_EQ(Load(), social::clans::ClanLoadResult::Loaded);
        return clan;
    }
    std::int64_t OwnId() const { return foundation::ServiceLocator::Find<account::UserModelContainer>().User().id; }
    int CoinsOnDevice() const {
        return foundation::ServiceLocator::Find<inventory::InventoryWalletContainer>().AmountOf("coin");
    }
    std::int64_t CoinsOnServer() { return server.players.Amount(OwnId(), "coin"); }
    /// Moves the calendars of the device and the server.
    void Pass(std::chrono::milliseconds time) {
        RunFor(1);  // lets a token renewal end, whose new token would be stale at once
        epoch += time.count();
        RunFor(0.1);
    }

    /// Runs an action, and gives the name of its outcome, or the text of a RequesterFailureError.
    template <class Succeeded, class Failed> std::string OutcomeOf(const std::function<void()>& act) {
        using namespace social::clans;
        const auto listener = engine::Make<engine::Object>();
        std::string outcome;
        Notifier<Succeeded>().RegisterListener(listener.get(), [&](const auto&... told) { outcome += Name(told...); });
        Notifier<Failed>().RegisterListener(listener.get(), [&](const auto& told) { outcome += Name(told); });
        act();
        RunUntil([&] { return !outcome.empty(); });
        RunFor(0.2);  // for a second outcome, of which there should be none
        return outcome;
    }

    std::vector<bool> clanStates;  // of each UserClanState

private:
    static std::string Name(const social::clans::ClanActionSucceedResult& result) {
        return engine::EnumName(result.kind);
    }
    static std::string Name(const social::clans::ClanActionFailureResult& result) {
        const bool hasText = result.kind == social::clans::FailureKind::RequesterFailureError;
        return hasText ? result.errorMessage : engine::EnumName(result.kind);
    }
    static std::string Name(const auto&...) { return "done"; }
    engine::Own<engine::Object> listener_ = engine::Make<engine::Object>();
};

}  // namespace test
