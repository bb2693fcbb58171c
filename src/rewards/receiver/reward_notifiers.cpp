/*
 * Turns the calls of a reward presentation into log lines, HUD counter steps and sounds. For the
 * counters, the start notes how much each coin or gem item will add, an arrival takes its note
 * away and raises the counter, and the end drops what is left and brings the counters up to the
 * wallet. The sounds keep a level per kind, which rises with each item and sets the pitch. The
 * HUD, the wallet and the audio are looked up when needed, and the work is skipped where one is
 * missing.
 */
#include "rewards/receiver/reward_notifiers.h"

#include "engine/kernel/enums.h"
#include "engine/kernel/strings.h"
#include "foundation/util/log.h"
#include "inventory/wallet/inventory_wallet_container.h"

using foundation::ServiceLocator;

namespace rewards {

void LoggingRewardPresentationNotifier::Log(const std::string& message) {
    foundation::LogInfo("[RewardReceiver]: {}", message);
}

// ---- The HUD's counters

void MetaHudCountRewardPresentationNotifier::PresentationStarted(const RewardPresentationEntries& entries) {
    suspendedHud_ = ServiceLocator::TryFind<ui::MetaHUDController>();
    if (suspendedHud_) suspendedHud_->SetCurrencyRefreshSuspended(true);
    for (auto& entry : entries) {
        const auto bump = BumpOf(entry);
        if (!bump) continue;
        // If two entries share an id, emplace keeps the first amount.
        pendingBumps_.emplace(entry.InstanceId, *bump);
        countedItems_.insert(bump->HudItemName);
    }
}

void MetaHudCountRewardPresentationNotifier::RewardArrived(const RewardInstanceId& id, const RewardDestinationId&) {
    // An id without a note, such as an avatar's, moves no counter. The note has to leave the map
    // before the call, or AdvanceCounter would still hold its amount back as in flight.
    if (const auto bump = pendingBumps_.extract(id)) AdvanceCounter(bump.mapped().HudItemName, true);
}

void MetaHudCountRewardPresentationNotifier::PresentationEnded() {
    // Cleared before the final steps, so that they hold nothing back.
    pendingBumps_.clear();
    for (auto& item : std::exchange(countedItems_, {}))
        AdvanceCounter(item, false);
    if (auto hud = std::exchange(suspendedHud_, nullptr)) hud->SetCurrencyRefreshSuspended(false);
    if (auto* hud = ServiceLocator::TryFind<ui::MetaHUDController>()) hud->UpdateHUDData();
}

auto MetaHudCountRewardPresentationNotifier::BumpOf(const RewardPresentationEntry& entry) const
    -> std::optional<PendingCounterBump> {
    auto* currency = std::get_if<CurrencyRewardItem>(&entry.Reward);
    // An amount outside the range of int is left out here, because the HUD's step is an int;
    // PresentationEnded still refreshes the HUD.
    if (!currency || !entry.Destination || !std::in_range<int>(currency->Amount)) return std::nullopt;
    const auto bound = hudItemNames_.find(engine::Lower(entry.Destination->Value));
    const std::string item = bound == hudItemNames_.end() ? "" : engine::Lower(bound->second);
    if (item != "coin" && item != "gem") return std::nullopt;
    return PendingCounterBump{item, int(currency->Amount)};
}

void MetaHudCountRewardPresentationNotifier::AdvanceCounter(const std::string& hudItem, bool animated) const {
    auto* hud = ServiceLocator::TryFind<ui::MetaHUDController>();
    auto* wallet = ServiceLocator::TryFind<inventory::WalletCurrencyRetrieverService>();
    if (!hud || !wallet) return;
    // With 150 in the wallet, 100 on the counter and 20 still in flight, the step is 30. Working
    // from totals lets a later call make up for an item that moved nothing.
    std::int64_t missing = std::int64_t(wallet->AmountOf(hudItem)) - hud->GetCoinOrGemCount(hudItem);
    for (auto& [id, bump] : pendingBumps_)
        if (bump.HudItemName == hudItem) missing -= bump.Amount;
    // An animated step of 0 only pulses the counter.
    if (missing > 0 || animated) hud->IncreseCoinOrGemCount(int(std::max<std::int64_t>(missing, 0)), hudItem, animated);
}

// ---- Sounds

void RewardSoundPresentationNotifier::PresentationStarted(const RewardPresentationEntries&) {
    magicLevel_ = 0;
    whooshLevel_ = 0;
    isFastForwarded_ = false;
}

void RewardSoundPresentationNotifier::RewardCentering(const RewardInstanceId&) {
    constexpr float kMagicSoundDelay = 0.02f;
    Play(settings_.magicSound, magicLevel_++, kMagicSoundDelay);
}

void RewardSoundPresentationNotifier::Play(foundation::SoundType sound, int level, float delay) {
    // With the default settings the first sound has pitch 1, the second 1.06, the third 1.12, and
    // the fourth and later ones 1.19.
    float pitch = settings_.basePitch * std::pow(settings_.pitchStep, float(std::min(level, settings_.maxPitchLevel)));
    if (isFastForwarded_) pitch *= settings_.fastForwardPitchBoost;

    auto* audio = ServiceLocator::TryFind<foundation::SoundPort>();
    if (!audio) {
        ReportFailure("no AudioManager is registered, so '" + engine::EnumName(sound) + "' cannot play");
        return;
    }
    try {
        audio->PlaySound(sound, settings_.volume, delay, 0, true, pitch, pitch);
    } catch (const std::exception& error) {
        ReportFailure("'" + engine::EnumName(sound) + "' failed to play: " + error.what());
    }
}

void RewardSoundPresentationNotifier::ReportFailure(const std::string& message) {
    // Warns once in the notifier's life: a new presentation doesn't reset the flag.
    if (std::exchange(hasReportedAudioFailure_, true)) return;
    foundation::LogWarning("[RewardReceiver] Reward sounds are silent: {}", message);
}

}  // namespace rewards
