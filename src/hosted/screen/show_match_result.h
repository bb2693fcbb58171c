#pragma once
#include "hosted/screen/main_game_presenter_manager.h"

namespace hosted {

/// Opens the result of the finished match. No response names the rewards: they are what the profile and the wallet
/// have gained when they are loaded again.
engine::Task<> ShowMatchResult(MainGamePresenterManager& manager);

}  // namespace hosted
