#pragma once
#include "foundation/data/data_manager.h"
#include "foundation/settings/feature_switches.h"

namespace test {

/// As on the practice server: pings, the notebook and their panel are on, and the player owns stickers. It counts from
/// the next EnterMatch.
inline void SwitchReactionsOn() {
    using namespace foundation;
    ServiceLocator::Register(engine::Make<PingingActivationService>()).SetFeatureActivationState(true);
    ServiceLocator::Register(engine::Make<NotebookActivationService>()).SetFeatureActivationState(true);
    ServiceLocator::Register(engine::Make<BottomActionPanelActivationService>()).SetFeatureActivationState(true);
    ReplaceData<StickerInventory>(
        std::vector<std::string>{"ghost", "laugh", "wink", "think", "liar", "shock", "angry", "cool", "clap", "rose"});
}

}  // namespace test
