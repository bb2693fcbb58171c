/*
 * Registers the services of the social features and ties their screens to the home board. Install
 * sets up friends first, then the free rewards, then the switch that turns on clan activation from
 * the configuration, and last the clan chat and clan plus parts. The home board has to be in the
 * service locator before this runs, since two of the steps look it up at once.
 */
#include "social/install.h"

#include "foundation/application/feature_setup.h"
#include "foundation/settings/feature_switches.h"
#include "social/api/social_server_manager.h"
#include "social/chats/social_manager.h"
#include "social/clans/chat/socket_io_clan_chat_client.h"
#include "social/clans/clan_plus_feature_initializer.h"
#include "social/friends/add_friend_requester_service.h"
#include "social/friends/pins.h"
#include "social/history/match_history_popup.h"
#include "social/links/popup_social_media_links.h"
#include "social/profile/show_profile_service.h"
#include "social/referral/referral_manager.h"
#include "ui/home/home_board.h"

namespace social {

using namespace foundation;

static void InstallFriends() {
    AddServices<AddFriendRequesterImplementation, SocialServerManager, SocialManagerInstaller, ShowProfileService>();
    AddServices<PinKeeper>();
    auto& home = ServiceLocator::Find<ui::HomeBoard>();
    home.openOwnProfile = {&ShowProfileService::Get(), &ShowProfileService::ShowOwn};
    home.Serve(ui::HamburgerMenuItems::MATCH_HISTORY, [] { MatchHistoryPopup::Open().Forget(); });
}

static void InstallFreeRewards() {
    constexpr int kIconOrder = 70;
    auto& home = ServiceLocator::Find<ui::HomeBoard>();
    // The menu item and the home icon share this one action, so both lead to the same popup.
    const auto open = [] { Popup_SocialMediaLinks::Open(); };
    home.Serve(ui::HamburgerMenuItems::SOCIAL_MEDIA_LINKS, open);
    home.Show({.name = "free_rewards",
               .picture = "chest",
               .text = "@free_rewards.icon",
               .side = ui::HomeIcon::Side::Left,
               .order = kIconOrder,
               .action = open});

    AddServices<ReferralManager>();
    // The manager is looked up when a configuration is read, not held by the lambda, so
    // AddServices above has to have registered it by then.
    AddConfigurationReader([](const CommonConfigDto&) { ServiceLocator::Find<ReferralManager>().UpdateHomeIcon(); });
}

void Install() {
    InstallFriends();
    InstallFreeRewards();
    AddSwitch<ClanActivationService>(&CommonConfigDto::IsClanFeatureActive);
    clans::InstallClanChat();
    clans::ClanPlusFeatureInitializer::Install();
}

}  // namespace social
