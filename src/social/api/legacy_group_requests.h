// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "foundation/util/date_time.h"
#include "net/http/main_server_request.h"

/// The first form of the group API.
namespace social::legacy {

struct GroupType {
    int Id = 0, MembersLimit = 0, AdminLimit = 0, PinnedMessagesLimit = 0, OwnerMinimumCup = 0;
    std::string Type, Name;
    bool IsSearchable = false;
    FIELDS(kSnakeCase, kLenient, Id, Type, Name, MembersLimit, AdminLimit, PinnedMessagesLimit, OwnerMinimumCup,
           IsSearchable)
};

struct GroupResponse {
    int Id = 0;
    GroupType Type;
    foundation::DateTime CreatedTime;
    std::string Name, Info, Image, PinnedMessages;
    bool AllowMembersAddUser = false;
    FIELDS(kSnakeCase, kLenient, Id, Type, CreatedTime, Name, Info, Image, PinnedMessages, AllowMembersAddUser)
};

struct UpdateGroupResponse {
    std::string Code;
    GroupResponse Group;
    FIELDS(kSnakeCase, kLenient, Code, Group)
};
using CreateGroupResponse = UpdateGroupResponse;

struct CreateGroupRequestAndResponse : net::Request<CreateGroupResponse> {
    CreateGroupRequestAndResponse() : Request(POST, "/api/social/group/") {}
};

struct DeleteGroupRequestAndResponse : net::Request<> {
    explicit DeleteGroupRequestAndResponse(int groupId) : Request(DELETE, Path("/api/social/group/{}/", groupId)) {}
};

/// Gives the response as it is.
struct RetrieveGroupRequestAndResponse : net::Request<engine::Json> {
    explicit RetrieveGroupRequestAndResponse(int groupId) : Request(GET, Path("/api/social/group/{}/", groupId)) {}
};

/// Only what has a value is sent.
struct GroupChanges {
    std::optional<std::string> name, image, info, pinned_messages;
    std::optional<bool> allow_members_add_user;
    FIELDS(name, image, info, pinned_messages, allow_members_add_user)
};

struct UpdateGroupRequestAndResponse : net::Request<UpdateGroupResponse> {
    UpdateGroupRequestAndResponse(int groupId, const GroupChanges& changes)
        : Request(PUT, Path("/api/social/group/{}/", groupId), engine::ToJson(changes)) {
        std::erase_if(Body().MutableMembers(), [](const auto& member) { return member.second.IsNull(); });
    }
};

}  // namespace social::legacy
