#pragma once
#include "foundation/services/state_service.h"
#include "social/api/social_server_manager.h"
#include "social/lists/create_tab_component.h"
#include "social/lists/social_menu.h"

namespace social {

struct FriendLists {
    SocialUsers requests, friends, playmates;
};

std::vector<int> PlayerIdsOf(const SocialUsers& users);

/// Takes the server's list. The profile of somebody who isn't in it any more offers a new friendship.
void StoreFriends(const SocialUsers& friends);

/// Requests, newest first; friends, pinned ones first and then by their state; playmates who are no friends yet.
SocialSections MapFriendSections(FriendLists lists, const std::vector<int>& pinned, int ownId);

/// The friends tab of the social page.
class CreateTab_FriendsService final : public CreateTabComponent {
public:
    static const engine::TypeOf<CreateTab_FriendsService> type;

    static CreateTab_FriendsService* Find();
    ui::Identifiers::CreateTab Identifier() const override { return ui::Identifiers::CreateTab::Friends; }

    /// Call it after a friendship has begun or ended. A page that is not the current one loads when it is next shown.
    static void Rebuild(CreateTabDto request = {});

    /// False while the page is not the current one.
    bool CanLoad() const override;
    /// Nothing before the first response.
    std::optional<SocialUsers> Friends() const;
    /// Takes fresh lists into the column that stands.
    void Apply(FriendLists lists);
    /// Grows whenever lists have come from the server.
    int ListsVersion() const { return listsVersion_; }
    void ApplyPresence() { ShowInPlace(); }
    void OnCreate() override;

    void PinUnpin(int playerId);
    engine::Task<bool> AcceptRequest(int requestId);
    engine::Task<bool> IgnoreRequest(int requestId);

    engine::Ref<ActiveDeactiveMenuComponent> friendMenu;
    engine::Event<const SocialUsers&> FriendsUpdated;

private:
    engine::Task<std::optional<SocialSections>> LoadSections() override;
    void OnBuilt(const CreateTabDto& request) override;
    void Store(FriendLists lists);
    SocialSections Map() const;
    void ShowInPlace();
    void Follow(const FriendRequestAnswered& answer);
    engine::Task<> RemoveRequest(int requestId, CreateTabDto rebuild);
    void TellUnanswered(int requestId, const net::RawReply& reply, bool isTold = false);

    int maximumPinedPlayersCount = 5;
    std::optional<FriendLists> lists_;
    int listsVersion_ = 0;
};

/// Keeps the friends tab current in the background, without disturbing who reads it.
class FriendsPageDataRefresher final : public foundation::StateService<FriendsPageDataRefresher> {
public:
    /// False, and nothing changes, when a request fails or the player leaves the page.
    engine::Task<bool> Refresh(CreateTab_FriendsService& tab);

    // What the refreshes have found so far: changed rows and orders, sections with other people, and no change at all.
    int UpdatedRowCount = 0, ReorderedSectionCount = 0, RebuildCount = 0, SkippedUnchangedCount = 0;

private:
    void Count(const SocialSections& before, const SocialSections& now);
};

}  // namespace social
