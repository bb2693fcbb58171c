/*
 * Lets independent listeners follow a reward presentation through one interface whose methods do
 * nothing by default. The composite hands each call to its list in turn, so the caller deals with
 * a single notifier; the others write a log, move the HUD's counters and play sounds. The last two
 * carry state from call to call: the start fills or resets it, and the calls for single items use
 * it. One presentation must therefore be over before the next begins on the same notifier.
 */
#pragma once
#include "engine/kernel/record.h"
#include "foundation/settings/sounds.h"
#include "rewards/receiver/reward_item.h"
#include "ui/navigation/meta_hud_controller.h"

namespace rewards {

/// Follows a presentation. These are called in the order in which they stand.
struct RewardPresentationNotifier {
    virtual ~RewardPresentationNotifier() = default;
    // Comes after the input is bound. If binding fails, PresentationEnded is called without it, so
    // that method must cope with an empty state.
    virtual void PresentationStarted(const RewardPresentationEntries&) {}
    virtual void IntroCompleted() {}
    // For each item; it either arrives or is hidden.
    virtual void RewardCentering(const RewardInstanceId&) {}
    virtual void RewardCentered(const RewardInstanceId&) {}
    virtual void RewardEmphasized(const RewardInstanceId&) {}
    // Comes right after the emphasis, before it is settled whether the item flies or is hidden.
    virtual void RewardDeparting(const RewardInstanceId&) {}
    virtual void RewardArrived(const RewardInstanceId&, const RewardDestinationId&) {}
    virtual void RewardHidden(const RewardInstanceId&) {}
    /// At the first tap during the transfer.
    virtual void FastForwardStarted() {}
    // Waits until the last item has settled too. A run that fails or is cancelled before then
    // skips it.
    virtual void TransferCompleted() {}
    /// Whatever the outcome, before the outro.
    virtual void PresentationEnded() {}
    // Comes after the view's cleanup, and only if the run neither failed nor was cancelled.
    virtual void OutroCompleted() {}
};

/// Passes each call on to several notifiers. One that fails stops neither the others nor the presentation.
class CompositeRewardPresentationNotifier final : public RewardPresentationNotifier {
public:
    using Notifier = RewardPresentationNotifier;
    // The pointers must not be null, as Dispatch dereferences each one.
    explicit CompositeRewardPresentationNotifier(std::vector<std::shared_ptr<Notifier>> notifiers)
        : notifiers_(std::move(notifiers)) {}

    void PresentationStarted(const RewardPresentationEntries& all) override {
        Dispatch(&Notifier::PresentationStarted, all);
    }
    void IntroCompleted() override { Dispatch(&Notifier::IntroCompleted); }
    void RewardCentering(const RewardInstanceId& id) override { Dispatch(&Notifier::RewardCentering, id); }
    void RewardCentered(const RewardInstanceId& id) override { Dispatch(&Notifier::RewardCentered, id); }
    void RewardEmphasized(const RewardInstanceId& id) override { Dispatch(&Notifier::RewardEmphasized, id); }
    void RewardDeparting(const RewardInstanceId& id) override { Dispatch(&Notifier::RewardDeparting, id); }
    void RewardArrived(const RewardInstanceId& id, const RewardDestinationId& destination) override {
        Dispatch(&Notifier::RewardArrived, id, destination);
    }
    void RewardHidden(const RewardInstanceId& id) override { Dispatch(&Notifier::RewardHidden, id); }
    void FastForwardStarted() override { Dispatch(&Notifier::FastForwardStarted); }
    void TransferCompleted() override { Dispatch(&Notifier::TransferCompleted); }
    void PresentationEnded() override { Dispatch(&Notifier::PresentationEnded); }
    void OutroCompleted() override { Dispatch(&Notifier::OutroCompleted); }

private:
    // A call through a member pointer is still virtual, so each notifier's own override runs. The
    // arguments are passed by const reference and not moved, because the same ones serve the whole
    // list.
    template <class Method, class... A> void Dispatch(Method method, const A&... arguments) {
        // In list order, with a guard for each notifier: one guard around the loop would end it at
        // the first exception.
        for (auto& notifier : notifiers_)
            engine::Guarded("a reward notifier", [&] { ((*notifier).*method)(arguments...); });
    }

