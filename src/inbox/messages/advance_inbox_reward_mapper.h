#pragma once
#include "inbox/messages/inbox_message.h"
#include "rewards/daily/reward_items.h"
#include "rewards/receiver/reward_item.h"

/// Translates a message's reward for the reward screens. An item's kind is told by a word in its name.
namespace inbox::AdvanceInboxRewardMapper {

/// For Popup_RewardResult.
std::vector<rewards::daily::RewardItem> MapToRewardResultItems(const InboxReward& reward);
/// For the reward receiver.
std::vector<rewards::GrantedRewardPresentationItem> Map(const InboxReward& reward);

}  // namespace inbox::AdvanceInboxRewardMapper

namespace inbox::AdvanceInboxRewardPresenter {

/// Opens the reward popup for a reward that was just claimed.
void Present(const InboxReward& reward);

}  // namespace inbox::AdvanceInboxRewardPresenter
