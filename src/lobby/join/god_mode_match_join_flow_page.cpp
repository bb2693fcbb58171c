/*
 * Registers the page's type, which takes all its fields and operations from MatchJoinFlowPage.
 */
#include "lobby/join/god_mode_match_join_flow_page.h"

namespace lobby {

const engine::TypeOf<GodModeMatchJoinFlowPage> GodModeMatchJoinFlowPage::type{
    "Features.MatchMaking.GodModeMatchJoinFlowPage", {engine::Base<MatchJoinFlowPage>()}};

}  // namespace lobby