    std::vector<std::shared_ptr<Notifier>> notifiers_;
};

// Keeps no state, so it can join or leave a composite without a change to the others.
class LoggingRewardPresentationNotifier final : public RewardPresentationNotifier {
public:
    void PresentationStarted(const RewardPresentationEntries& entries) override {
        Log(fmt::format("presentation started with {} reward(s)", entries.size()));
    }
    void IntroCompleted() override { Log("intro completed"); }
    void RewardCentering(const RewardInstanceId& id) override { Log("reward centering: " + id.Value); }
    void RewardCentered(const RewardInstanceId& id) override { Log("reward centered: " + id.Value); }
    void RewardEmphasized(const RewardInstanceId& id) override { Log("reward emphasized: " + id.Value); }
    void RewardDeparting(const RewardInstanceId& id) override { Log("reward departing: " + id.Value); }
    void RewardArrived(const RewardInstanceId& id, const RewardDestinationId& destination) override {
        Log("reward arrived at '" + destination.Value + "': " + id.Value);
    }
    void RewardHidden(const RewardInstanceId& id) override { Log("reward hidden: " + id.Value); }
    void FastForwardStarted() override { Log("fast-forward requested"); }
    void TransferCompleted() override { Log("transfer completed"); }
    // Also written when the run failed or was cancelled; "outro completed" then doesn't follow.
    void PresentationEnded() override { Log("presentation teardown"); }
    void OutroCompleted() override { Log("outro completed"); }

private:
    static void Log(const std::string& message);
};

/// HUD item names ("coin", "gem", "avatar") by destination id in lower case.
using HudItemNamesByDestination = std::map<std::string, std::string>;

/// Keeps each counter of the HUD at the wallet's amount less what is still in flight to it.
class MetaHudCountRewardPresentationNotifier final : public RewardPresentationNotifier {
public:
    // The keys must be in lower case, because BumpOf lowers the destination's id before the lookup
    // and a key with a capital would never match. The names may be in any case.
    explicit MetaHudCountRewardPresentationNotifier(HudItemNamesByDestination hudItemNames)
        : hudItemNames_(std::move(hudItemNames)) {}

    void PresentationStarted(const RewardPresentationEntries& entries) override;
    void RewardArrived(const RewardInstanceId& id, const RewardDestinationId&) override;
    // Drops the note without moving the counter, so the amount is no longer held back and the next
    // step includes it. With 150 in the wallet, 100 shown and items of 20 and 30, hiding the 20
    // changes nothing yet, and the arrival of the 30 then adds 50.
    void RewardHidden(const RewardInstanceId& id) override { pendingBumps_.erase(id); }
    void PresentationEnded() override;

private:
    // What one item will add to a counter. The name is already in lower case and is either "coin"
    // or "gem".
    struct PendingCounterBump {
        std::string HudItemName;
        int Amount;
    };
    std::optional<PendingCounterBump> BumpOf(const RewardPresentationEntry& entry) const;
    void AdvanceCounter(const std::string& hudItem, bool animated) const;

    HudItemNamesByDestination hudItemNames_;
    // Items that have neither arrived nor been hidden. AdvanceCounter subtracts their amounts from
    // the wallet's.
    std::map<RewardInstanceId, PendingCounterBump> pendingBumps_;
    // The counters this presentation touches. They are kept apart from the notes, which are gone
    // by the time PresentationEnded needs the names.
    std::set<std::string> countedItems_;
    // The HUD that was suspended at the start, kept so that the same one is released at the end
    // even if a lookup then finds another.
    engine::Ref<ui::MetaHUDController> suspendedHud_;
};

struct RewardSoundSettings {
    foundation::SoundType magicSound = foundation::SoundType::RewardReceiverMagic;
    foundation::SoundType whooshSound = foundation::SoundType::RewardReceiverWhoosh;
    float volume = 1;
    float basePitch = 1;
    float pitchStep = 1.0595f;  // a semitone
    // Levels count from 0, so 3 gives four different pitches.
    int maxPitchLevel = 3;
    // Multiplies the pitch of sounds that start after the fast-forward; with the defaults the
    // highest becomes about 1.55.
    float fastForwardPitchBoost = 1.3f;
    FIELDS(magicSound, whooshSound, volume, basePitch, pitchStep, maxPitchLevel, fastForwardPitchBoost)
};

/// A chime for each item that moves to the centre and a whoosh when it leaves, each higher than the last.
class RewardSoundPresentationNotifier final : public RewardPresentationNotifier {
public:
    explicit RewardSoundPresentationNotifier(RewardSoundSettings settings) : settings_(settings) {}

    void PresentationStarted(const RewardPresentationEntries&) override;
    void RewardCentering(const RewardInstanceId&) override;
    // Called at departure, so an item that is hidden gets its whoosh as well. The whooshes count
    // their own level, apart from the chimes.
    void RewardDeparting(const RewardInstanceId&) override { Play(settings_.whooshSound, whooshLevel_++, 0); }
    void FastForwardStarted() override { isFastForwarded_ = true; }

private:
    void Play(foundation::SoundType sound, int level, float delay);
    void ReportFailure(const std::string& message);

    RewardSoundSettings settings_;
    // Grows with each item and isn't capped here; Play limits it when it works out the pitch.
    int magicLevel_ = 0;
    int whooshLevel_ = 0;
    bool isFastForwarded_ = false;
    bool hasReportedAudioFailure_ = false;
};

}  // namespace rewards
