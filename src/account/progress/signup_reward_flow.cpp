/*
 * Keeps on the device which steps of the sign-up reward are still to come, and presents the
 * reward. OnProfileSaving stores both steps as pending, ShowReward clears the first through Claim,
 * and OnForcedStartTapped clears both and releases the popup queue. The state is read from the
 * preferences at each question, so a restarted game finds its place again. Questions go through
 * Current, which checks account and name, while changes to a stored state start from Load.
 */
#include "account/progress/signup_reward_flow.h"

#include "engine/device/store.h"
#include "engine/kernel/record.h"
#include "foundation/analytics/ftue_funnel.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/util/log.h"
#include "inventory/wallet/inventory_wallet_container.h"
#include "rewards/receiver/reward_receiver_service.h"
#include "ui/navigation/meta_hud_controller.h"

using namespace foundation;
using analytics::FtueFunnel;
using engine::Task;

namespace account {
namespace {

constexpr auto kKey = "SignupReward.State.v1";

/// As it is stored on the device. It belongs to one account.
struct State {
    std::string accountId;
    bool rewardPending = false, forcedStartPending = false;
    FIELDS(accountId, rewardPending, forcedStartPending)

    static State Load() {
        const std::string stored = engine::Preferences::Text(kKey);
        if (stored.empty()) return {};
        try {
            return engine::FromJson<State>(engine::Json::Parse(stored));
        } catch (const std::exception& e) {
            // Text that can't be read counts as nothing pending, so the player goes on without the
            // reward scene.
            LogWarning("[SignupReward] The kept state can't be read: {}", e.what());
            return {};
        }
    }
    void Save() {
        engine::Preferences::Set(kKey, engine::ToJson(*this).Text());
        engine::Preferences::Flush();
    }
    /// The stored state, unless it is another account's or its profile was never saved.
    static State Current() {
        State state = Load();
        if (!state.rewardPending && !state.forcedStartPending) return state;
        const std::string& account = Data<UUID>();
        // As long as no account is known, the state can't be told to be another's and is kept.
        // Once it is dropped, the queue hold goes with it, so even a plain question such as
        // IsRewardPending can write here.
        if (!account.empty() && account != state.accountId) {
            LogInfo("[SignupReward] Another account signed in; dropping the pending signup reward flow.");
            state = {};
            state.Save();
            SignupRewardFlow::HoldPopupQueue(false);
        }
        // The stored state is only hidden, not erased: it counts again as soon as the profile has
        // a name.
        return Data<ProfileName>().empty() ? State() : state;  // the server never got the profile
    }
};

void Claim() {
    State state = State::Load();
    // Saves only if the reward was still pending, and leaves the forced start as it is.
    if (std::exchange(state.rewardPending, false)) state.Save();
}

ui::MetaHUDController* Hud() { return ServiceLocator::TryFind<ui::MetaHUDController>(); }

/// The counters stand still until the reward has reached them.
struct SuspendedCounters {
    SuspendedCounters() {
        if (auto* hud = Hud()) hud->SetCurrencyRefreshSuspended(true);
    }
    ~SuspendedCounters() {
        // The services may already be gone when the game shuts down.
        auto* hud = ServiceLocator::IsInited() ? Hud() : nullptr;
        if (!hud) return;
        hud->SetCurrencyRefreshSuspended(false);
        // An exception that left a destructor would end the program, so the refresh runs guarded.
        engine::Guarded("the wallet on the home screen", [&] { hud->UpdateHUDData(); });
    }
    SuspendedCounters(const SuspendedCounters&) = delete;
};

}  // namespace

bool SignupRewardFlow::IsEligible() { return FtueFunnel::IsNewUserInFunnel(); }
bool SignupRewardFlow::IsRewardPending() { return State::Current().rewardPending; }
bool SignupRewardFlow::IsForcedStartPending() { return State::Current().forcedStartPending; }
// The second half covers the time before the profile has a name, when Current reports nothing
// pending.
bool SignupRewardFlow::IsWalletMasked() { return IsRewardPending() || (Data<ProfileName>().empty() && IsEligible()); }

bool SignupRewardFlow::OnProfileSaving() {
    if (!IsEligible()) return false;
    State{.accountId = Data<UUID>(), .rewardPending = true, .forcedStartPending = true}.Save();
    HoldPopupQueue(true);
    return true;
}

Task<> SignupRewardFlow::ShowReward() {
    // As a local object it lets the counters go again on each way out, early returns and
    // exceptions included.
    SuspendedCounters suspended;
    std::vector<rewards::GrantedRewardPresentationItem> gift;
    auto& wallet = ServiceLocator::Find<inventory::InventoryWalletContainer>();
    // Units with nothing in them are left out: 100 coins and no gems make a gift of one item.
    for (auto unit : {"coin", "gem"})
        if (const int amount = wallet.AmountOf(unit); amount > 0)
            gift.push_back({rewards::CurrencyRewardItem(unit, amount), rewards::RewardDestinationId(unit)});
    if (gift.empty()) {
        LogWarning("[SignupReward] Starting wallet is empty; skipping the reward presentation.");
        // Claimed although nothing was shown, or each new start of the game would try again.
        Claim();
        co_return;
    }

    std::shared_ptr<const rewards::RewardPresentationSession> session;
    try {
        session =
            ServiceLocator::Find<rewards::RewardReceiverService>().Show(rewards::GrantedRewardsPresentation(gift));
    } catch (const std::exception& e) {
        LogWarning("[SignupReward] Reward presentation unavailable, skipping it: {}", e.what());
        Claim();
        co_return;
    }
    LogInfo("[SignupReward] Reward presentation: coins={} gems={}", wallet.AmountOf("coin"), wallet.AmountOf("gem"));
    FtueFunnel::OnRewardShown();
    while (!session->IsCompleted() && !session->IsPastTap())
        co_await engine::NextFrame();
    // A session that completes without getting past the tap leaves the reward pending.
    if (session->IsPastTap()) {  // it is the player's from now on, even if the game ends before the coins have landed
        Claim();
        FtueFunnel::OnRewardClaimed();
    }
    // Failures while the coins fly are only logged, so that the caller still goes on to the start
    // button.
    try {
        co_await session->Completion();
    } catch (const engine::Cancelled&) {
        LogWarning("[SignupReward] Reward presentation was cancelled.");
    } catch (...) {
        engine::LogException("the sign-up reward");
    }
}

void SignupRewardFlow::OnStartHighlighted() { FtueFunnel::OnPlayHighlighted(); }

void SignupRewardFlow::OnForcedStartTapped() {
    State state = State::Load();
    // A tap on start ends the whole flow, even if the reward was never claimed.
    state.rewardPending = state.forcedStartPending = false;
    state.Save();
    HoldPopupQueue(false);
}

void SignupRewardFlow::HoldPopupQueue(bool hold) {
    if (auto* popups = PrimitiveGameManager::PopupAndStateManagerInstance())
        popups->SetQueueBlocked("SignupReward", hold);
}

}  // namespace account
