#pragma once
#include "engine/kernel/node.h"
#include "engine/kernel/task.h"
#include "foundation/services/state_service.h"

/// The ways into the groups' screens. Those without an id are about `LastOpenedGroup`.
namespace social::groups {

int OpenedGroupId();
/// What popups about a group belong to (ui::Belongings). They close when the player is no longer in it.
inline std::string OwnerKey(int groupId) { return "group " + std::to_string(groupId); }

void ShowGroupProfile(int groupId);
engine::Task<> GroupBtn_CreateGroupInGroupTabService();
engine::Task<> GroupBtn_OpenSettingPanelService();
void OpenGroupSearch();
/// Searches with the form that holds that button.
void GroupBtn_SearchService(engine::Node& button);
void OpenAddMember();
void OpenStickers();
void OpenDonations();
void OpenGroupShop();
/// The same with made-up packages, to look at its rows.
void OpenGroupShopWithMockData();
void OpenRoadmap();

/// Asks with the text of that name. Then the owner deletes the group, or a member leaves it.
enum class Parting { Leave, Delete };
void AskToPart(int groupId, Parting parting, const std::string& question);

/// After any change of membership or settings.
void RebuildGroupsList();
/// The player is a member now: joins the group's room on the socket.
void EnterGroup(int groupId);
/// The player is a member no longer: closes the group's screens and drops its stored chat.
void ForgetGroup(int groupId);

/// What the lobbies, which lie above the groups, add to a group's chat.
struct GroupLobbyHooks final : foundation::StateService<GroupLobbyHooks> {
    /// Opens the group's lobbies and matches. While it is unset, the chat has no button for them.
    engine::Callback<void(int groupId)> openMatches;
    /// A chat has opened. `notice` is an empty node over the top of its messages, for an open lobby's banner.
    engine::Event<int, engine::Node&> chatOpened;
};

}  // namespace social::groups
